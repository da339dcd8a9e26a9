/*
 * Turns the form of a stock document into the record to be saved, and finds the errors to show
 * beside its fields. Both paths pass each cart line through linhaParaGravar, so the check sees the
 * same quantities and fields that would be sent. The movement type decides which fields count:
 * what does not belong to it is dropped or set to null, even if the form still holds it. A
 * separate test tells whether the chosen items call for a signature.
 */
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { destinoDoAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { problemaDaLinha } from '../saldos/conferirDocumento'
import { quantidadeDigitada } from '../saldos/quantidades'
import { motivosDoTipo } from '../saldos/vocabulario'
import type {
  DestinoDoAlmoxarifado,
  DocumentoParaGravar,
  ItemDoAlmoxarifado,
  LinhaParaGravar,
  SaldoDoAlmoxarifado,
  TipoDeMovimentoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { type LinhaDoCarrinho, quantidadeNoCarrinho } from './carrinho'

/**
 * Holds the fields as typed. Text and ids use an empty string for "not filled in", which becomes
 * null only in documentoDoFormulario.
 */
export interface FormularioDoDocumento {
  localId: string
  localDestinoId: string
  destino: DestinoDoAlmoxarifado | null
  motivo: string
  observacao: string
  fornecedorId: string
  notaFiscal: string
  /** Quem ensinou a usar o equipamento que se entrega. */
  orientacaoPor: string
  linhas: readonly LinhaDoCarrinho[]
}

export interface AssinaturaNoFormulario {
  dataUrl: string
  nome: string
  documento: string | null
}

/**
 * Applied to orientacaoPor after trimming, so leading spaces do not use up the allowance.
 */
const MAIOR_NOME = 120

/**
 * Decides both whether a destination is sent and whether a missing one is an error, which keeps
 * the two in agreement.
 */
export const temDestino = (tipo: TipoDeMovimentoDoAlmoxarifado): boolean => tipo === 'saida' || tipo === 'devolucao'
export const tiraDoEstoque = (tipo: TipoDeMovimentoDoAlmoxarifado): boolean =>
  tipo === 'saida' || tipo === 'perda' || tipo === 'transferencia'

function quantidadeParaGravar(tipo: TipoDeMovimentoDoAlmoxarifado, linha: LinhaDoCarrinho): number {
  // The typed sign is discarded and sinal alone gives the direction: "3" with sinal -1 becomes -3.
  // An unreadable quantity gives 0 × -1 = -0, and adding 0 turns that into a plain 0.
  if (tipo === 'ajuste') return quantidadeNoCarrinho(linha) * (linha.sinal ?? 1) + 0
  // No absolute value is taken here, unlike in the cart totals, so a negative number that was read
  // as such reaches problemaDaLinha unchanged. Unreadable text becomes 0.
  return quantidadeDigitada(linha.quantidade) ?? 0
}

/**
 * Spreading false adds no key, so a return date left on a line is not sent with an entrada, for
 * example. For the matching type the key is always present, with null or "bom" when the line has
 * no value.
 */
const linhaParaGravar = (tipo: TipoDeMovimentoDoAlmoxarifado, linha: LinhaDoCarrinho): LinhaParaGravar => ({
  itemId: linha.itemId,
  tamanho: linha.tamanho || null,
  quantidade: quantidadeParaGravar(tipo, linha),
  ...(tipo === 'entrada' && {
    custoUnitarioCentavos: linha.custoCentavos ?? null,
    lote: linha.lote?.trim() || null,
    validadeLote: linha.validadeLote || null,
  }),
  ...(tipo === 'saida' && { devolverAte: linha.devolverAte || null }),
  ...(tipo === 'devolucao' && { estado: linha.estado ?? 'bom' }),
})

/** Uma pessoa assina com o nome do cadastro, e não com outro que se escreva. */
const assinaturaParaGravar = (
  { dataUrl, nome, documento }: AssinaturaNoFormulario,
  destino: DestinoDoAlmoxarifado | null,
) =>
  destino?.tipo === 'pessoa'
    ? { dataUrl, nome: destino.nome || nome.trim(), documento: null }
    : { dataUrl, nome: nome.trim(), documento: documento || null }

/**
 * Blank text and ids become null. The idempotency key passes through untouched, so the caller must
 * decide when two submissions share one. The assinatura key is present only for a saida that has
 * one.
 */
export function documentoDoFormulario(
  tipo: TipoDeMovimentoDoAlmoxarifado,
  form: FormularioDoDocumento,
  chaveIdempotencia: string,
  assinatura: AssinaturaNoFormulario | null = null,
): DocumentoParaGravar {
  const { destino, orientacaoPor } = form
  const daEntrada = tipo === 'entrada'
  return {
    tipo,
    localId: form.localId,
    chaveIdempotencia,
    localDestinoId: (tipo === 'transferencia' && form.localDestinoId) || null,
    destino: temDestino(tipo) && destino ? destinoDoAlmoxarifado(destino) : null,
    motivo: form.motivo || null,
    observacao: form.observacao.trim() || null,
    fornecedorId: (daEntrada && form.fornecedorId) || null,
    notaFiscal: (daEntrada && form.notaFiscal.trim()) || null,
    orientacaoPor: orientacaoPor.trim().slice(0, MAIOR_NOME) || null,
    linhas: form.linhas.map(linha => linhaParaGravar(tipo, linha)),
    ...(tipo === 'saida' && assinatura && { assinatura: assinaturaParaGravar(assinatura, destino) }),
  }
}

interface CadastroParaConferir {
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>
  saldos: ReadonlyMap<string, SaldoDoAlmoxarifado>
}

/**
 * Uses the line's own key, not the item id, so two lines of the same item keep separate errors.
 * The prefix keeps them clear of form fields such as motivo.
 */
export const campoDaLinha = ({ chave }: Pick<LinhaDoCarrinho, 'chave'>) => `linha:${chave}` as const

/**
 * Types absent from this table never raise a motive error. A type added here also needs entries in
 * motivosDoTipo, or no choice could satisfy the check.
 */
const PEDE_MOTIVO: Partial<Record<TipoDeMovimentoDoAlmoxarifado, string>> = {
  ajuste: 'Escolha o motivo do ajuste.',
  perda: 'Escolha o motivo da perda.',
}

/** O que o servidor recusaria, em cada campo. */
export function errosDoDocumento(
  tipo: TipoDeMovimentoDoAlmoxarifado,
  { destino, localId, localDestinoId, motivo, linhas }: FormularioDoDocumento,
  { itensPorId, saldos }: CadastroParaConferir,
  { paraFreelancer = false } = {},
): ErrosPorCampo<string> {
  // A sector needs a name that is more than spaces; for other kinds of destination, being chosen
  // is enough.
  const semDestino = !destino || (destino.tipo === 'setor' && !destino.nome.trim())
  const transfere = tipo === 'transferencia'
  const daLinha = (linha: LinhaDoCarrinho): string | null => {
    const item = itensPorId.get(linha.itemId)
    // Runs before the general line check, so this message wins. An item that is not found skips it
    // and is left to problemaDaLinha.
    if (tipo === 'saida' && paraFreelancer && item?.natureza === 'pessoal')
      return `${item.nome}: quem trabalha por diária não recebe uniforme nem EPI em seu nome. Entregue ao posto.`
    return problemaDaLinha(linhaParaGravar(tipo, linha), { itens: itensPorId, saldos }, { tipo, localId })
  }
  // A field without a problem holds false or null instead of a message. For the receiving place,
  // emptiness is tested first, so two blank ids ask for a choice rather than for a different
  // place.
  return {
    destino:
      temDestino(tipo) &&
      semDestino &&
      (tipo === 'saida' ? 'Escolha para quem vai o material.' : 'Escolha de quem volta o material.'),
    localDestinoId:
      transfere &&
      ((!localDestinoId && 'Escolha o almoxarifado que recebe.') ||
        (localDestinoId === localId && 'Escolha outro almoxarifado para receber.')),
    motivo: !!PEDE_MOTIVO[tipo] && !motivosDoTipo(tipo).some(({ valor }) => valor === motivo) && PEDE_MOTIVO[tipo],
    linhas: !linhas.length && 'Inclua ao menos um item.',
    ...Object.fromEntries(linhas.map(linha => [campoDaLinha(linha), daLinha(linha)])),
  }
}

/** O que se entrega a uma pessoa e ela tem de assinar: EPI, uniforme e o que tem de voltar. */
export const pedeAssinatura = (
  linhas: readonly Pick<LinhaDoCarrinho, 'itemId'>[],
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>,
): boolean =>
  linhas.some(({ itemId }) => {
    const item = itensPorId.get(itemId)
    // One matching line is enough; an empty cart or an unknown item asks for nothing. Neither the
    // movement type nor the destination is looked at here, so the caller has to take those into
    // account.
    return !!item && (item.categoria === 'epi' || item.natureza === 'emprestimo' || item.natureza === 'pessoal')
  })

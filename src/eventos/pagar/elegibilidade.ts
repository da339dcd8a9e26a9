import type { Prestador } from '@/cadastro/prestador'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { agruparPorChavePix, TAMANHO_DA_REFERENCIA } from '@/financeiro/remessa/pagamentos'
import type { PagamentoDaRemessa } from '@/financeiro/remessa/tipos'
import { valor } from '../noite/valores'
import { foiAoBanco, temValorCorrigido } from '../pagamentoDaPresenca'
import { chaveEOutroCpf } from '../prestadores/pixDoPrestador'
import type { PresencaDeEvento } from '../tiposDaNoite'

/** A remessa guarda o arquivo inteiro e o que o banco disser de cada Pix: com mais, não caberia num registro. */
export const DIARIAS_POR_ARQUIVO = 1_500

export interface ElegibilidadeDePagamento {
  presenca: PresencaDeEvento
  prestador: Prestador | undefined
  pix: string
  /** Vazio: pode ser paga. */
  motivo: string
}

/** Sem `chave`, se paga por fora: não é preciso nenhuma. */
function porqueNao(
  presenca: PresencaDeEvento,
  chave?: { pix: string; prestador: Pick<Prestador, 'cpf' | 'pixChave' | 'pixTipo'> | undefined },
): string {
  const { saidaEm, saidaJustificada, pagamento, diariaCentavos } = presenca
  if (!valor(diariaCentavos) && temValorCorrigido(presenca) && !foiAoBanco(presenca)) return 'nada a pagar'
  if (!saidaEm && !saidaJustificada) return 'sem saída registrada'
  if (chave && !chave.pix) return 'sem chave PIX'
  if (pagamento === 'pago') return 'já pago'
  if (pagamento === 'em_remessa') return 'já está numa remessa gerada'
  return chave?.prestador && chaveEOutroCpf(chave.prestador) ? 'a chave PIX é outro CPF: confira na ficha' : ''
}

/** O zero que ninguém corrigiu, ou que veio depois com outra função, é um preço por preencher. */
export const semValor = (presenca: PresencaDeEvento): boolean =>
  !valor(presenca.diariaCentavos) && !temValorCorrigido(presenca) && !foiAoBanco(presenca)

/** Nem junto com outra diária da mesma pessoa se paga: o Pix sairia certo, e esta, por paga. */
export function fraseDosSemValor(presencas: readonly PresencaDeEvento[]): string | false {
  const nomes = [...new Set(presencas.filter(semValor).map(({ prestadorNome }) => prestadorNome))]
  return (
    nomes.length > 0 &&
    `${emLista(nomes)} ${nomes.length > 1 ? 'estão' : 'está'} sem valor: corrija no lápis, em "Diárias a pagar".`
  )
}

/** Vazio: pode dar-se por paga sem passar pelo arquivo do banco. */
export const porqueNaoPorFora = (presenca: PresencaDeEvento): string =>
  porqueNao(presenca) || (semValor(presenca) ? 'sem valor' : '')

/** Na ordem das presenças. */
export function elegibilidadeDoPagamento(
  presencas: readonly PresencaDeEvento[],
  prestadores: ReadonlyMap<string, Prestador>,
): ElegibilidadeDePagamento[] {
  return presencas.map(presenca => {
    const prestador = prestadores.get(presenca.prestadorId)
    const pix = prestador?.pixChave?.trim() ?? ''
    return { presenca, prestador, pix, motivo: porqueNao(presenca, { pix, prestador }) }
  })
}

/** O que vai ao banco: quem recebe duas diárias na mesma chave recebe um Pix só. */
export const pagamentosDasDiarias = (elegiveis: readonly ElegibilidadeDePagamento[]): PagamentoDaRemessa[] =>
  agruparPorChavePix(
    elegiveis.map(({ presenca, prestador, pix }) => ({
      id: presenca.id,
      nome: presenca.prestadorNome,
      cpf: presenca.cpf || prestador?.cpf || '',
      chavePix: pix,
      pixTipo: prestador?.pixTipo ?? null,
      valorCentavos: valor(presenca.diariaCentavos),
      referencia: `${diaEMes(presenca.data)} ${presenca.localNome}`.slice(0, TAMANHO_DA_REFERENCIA),
    })),
  )

export const nomeDaNoiteNaRemessa = ({ localNome, data }: Pick<PresencaDeEvento, 'localNome' | 'data'>): string =>
  `${localNome} · ${diaBr(data)}`

/*
 * Decides which company and account an invoice is paid to, and builds the Pix code for its
 * balance. empresaQueEmite picks the company, dadosDeRecebimento gathers its account and key, and
 * pixDoSaldo turns these into a code. An unknown company or unusable key does not throw: it
 * travels as a blank key with a motivo, which pixDoSaldo passes on to whoever shows the invoice.
 */
import { conferirChavePixDaEmpresa } from '@/cadastro/empresas/chavePixDaEmpresa'
import { empresasAtivas, empresasDoMes } from '@/cadastro/empresas/empresasAtivas'
import type { Empresa } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { faturaPaga } from '@/data/empresa/faturas'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { montarBrCodePix, problemaDoPix } from '@/financeiro/pix/pixBrCode'
import { saldoDaFatura } from '../fatura/dinheiroDaFatura'
import { normalizarCompetencia } from '../fatura/leitura'
import { diaDePagamentoPrevisto } from '../fatura/vencimento'
import { retencoesNoPagamentoDaFatura } from '../receber/registrarRecebimento'
import { saldoSePagoEm } from '../retencoes/retencoesNaBaixa'
import type { Fatura } from '../tipos'

export interface DadosDeRecebimento {
  empresaId: string
  recebedor: string
  cnpj: string
  endereco: string
  chavePix: string
  pixNome: string
  pixCidade: string
  banco: string
  agencia: string
  conta: string
  origem: 'conta' | 'ficha' | 'nenhuma'
  /** Por que não há chave que se possa usar. */
  motivo: string | null
}

export interface PagamentoPix {
  saldoCentavos: number
  copiaECola: string | null
  origem: DadosDeRecebimento['origem']
  motivo: string | null
}

/**
 * A da fatura; se ela não diz, só a única ativa do grupo, no mês dela: a dívida com a que entretanto fechou não se paga na conta
 * da que ficou.
 */
export function empresaQueEmite(
  { empresaId, competencia }: Pick<Fatura, 'empresaId' | 'competencia'>,
  empresas: readonly Empresa[],
): Empresa | null {
  const id = empresaId?.trim()
  // An id that matches no company gives null; it does not fall through to the single-company rule
  // below.
  if (id) return empresas.find(empresa => empresa.id === id) ?? null
  const mes = normalizarCompetencia(competencia)
  // Taking two elements is enough to test for exactly one: if outra exists the choice is ambiguous
  // and the result is null. Without a usable month, today's active companies decide.
  const [unica, outra] = mes ? empresasDoMes(empresas, mes) : empresasAtivas(empresas)
  return unica && !outra ? unica : null
}

/**
 * null means that nothing stands against the key.
 */
function motivoSemChave(empresa: Empresa | null, chave: string): string | null {
  if (!empresa)
    return 'A fatura não diz qual empresa emite, e o grupo tem mais de uma — por segurança ela sai sem Pix. Corrija a empresa na fatura.'
  return chave
    ? conferirChavePixDaEmpresa(chave, empresa)
    : `${empresa.nome || 'A empresa que emite'} ainda não tem conta de recebimento com chave Pix. Cadastre em Contas & Saldos (marque "recebe as faturas").`
}

export function dadosDeRecebimento(empresa: Empresa | null, contas: readonly ContaFinanceira[]): DadosDeRecebimento {
  // Only an explicit false makes an account inactive, so one without the field still counts. The
  // first match wins.
  const conta =
    empresa && contas.find(uma => uma.empresaId === empresa.id && uma.recebimentoPadrao && uma.ativo !== false)
  // Trimming turns a key made of spaces into an empty one, so the company's own key is used
  // instead.
  const daConta = conta?.chavePix?.trim()
  const chave = daConta || empresa?.chavePix?.trim() || ''
  const motivo = motivoSemChave(empresa, chave)
  // When motivo is set, chavePix is blanked so that a rejected key cannot reach a Pix code. origem
  // still tells where that key was found.
  return {
    empresaId: empresa?.id ?? '',
    recebedor: empresa?.nome ?? '',
    cnpj: empresa?.cnpj ?? '',
    endereco: empresa?.endereco ?? '',
    chavePix: motivo ? '' : chave,
    pixNome: empresa?.pixNome || empresa?.nome || '',
    pixCidade: conta?.pixCidade || empresa?.pixCidade || '',
    banco: conta?.banco ?? '',
    agencia: conta?.agencia ?? '',
    conta: conta?.conta ?? '',
    origem: daConta ? 'conta' : chave ? 'ficha' : 'nenhuma',
    motivo,
  }
}

export function pixDoSaldo(pedido: {
  fatura: Fatura
  saldoCentavos?: number
  recebimento: DadosDeRecebimento | null
}): PagamentoPix {
  const { fatura, recebimento } = pedido
  // An explicit 0 is kept, because ?? recalculates the balance only when none was given.
  const saldoCentavos = inteiroPositivo(pedido.saldoCentavos ?? saldoDaFatura(fatura))
  const semCodigo = { saldoCentavos, copiaECola: null, origem: recebimento?.origem ?? 'nenhuma' }
  // The key is checked before the balance, so a paid invoice without a key reports the missing
  // key.
  if (!recebimento?.chavePix.trim()) {
    const falta = 'Falta a conta de recebimento com chave Pix da empresa que emite a fatura (Contas & Saldos).'
    return { ...semCodigo, motivo: recebimento?.motivo ?? falta }
  }
  if (faturaPaga(fatura) || !saldoCentavos) return { ...semCodigo, motivo: 'Esta fatura não tem saldo em aberto.' }
  const pix = {
    chave: recebimento.chavePix,
    nome: recebimento.pixNome || recebimento.recebedor,
    cidade: recebimento.pixCidade,
    valorCentavos: saldoCentavos,
    identificador: fatura.numero,
  }
  // Code and motivo come from the same pix object, so they describe the same key, name and amount.
  // copiaECola must follow the spread to replace its null.
  return { ...semCodigo, copiaECola: montarBrCodePix(pix), motivo: problemaDoPix(pix) }
}

/** Uma cópia com a retenção do dia em que se espera o pagamento: é esse o valor que se cobra. */
export function faturaNoDiaPrevisto(fatura: Fatura, hoje: Dia): Fatura {
  const dia = diaDePagamentoPrevisto(fatura, hoje)
  // If nothing would be left to pay on that day, no withholding is worked out and the original
  // object is returned, not a copy.
  const retencoesNoPagamento = saldoSePagoEm(fatura, dia) ? retencoesNoPagamentoDaFatura(fatura, dia) : null
  return retencoesNoPagamento ? { ...fatura, retencoesNoPagamento } : fatura
}

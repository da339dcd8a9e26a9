/*
 * Turns an invoice into what the client reads: the lines that lead from gross to balance, the
 * payment situation and the due date in words. comSaldoParaCliente does the sums first, and
 * linhasDaFatura and situacaoDaFaturaParaCliente then work from the fields it adds. Values stay in
 * cents, and deductions are negative in the lines.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { comVirgula, inteiroPositivo } from '@/data/texto/numeros'
import { creditoDaFatura, saldoDaFatura } from '../fatura/dinheiroDaFatura'
import { faturaContestada } from '../fatura/faturaContestada'
import { comoLista, paraCentavos } from '../fatura/leitura'
import { retencoesDaFatura } from '../fatura/retencoesDaFatura'
import { vencimentoEstimado } from '../fatura/vencimento'
import type { Fatura, ItemDeRetencao, RetencoesDaFatura } from '../tipos'

export interface LinhaDaComposicao {
  rotulo: string
  /** Negativo no que se abate. */
  valorCentavos: number
  tipo: 'base' | 'menos' | 'subtotal' | 'total'
  /** Vai por baixo da conta. */
  explicacao?: string
}

export interface SituacaoParaCliente {
  rotulo: string
  tom: 'ok' | 'neutro' | 'atencao' | 'perigo'
}

export type PrazoParaCliente = Pick<Fatura, 'vencimentoPor' | 'agrupamento'> & { dataVencimento?: Dia | null }

interface ValoresParaCliente {
  retencoes?: {
    brutoCentavos: number
    liquidoCentavos: number
    itens: readonly (Pick<ItemDeRetencao, 'rotulo' | 'valorCentavos'> & { pct?: number | null })[]
  } | null
  valorCentavos: number
  descontoCentavos?: number
  creditoCentavos?: number
  saldoCentavos: number
  /** Por que o líquido não é o da nota fiscal. */
  foraDaNota?: string | null
}

/** A lei do dia do pagamento mudou o que a nota fiscal destacou. */
function foraDaNota({ retencoes, retencoesNoPagamento }: Fatura, vale: RetencoesDaFatura | null): string | null {
  // The note is explained only when the withholdings in force are the very object recorded at
  // payment, compared by reference, and their total differs from the one on the fiscal note.
  if (!retencoes || vale !== retencoesNoPagamento || vale?.totalRetidoCentavos === retencoes.totalRetidoCentavos)
    return null
  const [naNota, noPagamento] = [retencoes, vale].map(uma => comoLista(uma?.itens).find(({ id }) => id === 'pcc'))
  const destaca = naNota?.soCsll ? 'CSLL' : 'PIS/COFINS/CSLL'
  // Three outcomes: a full PIS/COFINS/CSLL item at payment cites the 4,65% rule, a CSLL-only item
  // cites the 1% rule, and no item at all adds the R$ 10,00 limit to the latter.
  const daLei =
    noPagamento && !noPagamento.soCsll
      ? 'até 31/12/2026 retém-se PIS/COFINS/CSLL 4,65%'
      : `desde 01/01/2027 só se retém CSLL 1%${noPagamento ? '' : ', e nada até R$ 10,00'}`
  return `A nota destaca ${formatarCentavos(naNota?.valorCentavos ?? 0)} de ${destaca}. Em pagamentos ${daLei}.`
}

/** A fatura com as contas já feitas, como a composição e a situação a leem. */
export function comSaldoParaCliente(fatura: Fatura) {
  // Read once and handed on to foraDaNota, which depends on receiving this same object. The
  // computed fields come after the spread so that they replace the invoice's own.
  const retencoes = retencoesDaFatura(fatura)
  return {
    ...fatura,
    retencoes: retencoes ?? undefined,
    foraDaNota: foraDaNota(fatura, retencoes),
    creditoCentavos: creditoDaFatura(fatura),
    saldoCentavos: saldoDaFatura(fatura),
    contestada: faturaContestada(fatura),
  }
}

/**
 * Matches a percentage in parentheses only at the end of the name, and captures it without the
 * space before it so it can be put back after "retido".
 */
const PERCENTUAL_NO_FIM = /\s*(\([\d.,]+\s*%\))$/

export function rotuloDaRetencao(rotulo: string | null | undefined, pct?: number | null): string {
  const nome = rotulo?.trim() || 'Retenção'
  // A null, zero, negative or non-finite rate prints no percentage.
  const percentual = pct && Number.isFinite(pct) && pct > 0 ? ` (${comVirgula(pct)}%)` : ''
  const jaTemPercentual = PERCENTUAL_NO_FIM.test(nome)
  // A name that already says "retido" or "retida" keeps its own gender and gains only a missing
  // percentage: "CSLL retida" with 1 becomes "CSLL retida (1%)". Otherwise "INSS (11%)" becomes
  // "INSS retido (11%)".
  if (/\bretid[oa]\b/i.test(nome)) return jaTemPercentual ? nome : nome + percentual
  return jaTemPercentual ? nome.replace(PERCENTUAL_NO_FIM, ' retido $1') : `${nome} retido${percentual}`
}

/**
 * Returns a list so that callers can spread it: a value of zero or less adds no line.
 */
const abatimento = (rotulo: string, centavos: number): LinhaDaComposicao[] =>
  centavos > 0 ? [{ rotulo, valorCentavos: -centavos, tipo: 'menos' }] : []

function linhasAteOLiquido({ retencoes, valorCentavos, foraDaNota }: ValoresParaCliente): LinhaDaComposicao[] {
  // Withholdings without a positive gross cannot open the sum, so the invoice's own value becomes
  // the single base line.
  if (!retencoes || paraCentavos(retencoes.brutoCentavos) <= 0)
    return [{ rotulo: 'Valor da fatura', valorCentavos: paraCentavos(valorCentavos), tipo: 'base' }]
  return [
    { rotulo: 'Valor dos serviços', valorCentavos: paraCentavos(retencoes.brutoCentavos), tipo: 'base' },
    ...comoLista(retencoes.itens).flatMap(item =>
      abatimento(`${rotuloDaRetencao(item.rotulo, item.pct)} — recolhido por você`, paraCentavos(item.valorCentavos)),
    ),
    {
      rotulo: foraDaNota ? 'Valor líquido no pagamento' : 'Valor líquido da nota',
      valorCentavos: paraCentavos(retencoes.liquidoCentavos),
      tipo: 'subtotal',
      ...(foraDaNota && { explicacao: foraDaNota }),
    },
  ]
}

export function linhasDaFatura(fatura: ValoresParaCliente): LinhaDaComposicao[] {
  const ateOLiquido = linhasAteOLiquido(fatura)
  // Both forms of linhasAteOLiquido end in the net, or in the base when there are no withholdings,
  // so the last line exists and is the starting point here.
  const liquido = Math.max(0, ateOLiquido.at(-1)!.valorCentavos)
  // The discount is limited to the net first and the credit to what remains. On a net of
  // 1,000,000, a discount of 2,000,000 counts as 1,000,000, and a credit of 100 then counts as 0
  // and disappears.
  const desconto = Math.min(inteiroPositivo(fatura.descontoCentavos), liquido)
  const credito = Math.min(inteiroPositivo(fatura.creditoCentavos), liquido - desconto)
  const saldo = paraCentavos(fatura.saldoCentavos)
  // "Já pago" is whatever is left between the net and the balance: 1,000,000 − 30,000 − 20,000 −
  // 900,000 = 50,000. If the balance exceeds the remainder, the result is negative and the line is
  // left out.
  return [
    ...ateOLiquido,
    ...abatimento('Desconto', desconto),
    ...abatimento('Abatimentos (notas de crédito)', credito),
    ...abatimento('Já pago', liquido - desconto - credito - saldo),
    { rotulo: saldo > 0 ? 'Total a pagar' : 'Saldo', valorCentavos: saldo, tipo: 'total' },
  ]
}

/** O dia ou, enquanto ele é só uma estimativa da casa, a regra que o cliente combinou; "" sem nenhum dos dois. */
export const vencimentoParaCliente = (fatura: PrazoParaCliente): string =>
  vencimentoEstimado(fatura)?.regra || diaBr(fatura.dataVencimento)

/** O que o cliente contestou, enquanto ninguém lhe responde. */
export const EM_ANALISE = 'Em análise'

export function situacaoDaFaturaParaCliente(
  fatura: PrazoParaCliente & { saldoCentavos: number; dataPagamento?: Dia | null; contestada?: boolean },
  hoje: Dia,
): SituacaoParaCliente {
  // The order of the checks sets the priority: a settled invoice is paid even if contested, and a
  // contested one is under review even if overdue.
  if (paraCentavos(fatura.saldoCentavos) <= 0) {
    const dia = diaBr(fatura.dataPagamento)
    return { rotulo: dia ? `Paga em ${dia}` : 'Quitada', tom: 'ok' }
  }
  if (fatura.contestada) return { rotulo: EM_ANALISE, tom: 'neutro' }
  // This comes before the day count, so an estimated date is never shown to the client as overdue.
  if (vencimentoEstimado(fatura)) return { rotulo: `Vence ${vencimentoParaCliente(fatura)}`, tom: 'neutro' }
  const dias = diasEntre(hoje, fatura.dataVencimento?.slice(0, 10))
  if (dias === null) return { rotulo: 'Em aberto', tom: 'neutro' }
  // Up to five days calls for attention: 5 gives 'atencao', 6 gives 'neutro'. Below this line
  // `dias` is 1, 0 or negative.
  if (dias > 1) return { rotulo: `Vence em ${dias} dias`, tom: dias <= 5 ? 'atencao' : 'neutro' }
  if (dias >= 0) return { rotulo: dias ? 'Vence amanhã' : 'Vence hoje', tom: 'atencao' }
  return { rotulo: `Vencida há ${-dias} ${dias === -1 ? 'dia' : 'dias'}`, tom: 'perigo' }
}

/** O que falta cadastrar para haver o Pix é assunto do escritório. */
export const SEM_PIX_PARA_O_CLIENTE = 'Peça os dados de pagamento ao nosso financeiro.'

/**
 * Accepts any value: null and undefined become "", and a full date is cut down to its month.
 */
export const mesAnoDaCompetencia = (texto: unknown): string => mesBr(String(texto ?? '').slice(0, 7))

export function numeroDaFaturaParaExibir(
  fatura: { agrupamento?: { id?: string; numero?: string } | null },
  numero?: string | null,
): string {
  // An explicit number wins if it is not blank. Otherwise a grouped invoice shows the group's
  // number, or "agrupada" while it has none, and an ungrouped one shows nothing.
  if (numero?.trim()) return numero.trim()
  return fatura.agrupamento?.id ? fatura.agrupamento.numero?.trim() || 'agrupada' : ''
}

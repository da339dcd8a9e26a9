/*
 * Sorts open cash movements by when they fall due and works out how the day's balance closes.
 * separarPorVencimento runs once for payables and once for receivables, and fechamentoDiario joins
 * the two results with the current balance. Days are ISO strings, so comparing them as text
 * follows the calendar. Amounts are positive integers of centavos on both sides; the side a
 * movement is on, not its sign, says whether money enters or leaves.
 */
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { faturaPrevista } from '@/data/empresa/faturas'
import { compararTexto } from '@/data/texto/basico'
import { diasDeAtraso } from '@/faturamento/fatura/vencimento'
import type { Fatura } from '@/faturamento/tipos'
import type { MovimentoDeCaixa } from '@/financeiro/projecao/movimentos'

export interface LancamentosDoDia {
  totalCentavos: number
  quantos: number
}

export interface LancamentosPorVencimento {
  /** O mais antigo primeiro. */
  vencido: LancamentosDoDia & { itens: MovimentoDeCaixa[] }
  hoje: LancamentosDoDia & { itens: MovimentoDeCaixa[] }
  /**
   * One entry per day of the window, in order, with zeros for a day that has no movements.
   */
  proximos: (LancamentosDoDia & { dia: Dia })[]
  proximosTotalCentavos: number
  proximosQuantos: number
}

/**
 * Upper limit for the number of days a caller can ask for.
 */
const NO_MAXIMO = 31
const UMA_SEMANA = 7

const somar = (itens: readonly MovimentoDeCaixa[]): LancamentosDoDia => ({
  totalCentavos: itens.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
  quantos: itens.length,
})

/** Remarcar o pagamento não faz a conta vencer mais tarde. */
export const vencidoDesde = ({ data, vencimento }: Pick<MovimentoDeCaixa, 'data' | 'vencimento'>): Dia =>
  vencimento && vencimento < data ? vencimento : data

const doMaior = (a: MovimentoDeCaixa, b: MovimentoDeCaixa) => b.valorCentavos - a.valorCentavos
/**
 * Ties on the day go to the larger amount.
 */
const doMaisAntigo = (a: MovimentoDeCaixa, b: MovimentoDeCaixa) =>
  compararTexto(vencidoDesde(a), vencidoDesde(b)) || doMaior(a, b)

/** A fatura que passou do dia sem ser emitida não está atrasada: o cliente ainda não a recebeu. */
export const semAsPrevistasAtrasadas = (faturas: readonly Fatura[], hoje: Dia): Fatura[] =>
  faturas.filter(fatura => !faturaPrevista(fatura) || !diasDeAtraso(fatura, hoje))

/** Cada lançamento num lugar só: o que venceu, o de hoje, ou o de um dos próximos dias. */
export function separarPorVencimento(
  movimentos: readonly MovimentoDeCaixa[],
  hoje: Dia,
  dias: number = UMA_SEMANA,
): LancamentosPorVencimento {
  // Settled movements, invalid dates and amounts of zero or less count nowhere.
  const valem = ehDiaIso(hoje)
    ? movimentos.filter(
        ({ situacao, data, valorCentavos }) => situacao !== 'realizado' && ehDiaIso(data) && valorCentavos > 0,
      )
    : []
  // The late status weighs as much as the date: a bill rescheduled to next week stays overdue
  // while marked "atrasado".
  const venceu = ({ situacao, data }: MovimentoDeCaixa) => situacao === 'atrasado' || data < hoje
  const vencidos = valem.filter(venceu).sort(doMaisAntigo)
  // Built as the complement of the overdue ones, so no movement can be in both. What falls beyond
  // the window appears in no group.
  const porVir = valem.filter(movimento => !venceu(movimento))
  const deHoje = porVir.filter(({ data }) => data === hoje).sort(doMaior)
  // Rounds and clamps: 2.6 becomes 3, -4 becomes 0, 90 becomes 31, and NaN or infinity falls back
  // to a week.
  const quantosDias = Number.isFinite(dias) ? Math.min(NO_MAXIMO, Math.max(0, Math.round(dias))) : UMA_SEMANA
  const proximos = Array.from({ length: ehDiaIso(hoje) ? quantosDias : 0 }, (_, i) => {
    // Starts tomorrow, since today has its own group.
    const dia = somarDias(hoje, i + 1)
    return { dia, ...somar(porVir.filter(({ data }) => data === dia)) }
  })
  return {
    vencido: { ...somar(vencidos), itens: vencidos },
    hoje: { ...somar(deHoje), itens: deHoje },
    proximos,
    proximosTotalCentavos: proximos.reduce((soma, { totalCentavos }) => soma + totalCentavos, 0),
    proximosQuantos: proximos.reduce((soma, { quantos }) => soma + quantos, 0),
  }
}

/**
 * Overdue bills do not reduce the closing balance: with 1,000 now, 300 coming in, 200 going out
 * and 600 overdue, the day closes at 1,100 and the 600 is returned beside it.
 */
export function fechamentoDiario(
  saldoAgoraCentavos: number,
  pagar: LancamentosPorVencimento,
  receber: LancamentosPorVencimento,
) {
  const entraHojeCentavos = receber.hoje.totalCentavos
  const saiHojeCentavos = pagar.hoje.totalCentavos
  return {
    saldoAgoraCentavos,
    entraHojeCentavos,
    saiHojeCentavos,
    fechaODiaCentavos: saldoAgoraCentavos + entraHojeCentavos - saiHojeCentavos,
    pagarVencidoCentavos: pagar.vencido.totalCentavos,
  }
}

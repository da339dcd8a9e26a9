/*
 * Turns monthly balances into an hour bank: what is left of each month's credit, what has expired
 * or soon will, and a sentence for the reader. The regime sets how many months a credit lasts.
 * Balances are walked from oldest to newest, each credit opening a lot and each debit draining the
 * lots before it. The totals and the sentence come from the lots that still hold minutes, and the
 * sentence relies on their oldest-first order.
 */
import { type Dia, ehMes, type Mes, somarMeses } from '@/data/calendario/dias'
import { duracaoEmHoras, mesBr } from '@/data/calendario/textos'
import { inteiro } from '@/data/texto/numeros'
import type { SaldoDoMes } from './saldosMensais'

export const REGIMES_DO_BANCO = {
  mensal: {
    rotulo: 'Compensação no mês',
    meses: 1,
    base: 'CLT, art. 59 §6º — acordo individual, compensação dentro do mesmo mês.',
  },
  semestral: {
    rotulo: 'Banco de horas semestral',
    meses: 6,
    base: 'CLT, art. 59 §5º — banco de horas por acordo individual escrito, até 6 meses.',
  },
  anual: {
    rotulo: 'Banco de horas anual',
    meses: 12,
    base: 'CLT, art. 59 §2º — banco de horas por acordo ou convenção coletiva, até 1 ano.',
  },
} as const

export type RegimeDoBanco = keyof typeof REGIMES_DO_BANCO

/** O que resta das horas ganhas num mês. */
export interface LoteDoBanco {
  competencia: Mes
  minutos: number
  /**
   * The first month in which the hours already count as expired, not the last one for using them.
   */
  venceEmISO: Mes
  vencido: boolean
}

export interface SituacaoDoBanco {
  lotes: LoteDoBanco[]
  vencidoMin: number
  vencendoMin: number
  /**
   * Expired and soon-to-expire minutes are included here too.
   */
  saldoPositivoMin: number
  /** O débito que nenhum crédito anterior cobriu: os meses seguintes não o pagam. */
  saldoNegativoMin: number
  regime: RegimeDoBanco
  frase: string
}

interface PedidoDoBanco {
  saldos: readonly SaldoDoMes[]
  hoje: Dia
  regime?: string
  mesesDeAviso?: number
}

const mesesDepois = (mes: Mes, meses: number): Mes => somarMeses(`${mes}-01`, meses).slice(0, 7)
const somar = (lotes: readonly LoteDoBanco[]): number => lotes.reduce((soma, { minutos }) => soma + minutos, 0)

/** Cada mês negativo gasta os créditos mais antigos. */
function compensar(saldos: readonly SaldoDoMes[], meses: number, hoje: Dia) {
  const lotes: LoteDoBanco[] = []
  let saldoNegativoMin = 0
  // The filter yields a new array, so sorting leaves the caller's list untouched; out of order, a
  // debit could spend credits earned after it.
  const emOrdem = saldos
    .filter(saldo => ehMes(saldo.competencia))
    .sort((a, b) => a.competencia.localeCompare(b.competencia))
  for (const { competencia, saldoMin } of emOrdem) {
    const minutos = inteiro(saldoMin)
    const venceEmISO = mesesDepois(competencia, meses)
    // As text, a month sorts before its own days: January plus 6 months gives "2024-07", below
    // "2024-07-01", so it is expired from July 1st.
    if (minutos > 0) lotes.push({ competencia, minutos, venceEmISO, vencido: venceEmISO < hoje })
    let devido = Math.max(0, -minutos)
    for (const lote of lotes) {
      // With lots of 120 and 60, a month of -150 empties the first, still owes 30, and leaves 30
      // in the second.
      const tirado = Math.min(lote.minutos, devido)
      lote.minutos -= tirado
      devido -= tirado
    }
    saldoNegativoMin += devido
  }
  return { lotes: lotes.filter(({ minutos }) => minutos > 0), saldoNegativoMin }
}

function fraseDoBanco(banco: Omit<SituacaoDoBanco, 'frase'>, limiteDoAviso: Mes): string {
  const { lotes, vencidoMin, vencendoMin, saldoPositivoMin, saldoNegativoMin, regime } = banco
  const { competencia, venceEmISO } = lotes[0] ?? {}
  // The most urgent case wins, so the later branches can assume that nothing has expired.
  if (vencidoMin)
    return `${duracaoEmHoras(vencidoMin)} passaram do prazo de compensação e viraram HORA EXTRA DEVIDA — as mais antigas são de ${mesBr(competencia)}, e o prazo delas acabou em ${mesBr(venceEmISO)}. Elas têm de ser pagas com adicional; folgar agora não apaga o que já venceu.`
  if (vencendoMin)
    return `${duracaoEmHoras(vencendoMin)} vencem até ${mesBr(limiteDoAviso)} — as primeiras em ${mesBr(venceEmISO)}. Programe a folga antes disso, ou elas viram hora extra com adicional.`
  if (saldoPositivoMin)
    return `${duracaoEmHoras(saldoPositivoMin)} guardados, todos dentro do prazo (${REGIMES_DO_BANCO[regime].rotulo.toLowerCase()}).`
  if (saldoNegativoMin)
    return `${duracaoEmHoras(saldoNegativoMin)} de saldo negativo. Hora que a empresa deixou de dar NÃO é dívida do trabalhador: ela não se desconta na folha nem na rescisão.`
  return 'Banco zerado.'
}

export function situacaoDoBanco({
  saldos,
  hoje,
  regime: pedido = '',
  mesesDeAviso = 2,
}: PedidoDoBanco): SituacaoDoBanco {
  // An unknown or missing regime falls back to the six-month one.
  const regime = Object.hasOwn(REGIMES_DO_BANCO, pedido) ? (pedido as RegimeDoBanco) : 'semestral'
  const { lotes, saldoNegativoMin } = compensar(saldos, REGIMES_DO_BANCO[regime].meses, hoje)
  // A negative or NaN notice becomes 0, which leaves nothing to warn about, since credits due this
  // month already count as expired.
  const limiteDoAviso = mesesDepois(hoje.slice(0, 7), Math.max(0, Math.floor(mesesDeAviso) || 0))
  const banco = {
    lotes,
    vencidoMin: somar(lotes.filter(({ vencido }) => vencido)),
    vencendoMin: somar(lotes.filter(({ vencido, venceEmISO }) => !vencido && venceEmISO <= limiteDoAviso)),
    saldoPositivoMin: somar(lotes),
    saldoNegativoMin,
    regime,
  }
  return { ...banco, frase: fraseDoBanco(banco, limiteDoAviso) }
}

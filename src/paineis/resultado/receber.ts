/*
 * Brings contract and event invoices into one line format, then selects, sorts and adds those
 * lines by mode and period. `linhasAReceber` comes first; lists, totals and the monthly history
 * all work on what it returns. Money is dated by `entradas`, so an invoice paid in instalments
 * spreads over the months it was paid in, while membership in the received list depends on the
 * settlement day. Days are compared as strings, which relies on year-month-day order.
 */
import { type Dia, type Periodo, somarDias, somarMeses, ultimoDiaDoMes } from '@/data/calendario/dias'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { faturaEmitidaOuPaga, faturaPaga } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { faturaDeEventoComoFatura } from '@/eventos/faturas/faturaDeEventoComoFatura'
import type { FaturaDeEvento } from '@/eventos/tiposDaNoite'
import { recebimentosNoPeriodo } from '@/faturamento/fatura/faturaNoTempo'
import { diasDeAtraso, faturaVencida } from '@/faturamento/fatura/vencimento'
import { valorRecebidoDaFaturaPaga } from '@/faturamento/papeis/valorRecebido'
import { saldoEmAbertoDaFatura } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Fatura } from '@/faturamento/tipos'

export type OrigemDaLinha = 'contrato' | 'evento'

/** O que um cliente pagou ou deve, venha de um contrato ou de uma noite de eventos. */
export interface LinhaAReceber {
  id: string
  origem: OrigemDaLinha
  numero?: string | undefined
  clienteId?: string | undefined
  descricao: string
  valorCentavos: number
  saldoCentavos: number
  /**
   * All that was paid so far, whatever the period; the share of one period comes from `entradas`.
   */
  pagoCentavos: number
  /** Dia a dia, o que já entrou dela. */
  entradas: readonly { em: Dia; centavos: number }[]
  dataVencimento?: Dia | undefined
  dataPagamento?: Dia | undefined
  situacao: 'paga' | 'vencida' | 'aberta'
  diasAtraso: number
}

/** A antiga, paga sem dizer quando, entrou no vencimento. */
function entradasDe(fatura: Fatura, pagoCentavos: number): LinhaAReceber['entradas'] {
  const entradas = recebimentosNoPeriodo(fatura).map(({ em, totalCentavos }) => ({ em, centavos: totalCentavos }))
  // Recorded receipts win. An unpaid invoice without any stays empty, so only paid ones reach the
  // fallback below.
  if (entradas.length || !faturaPaga(fatura)) return entradas
  // With neither date the entry gets an empty day, which sorts before any real one and so falls in
  // no period.
  return [{ em: fatura.dataPagamento || fatura.dataVencimento || '', centavos: pagoCentavos }]
}

function linhaDe(fatura: Fatura, hoje: Dia, origem: OrigemDaLinha, descricao: string): LinhaAReceber {
  const paga = faturaPaga(fatura)
  // For a settled invoice the received value is worked out by its own rule; for an open one this
  // is just the partial amount noted on it.
  const pagoCentavos = inteiroPositivo(paga ? valorRecebidoDaFaturaPaga(fatura) : fatura.valorPagoCentavos)
  return {
    id: fatura.id,
    origem,
    numero: fatura.numero || undefined,
    clienteId: fatura.clienteId || undefined,
    descricao,
    valorCentavos: inteiroPositivo(fatura.valorCentavos),
    saldoCentavos: saldoEmAbertoDaFatura(fatura),
    pagoCentavos,
    entradas: entradasDe(fatura, pagoCentavos),
    dataVencimento: fatura.dataVencimento || undefined,
    dataPagamento: fatura.dataPagamento || undefined,
    situacao: paga ? 'paga' : faturaVencida(fatura, hoje) ? 'vencida' : 'aberta',
    diasAtraso: paga ? 0 : diasDeAtraso(fatura, hoje),
  }
}

/**
 * Only issued or paid invoices pass, for both origins. Event invoices are converted first, so one
 * filter and one `linhaDe` serve the two kinds.
 */
export const linhasAReceber = (
  faturas: readonly Fatura[],
  faturasDeEvento: readonly FaturaDeEvento[],
  hoje: Dia,
): LinhaAReceber[] => [
  ...faturas.filter(faturaEmitidaOuPaga).map(fatura => linhaDe(fatura, hoje, 'contrato', fatura.descricao ?? '')),
  ...faturasDeEvento.flatMap(daCasa => {
    const fatura = faturaDeEventoComoFatura(daCasa)
    if (!faturaEmitidaOuPaga(fatura)) return []
    const descricao = ['Eventos', daCasa.clienteNome].filter(Boolean).join(' · ')
    // A antiga, paga sem o valor anotado, não diz zero: diz que não sabe.
    return linhaDe({ ...fatura, valorPagoCentavos: daCasa.valorPagoCentavos }, hoje, 'evento', descricao)
  }),
]

export type ModoDoDinheiro = 'recebido' | 'areceber' | 'vencido'

/**
 * As a string it comes after any date in a four-digit year below 9999, sending invoices without a
 * due date to the end of the open list.
 */
const SEM_VENCIMENTO = '9999'
const diaDoRecebimento = ({ dataPagamento, dataVencimento }: LinhaAReceber) => dataPagamento || dataVencimento || ''
const comparar = (a: string, b: string) => (a < b ? -1 : Number(a > b))

/**
 * `filter` creates a new array before each `sort`, so the caller's `linhas` keeps its order. The
 * period matters only for `recebido`: overdue and open lines appear whatever their date.
 */
export function linhasDoModo(
  linhas: readonly LinhaAReceber[],
  modo: ModoDoDinheiro,
  { de, ate }: Periodo,
): LinhaAReceber[] {
  if (modo === 'recebido')
    return linhas
      .filter(linha => {
        // An invoice settled without any date has an empty day here, fails `dia >= de` and stays
        // off the list.
        const dia = diaDoRecebimento(linha)
        return linha.situacao === 'paga' && dia >= de && dia <= ate
      })
      .sort((a, b) => comparar(diaDoRecebimento(b), diaDoRecebimento(a)))
  // Longest overdue first; these lines also appear in `areceber`, which takes everything not paid.
  if (modo === 'vencido')
    return linhas.filter(({ situacao }) => situacao === 'vencida').sort((a, b) => b.diasAtraso - a.diasAtraso)
  return linhas
    .filter(({ situacao }) => situacao !== 'paga')
    .sort((a, b) => comparar(a.dataVencimento ?? SEM_VENCIMENTO, b.dataVencimento ?? SEM_VENCIMENTO))
}

/**
 * Both ends of the period count.
 */
const entrouNoPeriodo = ({ entradas }: LinhaAReceber, { de, ate }: Periodo): number =>
  somaDe(entradas, ({ em, centavos }) => (em >= de && em <= ate ? centavos : 0))

/**
 * O que cada linha soma no modo em que aparece: é deste número que sai o total dele. Da que se quitou agora, o que já tinha
 * entrado noutro mês é desse mês.
 */
export const valorNoModo = (linha: LinhaAReceber, modo: ModoDoDinheiro, periodo: Periodo): number =>
  modo === 'recebido' ? entrouNoPeriodo(linha, periodo) : linha.saldoCentavos

/**
 * Selects before adding, so an instalment of an invoice still open, or settled on a day outside
 * the period, is not in the received total.
 */
export const totalDoModo = (linhas: readonly LinhaAReceber[], modo: ModoDoDinheiro, periodo: Periodo): number =>
  somaDe(linhasDoModo(linhas, modo, periodo), linha => valorNoModo(linha, modo, periodo))

/** O que entrou no período de faturas que nele não se quitaram: "Recebido" só traz as quitadas. */
export const recebidoEmParte = (linhas: readonly LinhaAReceber[], periodo: Periodo): number =>
  somaDe(linhas, linha => entrouNoPeriodo(linha, periodo)) - totalDoModo(linhas, 'recebido', periodo)

/**
 * Zero counts as nothing in part and leaves the label alone.
 */
export const periodoDoRecebido = (rotulo: string, emParte = 0): string =>
  emParte ? `${rotulo}, e ${formatarCentavos(emParte)} em parte` : rotulo

export const PERIODOS_DO_BI = [
  { valor: 'mes', rotulo: 'Este mês' },
  { valor: 'anterior', rotulo: 'Mês passado' },
  { valor: 'semana', rotulo: '7 dias' },
  { valor: 'hoje', rotulo: 'Hoje' },
] as const

export interface PeriodoDoBi extends Periodo {
  /** Completa "O que entrou …". */
  rotulo: string
}

/**
 * Keeps only the first word of the written-out month, giving a label like "em dezembro" without
 * the year.
 */
const emMes = (dia: Dia) => `em ${competenciaPorExtenso(dia.slice(0, 7)).split(' ')[0]}`

/**
 * An unrecognised `tipo` behaves as the current month, which stops at `hoje`, not at the month's
 * end.
 */
export function periodoDoBi(tipo: string, hoje: Dia): PeriodoDoBi {
  if (tipo === 'hoje') return { de: hoje, ate: hoje, rotulo: 'hoje' }
  // Minus 6 because today is one of the seven: on 2024-03-10 the range starts on 2024-03-04.
  if (tipo === 'semana') return { de: somarDias(hoje, -6), ate: hoje, rotulo: 'nos últimos 7 dias' }
  const primeiro = `${hoje.slice(0, 7)}-01`
  if (tipo !== 'anterior') return { de: primeiro, ate: hoje, rotulo: emMes(primeiro) }
  // Going back from the first of the month avoids days the previous month lacks; for 2024-03-31
  // the range is 2024-02-01 to 2024-02-29.
  const de = somarMeses(primeiro, -1)
  return { de, ate: ultimoDiaDoMes(de.slice(0, 7)), rotulo: emMes(de) }
}

const MESES_DO_HISTORICO = 6

/**
 * The current month is one of the six, hence 1 minus 6: from March 2024 it goes back five months,
 * to `2023-10`.
 */
export const primeiroMesDoHistorico = (hoje: Dia): string =>
  somarMeses(`${hoje.slice(0, 7)}-01`, 1 - MESES_DO_HISTORICO).slice(0, 7)

/** O que entrou em cada um dos últimos meses, do mais antigo a este. */
export function historicoDoRecebido(linhas: readonly LinhaAReceber[], hoje: Dia) {
  const primeiro = `${primeiroMesDoHistorico(hoje)}-01`
  return Array.from({ length: MESES_DO_HISTORICO }, (_, i) => {
    const mes = somarMeses(primeiro, i).slice(0, 7)
    const periodo = { de: `${mes}-01`, ate: ultimoDiaDoMes(mes) }
    // Adds receipts by their own day, from settled and open invoices alike, so a month here equals
    // the received total plus the part amount for that same range. Months without receipts stay in
    // the list with 0.
    return { mes, centavos: somaDe(linhas, linha => entrouNoPeriodo(linha, periodo)) }
  })
}

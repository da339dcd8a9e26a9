/*
 * Reads an invoice's due date and works out from it the expected payment day, the days late, the
 * age band and the late charges. lerVencimento is where the raw value is parsed, and the date
 * functions go through it. diasDeAtraso counts from the due date as it stands, while diasDeMora
 * first allows for days without banks. multaEJuros takes a number of days and not an invoice, so
 * its caller chooses which count to charge by.
 */
import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { primeiroDiaDeReceberDesde } from '@/data/calendario/diasUteis'
import type { Calendario } from '@/data/calendario/feriados'
import { hoje } from '@/data/calendario/fuso'
import { faturaEmAberto } from '@/data/empresa/faturas'
import { aplicarAliquota } from '@/data/texto/numeros'
import type { Fatura } from '../tipos'
import { paraCentavos } from './leitura'

type ComVencimento = Pick<Fatura, 'dataVencimento'>

export interface VencimentoLido {
  dia: Dia | null
  situacao: 'ok' | 'ausente' | 'ilegivel'
  bruto: string
}

export function lerVencimento({ dataVencimento }: ComVencimento): VencimentoLido {
  // null, undefined and text made only of spaces all end up as '', and so count as ausente rather
  // than ilegivel.
  const bruto = String(dataVencimento ?? '').trim()
  if (!bruto) return { dia: null, situacao: 'ausente', bruto }
  return ehDiaIso(bruto) ? { dia: bruto, situacao: 'ok', bruto } : { dia: null, situacao: 'ilegivel', bruto }
}

type ComoSeConta = Pick<Fatura, 'vencimentoPor' | 'agrupamento'>

/** Como se conta o vencimento que ainda não se sabe. Quem juntou a fatura a outras escolheu-lhe um dia. */
export const vencimentoEstimado = ({ vencimentoPor, agrupamento }: ComoSeConta) =>
  vencimentoPor?.estimado && !agrupamento ? vencimentoPor : undefined

/** Espera-se o pagamento no vencimento; passado ele, hoje. */
export function diaDePagamentoPrevisto(fatura: ComVencimento, hoje: Dia): Dia {
  const { dia } = lerVencimento(fatura)
  // ISO days sort as text in date order, so this comparison means "later than".
  return dia && dia > hoje ? dia : hoje
}

/**
 * A due date still ahead is floored to zero, so zero alone doesn't tell an invoice due today from
 * one not yet due or one without a readable date.
 */
export const diasDeAtraso = (fatura: ComVencimento, dia: Dia = hoje()): number =>
  Math.max(0, diasEntre(lerVencimento(fatura).dia, dia) ?? 0)

/** A que vence num dia sem banco na cidade de quem paga, paga-se no primeiro em que o há sem multa nem juros (Lei 7.089). */
export function diasDeMora(fatura: ComVencimento & ComoSeConta, pagaEm: Dia, daCidade: Calendario = {}): number {
  const dia = vencimentoEstimado(fatura) ? null : lerVencimento(fatura).dia
  const semMoraAte = dia && primeiroDiaDeReceberDesde(dia, { ...daCidade, bancario: true })
  // The grace day only decides whether there is a charge; the count still starts at the due date.
  // Due on a Saturday with banks back on Monday, paying on Monday gives 0 and paying on Tuesday
  // gives 3, not 1.
  return semMoraAte && pagaEm > semMoraAte ? diasDeAtraso(fatura, pagaEm) : 0
}

export const faturaVencida = (fatura: ComVencimento & Pick<Fatura, 'status'>, dia: Dia = hoje()): boolean =>
  faturaEmAberto(fatura) && diasDeAtraso(fatura, dia) > 0

export const rotulosDaIdade = {
  a_vencer: 'A vencer',
  d1_15: '1–15 dias',
  d16_30: '16–30 dias',
  d31_60: '31–60 dias',
  d60_mais: '+60 dias',
  sem_data: 'Sem data de vencimento',
  data_ilegivel: 'Data de vencimento ilegível',
} as const

export type FaixaDeIdade = keyof typeof rotulosDaIdade

/**
 * Follows the order in which the labels are written above, so moving a label moves its band here
 * too.
 */
export const faixasDeIdade = Object.keys(rotulosDaIdade) as readonly FaixaDeIdade[]

export function faixaDeIdade(fatura: ComVencimento, dia: Dia = hoje()): FaixaDeIdade {
  const { situacao } = lerVencimento(fatura)
  // Has to come before the day count: an invoice without a usable date would otherwise be filed
  // under a_vencer.
  if (situacao !== 'ok') return situacao === 'ausente' ? 'sem_data' : 'data_ilegivel'
  const dias = diasDeAtraso(fatura, dia)
  // Due today is still a_vencer. The upper ends are inclusive: 15 days fall in d1_15, 16 in
  // d16_30, 60 in d31_60 and 61 in d60_mais.
  if (dias === 0) return 'a_vencer'
  if (dias <= 15) return 'd1_15'
  if (dias <= 30) return 'd16_30'
  return dias <= 60 ? 'd31_60' : 'd60_mais'
}

export const faixaTemData = (faixa: FaixaDeIdade): boolean => faixa !== 'sem_data' && faixa !== 'data_ilegivel'
export const faixaEmAtraso = (faixa: FaixaDeIdade): boolean => faixaTemData(faixa) && faixa !== 'a_vencer'

export const DIAS_DO_MES_COMERCIAL = 30
export const MULTA_PCT = 2
export const JUROS_AO_MES_PCT = 1

/** Juros simples, por dia. */
export function multaEJuros(valorCentavos: number, dias: number, multaPct = MULTA_PCT, jurosMesPct = JUROS_AO_MES_PCT) {
  const valor = paraCentavos(valorCentavos)
  // NaN and Infinity also land here, and charge nothing.
  if (!Number.isFinite(dias) || dias <= 0) return { multaCentavos: 0, jurosCentavos: 0, totalCentavos: valor }
  const multaCentavos = aplicarAliquota(valor, Math.round(multaPct * 10_000), 'metade_para_cima') ?? 0
  // Truncar antes de dividir por trinta não muda o lado da metade; arredondar duas vezes mudaria.
  const emTrintaAvos = aplicarAliquota(valor, Math.round(jurosMesPct * 10_000 * dias), 'trunca') ?? 0
  // For 100,000 cents and 10 days, 1% a month gives 10,000 before the division and 333 after it;
  // with the 2,000 fine the total is 102,333.
  const jurosCentavos = Math.round(emTrintaAvos / DIAS_DO_MES_COMERCIAL)
  return { multaCentavos, jurosCentavos, totalCentavos: valor + multaCentavos + jurosCentavos }
}

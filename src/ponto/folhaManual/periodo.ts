/*
 * Works out which days a month covers when it closes on a chosen day, and checks, counts and words
 * such periods. Months are year-month text and days are ISO text, so both can be cut with slice
 * and compared as strings. Closing days go through one normaliser, so labels, ranges and lookups
 * agree on the same day.
 */
import {
  type Dia,
  diasEntre,
  ehDiaIso,
  ehMes,
  type Mes,
  mesAnterior,
  type Periodo,
  proximaCompetencia,
  somarDias,
  ultimoDiaDoMes,
} from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'

/**
 * No higher than 28 because each month has that day, February included.
 */
export const ULTIMO_DIA_DE_FECHAMENTO = 28
const MAXIMO_DE_DIAS = 31
/**
 * UTC matches how a date-only string is parsed; in a Brazilian time zone, midnight UTC on 1 March
 * would print as February.
 */
const MES_E_ANO = new Intl.DateTimeFormat('pt-BR', { month: 'long', year: 'numeric', timeZone: 'UTC' })

/**
 * Text such as '21' is accepted; a value that is fractional, outside 1 to 28 or not numeric
 * becomes 1, the calendar month.
 */
function diaDeFechamentoValido(valor: unknown): number {
  const dia = Number(valor)
  return Number.isInteger(dia) && dia >= 1 && dia <= ULTIMO_DIA_DE_FECHAMENTO ? dia : 1
}

export function rotuloDoFechamento(valor: unknown): string {
  const dia = diaDeFechamentoValido(valor)
  return dia === 1 ? 'Dia 1 — mês de calendário' : `Dia ${dia} — do dia ${dia} ao dia ${dia - 1} do mês seguinte`
}

/** Fechando no dia 21, março vai de 21 de fevereiro a 20 de março. */
export function periodoDaCompetencia(
  competencia: unknown,
  fechamento: unknown,
): (Periodo & { competencia: Mes }) | null {
  if (!ehMes(competencia)) return null
  const dia = diaDeFechamentoValido(fechamento)
  if (dia === 1) return { de: `${competencia}-01`, ate: ultimoDiaDoMes(competencia), competencia }
  // Closing on 21, 1 February plus 20 days gives the 21st, and 1 March plus 19 gives the 20th, so
  // consecutive months neither overlap nor leave gaps.
  const de = somarDias(`${mesAnterior(competencia)}-01`, dia - 1)
  return { de, ate: somarDias(`${competencia}-01`, dia - 2), competencia }
}

export function competenciaDaData(fechamento: unknown, data: unknown): Mes {
  if (!ehDiaIso(data)) return ''
  const dia = diaDeFechamentoValido(fechamento)
  // The closing day itself already belongs to the next month: closing on 21, 20 March is March and
  // 21 March is April.
  return dia > 1 && Number(data.slice(8)) >= dia ? proximaCompetencia(data.slice(0, 7)) : data.slice(0, 7)
}

/** Com as duas pontas; zero quando o período não existe. */
export const contarDias = (de: unknown, ate: unknown): number => Math.max(0, (diasEntre(de, ate) ?? -1) + 1)

export const diasDoPeriodo = (de: Dia, ate: Dia): Dia[] =>
  Array.from({ length: Math.min(contarDias(de, ate), MAXIMO_DE_DIAS) }, (_, i) => somarDias(de, i))

export function competenciasDoPeriodo(de: Dia, ate: Dia): Mes[] {
  // A reversed range stops here, so the loop below starts from a month that is not after the last
  // one.
  if (!contarDias(de, ate)) return []
  const meses = [de.slice(0, 7)]
  while (meses.at(-1)! < ate.slice(0, 7)) meses.push(proximaCompetencia(meses.at(-1)!))
  return meses
}

/** `oLimite` completa a frase de quem passou de `maximo` dias. */
export function conferirPeriodo(de: unknown, ate: unknown, maximo: number, oLimite: string): string | null {
  // Format comes first, because the text comparison below puts days in order only when both are
  // valid ISO dates.
  if (!ehDiaIso(de) || !ehDiaIso(ate)) return 'Escolha as duas datas do período.'
  if (ate < de) return 'O fim do período vem antes do começo.'
  const dias = contarDias(de, ate)
  return dias > maximo ? `O período tem ${dias} dias — ${oLimite}.` : null
}

export const conferirPeriodoDaFolha = (de: unknown, ate: unknown): string | null =>
  conferirPeriodo(de, ate, MAXIMO_DE_DIAS, `uma folha leva até ${MAXIMO_DE_DIAS} (um mês)`)

export const rotuloDaCompetencia = (competencia: unknown): string =>
  ehMes(competencia) ? MES_E_ANO.format(new Date(`${competencia}-01`)).replace(/^./, letra => letra.toUpperCase()) : ''

export const textoDoPeriodo = (de: Dia, ate: Dia): string => `${diaBr(de)} a ${diaBr(ate)}`

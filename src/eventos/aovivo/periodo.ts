/*
 * Builds the date ranges of the panel, both ends included. An invalid date gives the empty period
 * instead of an error, so callers can pass unchecked text.
 */
import { type Dia, diasEntre, ehDiaIso, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agoraEmMs, hoje, horaDoInstante } from '@/data/calendario/fuso'

/** Dois dias, os dois dentro. Os dois vazios: nenhum evento. */
export interface PeriodoDoPainel {
  de: Dia | ''
  ate: Dia | ''
}

export interface AgoraDoPainel {
  hojeISO: Dia
  agoraHHMM: string
}

const VAZIO: PeriodoDoPainel = { de: '', ate: '' }

export const agoraDoPainel = (): AgoraDoPainel => ({ hojeISO: hoje(), agoraHHMM: horaDoInstante(agoraEmMs()) })

/**
 * The last day counts too, hence 1 - n: 7 days up to 2026-12-10 start on 2026-12-04.
 */
export const ultimosDias = (dia: unknown, n: number): PeriodoDoPainel =>
  ehDiaIso(dia) ? { de: somarDias(dia, 1 - n), ate: dia } : VAZIO

/**
 * Here n days are added after the first, so 7 from 2026-12-10 ends on 2026-12-17.
 */
export const proximosDias = (dia: unknown, n: number): PeriodoDoPainel =>
  ehDiaIso(dia) ? { de: dia, ate: somarDias(dia, n) } : VAZIO

/**
 * Takes a month or a full date, since just the first seven characters are used.
 */
export function periodoDoMes(texto: string): PeriodoDoPainel {
  const mes = texto.slice(0, 7)
  const de = `${mes}-01`
  return ehDiaIso(de) ? { de, ate: ultimoDiaDoMes(mes) } : VAZIO
}

/** Do mesmo tamanho, logo antes. */
export function periodoAnterior({ de, ate }: PeriodoDoPainel): PeriodoDoPainel {
  const dias = de && ate ? diasEntre(de, ate) : null
  // For 8 to 14 December the difference is 6, so it goes back 7: 1 to 7 December.
  return dias === null ? VAZIO : { de: somarDias(de, -dias - 1), ate: somarDias(de, -1) }
}

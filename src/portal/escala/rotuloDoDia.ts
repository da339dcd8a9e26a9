/*
 * Turns one day of the schedule into the two texts a screen shows for it, a title and a supporting
 * line, and finds the start time that repeats most in a list of days. The functions work only on
 * the values passed in, so the same day gives the same words.
 */
import type { DiaDaEscala, TipoDoDia } from '@/escalas/valendo/diasDaEscala'

const NOMES: Readonly<Record<Exclude<TipoDoDia, 'trabalha'>, string>> = {
  folga: 'Folga',
  feriado: 'Feriado',
  ferias: 'Férias',
  ausencia: 'Ausência',
}

export interface RotuloDoDia {
  titulo: string
  linha: string
}

export function rotuloDoDia(dia: DiaDaEscala): RotuloDoDia {
  const { tipo, entrada, saida, viraODia, posto, etiqueta, feriado } = dia
  // This check also narrows the type: NOMES has no entry for 'trabalha'. A named holiday reads
  // 'Feriado: ' plus its name; without one, the filter drops the gap and the colon.
  if (tipo !== 'trabalha') return { titulo: [NOMES[tipo], feriado].filter(Boolean).join(': '), linha: etiqueta }
  return {
    titulo: entrada && saida ? `${entrada} às ${saida}` : entrada ? `A partir das ${entrada}` : 'Dia de trabalho',
    linha: [viraODia && saida && 'termina no dia seguinte', posto, etiqueta, feriado && `Feriado: ${feriado}`]
      .filter(Boolean)
      .join(' · '),
  }
}

/** A entrada mais comum do mês: só os dias diferentes dela a escrevem no calendário. */
export function entradaMaisComum(dias: readonly DiaDaEscala[]): string | null {
  const vezes = new Map<string, number>()
  for (const { tipo, entrada } of dias)
    if (tipo === 'trabalha' && entrada) vezes.set(entrada, (vezes.get(entrada) ?? 0) + 1)
  // On a tie the time seen first wins, because the Map keeps insertion order and >= holds on to
  // the earlier entry. With no working day that has a start time, the result is null.
  return (
    [...vezes].reduce<[string, number] | null>((mais, esta) => (mais && mais[1] >= esta[1] ? mais : esta), null)?.[0] ??
    null
  )
}

/** "19:00" vira "19h"; "06:30" fica inteira. */
export const horaCurta = (hora: string): string => (hora.endsWith(':00') ? `${hora.slice(0, 2)}h` : hora)

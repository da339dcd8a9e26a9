/*
 * Cleans, tests and labels a range of ISO days in which an empty side sets no bound. The shortcut
 * lookup and the label normalise their input first, while the membership test uses the bounds as
 * given and so needs them already in order. Days are compared as text, because ISO days sort by
 * date.
 */
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'

/** Um lado vazio fica aberto. */
export interface PeriodoDosEventos {
  de: Dia | ''
  ate: Dia | ''
}

export const TODO_O_PERIODO: PeriodoDosEventos = { de: '', ate: '' }

export const ATALHOS_DE_DIAS_DOS_EVENTOS: readonly number[] = [7, 30, 60]
export const DIAS_PADRAO_DOS_EVENTOS = 7

const diaOuNada = (valor: unknown): Dia | '' => {
  const dia = String(valor ?? '').slice(0, 10)
  return ehDiaIso(dia) ? dia : ''
}

export function normalizarPeriodoDosEventos(
  periodo: { de?: unknown; ate?: unknown } | null | undefined,
): PeriodoDosEventos {
  const de = diaOuNada(periodo?.de)
  const ate = diaOuNada(periodo?.ate)
  // A reversed range is swapped, not emptied: 2024-05-10 to 2024-05-01 becomes 2024-05-01 to
  // 2024-05-10.
  return de && ate && de > ate ? { de: ate, ate: de } : { de, ate }
}

export function dataNoPeriodoDosEventos(data: unknown, { de, ate }: PeriodoDosEventos): boolean {
  const dia = String(data ?? '').slice(0, 10)
  // Both bounds are inclusive, and an empty date stays out even when both sides are open.
  return dia !== '' && (!de || dia >= de) && (!ate || dia <= ate)
}

const diaMenosDias = (dia: unknown, n: number): Dia | '' =>
  ehDiaIso(dia) && Number.isFinite(n) ? somarDias(dia, -Math.trunc(n)) : ''

/** `semFim`: também as noites que ainda vêm. */
export const periodoDeUltimosDias = (hoje: string, n: number, semFim = false): PeriodoDosEventos => ({
  de: diaMenosDias(hoje, n),
  ate: semFim ? '' : diaOuNada(hoje),
})

export function atalhoDoPeriodoDosEventos(periodo: PeriodoDosEventos, hoje: string, semFim = false): number | null {
  const { de, ate } = normalizarPeriodoDosEventos(periodo)
  const ehEste = (n: number) => {
    const atalho = periodoDeUltimosDias(hoje, n, semFim)
    return atalho.de === de && atalho.ate === ate
  }
  return ATALHOS_DE_DIAS_DOS_EVENTOS.find(ehEste) ?? null
}

export function rotuloDoPeriodoDosEventos(periodo: PeriodoDosEventos): string {
  const { de, ate } = normalizarPeriodoDosEventos(periodo)
  if (!de && !ate) return 'todo o período'
  // Two empty sides have already returned, so equal sides here mean one real day.
  if (de === ate) return `só ${diaBr(de)}`
  if (!ate) return `de ${diaBr(de)} em diante`
  return de ? `de ${diaBr(de)} até ${diaBr(ate)}` : `até ${diaBr(ate)}`
}

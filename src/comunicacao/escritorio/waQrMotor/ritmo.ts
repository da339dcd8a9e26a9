/*
 * Keeps the pace of the invitations within fixed limits and estimates how long a queue takes at
 * that pace. The estimate normalizes the pace itself, so callers may pass a partial one or none.
 */
import { noIntervalo } from '@/data/texto/numeros'
import { silencioDaJanela } from '../../conversas/janelas'
import type { RitmoDosConvites } from '../tipos'

const MINUTO_MS = 60_000

// Quem manda muito, e depressa, a quem nunca lhe escreveu tem o número bloqueado.
export const ritmoPadrao: Readonly<RitmoDosConvites> = {
  intervaloMinMs: 90_000,
  intervaloMaxMs: 240_000,
  tetoPorHora: 20,
}
export const limitesDoRitmo = {
  intervaloMinMs: 30_000,
  intervaloMaxMs: 15 * MINUTO_MS,
  tetoPorHoraMax: 40,
} as const

/**
 * A field that is missing, NaN or not a number takes its default before the limits apply.
 */
export function normalizarRitmo(ritmo: Partial<RitmoDosConvites> | null | undefined): RitmoDosConvites {
  const ler = (campo: keyof RitmoDosConvites): number => {
    const dado: unknown = ritmo?.[campo]
    return typeof dado === 'number' && !Number.isNaN(dado) ? dado : ritmoPadrao[campo]
  }
  const { intervaloMinMs: menor, intervaloMaxMs: maior, tetoPorHoraMax } = limitesDoRitmo
  // The minimum is settled first because it becomes the floor of the maximum: 200,000 with 100,000
  // gives 200,000 for both, never an inverted range.
  const intervaloMinMs = noIntervalo(ler('intervaloMinMs'), menor, maior)
  return {
    intervaloMinMs,
    intervaloMaxMs: noIntervalo(ler('intervaloMaxMs'), intervaloMinMs, maior),
    tetoPorHora: Math.floor(noIntervalo(ler('tetoPorHora'), 1, tetoPorHoraMax)),
  }
}

/** Quanto tempo a fila leva a mandar tantos convites; "" quando não há nenhum. */
export function estimativaDaFila(quantos: number, ritmo?: Partial<RitmoDosConvites> | null): string {
  const n = Math.max(0, Math.floor(Number(quantos) || 0))
  if (!n) return ''
  const { intervaloMinMs, intervaloMaxMs, tetoPorHora } = normalizarRitmo(ritmo)
  const { inicioH, fimH } = silencioDaJanela('massa')!
  const pausa = `das ${inicioH}h às ${fimH}h a fila para e retoma de manhã`
  // Above the hourly ceiling the ceiling sets the pace: 41 at 20 per hour round up to 3 hours.
  if (n > tetoPorHora)
    return `${n} convites, cerca de ${tetoPorHora} por hora: umas ${Math.ceil(n / tetoPorHora)} horas de fila (${pausa}).`
  // Uses the middle of the interval: by default 165 seconds, so 20 invitations take 55 minutes and
  // one takes 3 after rounding up.
  const minutos = Math.max(1, Math.ceil((n * (intervaloMinMs + intervaloMaxMs)) / 2 / MINUTO_MS))
  return `${n} convite(s), um de cada vez: cerca de ${minutos} minuto(s) (${pausa}).`
}

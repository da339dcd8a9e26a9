/*
 * Holds the palette of the car drawing and picks the four colours of one area: fill, border, rim
 * and tyre. `coresDaArea` decides in order: the blank mode first, then the tone recorded for the
 * part, and last the colour of the part's group.
 */
import type { GrupoDaParte } from '../regras/partesDoVeiculo'
import type { AreaDaParte, Enfeite, TomDaParte, TonsDasPartes } from './tipos'

export interface CoresDoTom {
  fundo: string
  borda: string
  alfinete: string
}

export const CORES_DOS_TONS: Readonly<Record<TomDaParte, CoresDoTom>> = {
  nao: { fundo: '#eef2f6', borda: '#94a3b8', alfinete: '#475569' },
  ok: { fundo: '#bbf7d0', borda: '#059669', alfinete: '#059669' },
  avaria: { fundo: '#fca5a5', borda: '#dc2626', alfinete: '#dc2626' },
  nova: { fundo: '#f87171', borda: '#b91c1c', alfinete: '#b91c1c' },
  existente: { fundo: '#fcd34d', borda: '#b45309', alfinete: '#b45309' },
}

/** A parte que ainda não se conferiu tem a cor do que é. */
const CORES_DOS_GRUPOS: Partial<Record<GrupoDaParte, string>> = { vidro: '#dbeafe', luz: '#fef3c7', roda: '#64748b' }

export const CORES_DOS_ENFEITES: Readonly<Record<Enfeite['tom'], string>> = {
  carroceria: '#e2e8f0',
  linha: 'none',
  escuro: '#334155',
  claro: '#ffffff',
}

export const COR_DA_ESCOLHIDA = '#4f46e5'
const PNEU = '#334155'
const ARO = '#cbd5e1'
const BRANCO = '#ffffff'

export interface CoresDaArea {
  fundo: string
  borda: string
  aro: string
  pneu: string
}

export interface ModoDasCores {
  /** Para o papel que se preenche à mão. */
  emBranco?: boolean
  tons?: TonsDasPartes
}

export function coresDaArea(
  { parteId, dAro, grupo }: Pick<AreaDaParte, 'parteId' | 'dAro' | 'grupo'>,
  { emBranco, tons = {} }: ModoDasCores,
): CoresDaArea {
  // Blank mode wins over any tone, so marks never tint the paper sheet.
  if (emBranco) return { fundo: BRANCO, borda: PNEU, aro: BRANCO, pneu: BRANCO }
  // A part missing from `tons` counts as `nao`.
  const tom = tons[parteId] ?? 'nao'
  const { fundo, borda } = CORES_DOS_TONS[tom]
  // A marked wheel shows its tone on the rim while the tyre stays dark.
  if (tom !== 'nao') return { fundo, borda, aro: fundo, pneu: PNEU }
  // Unmarked glass gets '#dbeafe'; a group without its own colour, such as `alto`, keeps
  // '#eef2f6'.
  return { fundo: CORES_DOS_GRUPOS[grupo] ?? fundo, borda: dAro ? PNEU : borda, aro: ARO, pneu: PNEU }
}

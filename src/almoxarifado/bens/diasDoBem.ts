import { ehDiaIso } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import type { Ativo } from '../tipos'

const MS_POR_DIA = 86_400_000

/** Dias inteiros desde o instante; nulo quando ele falta ou é ilegível. */
export function diasDesde(instante: unknown, agoraMs: number): number | null {
  const ms = paraMs(instante)
  return ms === null ? null : Math.floor((agoraMs - ms) / MS_POR_DIA)
}

/** Dias até o meio-dia desse dia, no relógio do negócio. */
export function diasAte(dia: unknown, agoraMs: number): number | null {
  const data = typeof dia === 'string' ? dia.slice(0, 10) : ''
  const ms = ehDiaIso(data) ? paraMs(`${data}T12:00`) : null
  // Sem o "+ 0", o fim de hoje seria -0.
  return ms === null ? null : Math.ceil((ms - agoraMs) / MS_POR_DIA) + 0
}

/** Há quantos dias um bem pronto para uso espera por um destino. */
export function diasParado(
  { estado = 'disponivel', posseTipo, movidoEm, vistoEm }: Pick<Ativo, 'estado' | 'posseTipo' | 'movidoEm' | 'vistoEm'>,
  agoraMs: number,
): number | null {
  if (estado !== 'disponivel' || posseTipo === 'posto' || posseTipo === 'pessoa') return null
  return diasDesde(movidoEm || vistoEm, agoraMs)
}

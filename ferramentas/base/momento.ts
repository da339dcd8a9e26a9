import { paraMs } from '@/data/calendario/fuso'

/** "2026-11-30 18:00", no relógio do negócio; sem a hora, às dez da manhã. */
export function instanteDe(momento: string): number {
  const ms = paraMs(momento.includes(':') ? momento : `${momento} 10:00`)
  if (ms === null) throw new Error(`"${momento}" não é um dia nem um dia e uma hora, como "2026-11-30 18:00".`)
  return ms
}

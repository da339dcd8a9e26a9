/*
 * Draws a small coloured dot for a state, alone or followed by text. `TONS` translates the states
 * used here into the shared palette, so both components agree on the colour.
 */
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { corDoPonto, corDoTexto, type Tom } from '@/data/ui/avisos/Selo'

export type TomDoEstado = 'ok' | 'atencao' | 'critico' | 'vivo' | 'neutro'

/**
 * Typed as a full record, so adding a state without giving it a tone fails to compile.
 */
const TONS: Readonly<Record<TomDoEstado, Tom>> = {
  ok: 'ok',
  atencao: 'atencao',
  critico: 'grave',
  vivo: 'info',
  neutro: 'neutro',
}

/**
 * Hidden from screen readers, so the meaning has to be in nearby text. The pulse stops for those
 * who prefer reduced motion.
 */
export const PontoDeEstado = ({ tom, pulsa }: { tom: TomDoEstado; pulsa?: boolean }) => (
  <span
    aria-hidden
    className={juntarClasses(
      'size-2 shrink-0 rounded-full',
      corDoPonto[TONS[tom]],
      pulsa && 'animate-pulse motion-reduce:animate-none',
    )}
  />
)

export const SinalDeEstado = ({ tom, pulsa, children }: { tom: TomDoEstado; pulsa?: boolean; children: ReactNode }) => (
  <span className={juntarClasses('inline-flex items-center gap-1.5 text-xs font-medium', corDoTexto[TONS[tom]])}>
    <PontoDeEstado tom={tom} pulsa={pulsa} />
    {children}
  </span>
)

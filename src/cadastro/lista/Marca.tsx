/*
 * Draws a small coloured dot followed by its label, the tone choosing both colours from a single
 * table.
 */
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'

export type TomDaMarca = 'grave' | 'atencao' | 'comum' | 'apagada'

/**
 * The `Record` type asks for an entry per tone, so a new tone does not compile until it has both
 * colours. Class names are written whole because Tailwind finds them by scanning the source text.
 */
const CORES_DA_MARCA: Record<TomDaMarca, { texto: string; ponto: string }> = {
  grave: { texto: 'text-red-700', ponto: 'bg-red-500' },
  atencao: { texto: 'text-amber-800', ponto: 'bg-amber-500' },
  comum: { texto: 'text-slate-600', ponto: 'bg-emerald-500' },
  apagada: { texto: 'text-slate-500', ponto: 'bg-slate-400' },
}

interface PropsDaMarca {
  tom?: TomDaMarca
  title?: string
  children: ReactNode
}

/** Um ponto e uma palavra: mais leve que um selo cheio, porque cada cartão tem vários. */
export const Marca = ({ tom = 'comum', title, children }: PropsDaMarca) => (
  <span
    title={title}
    className={juntarClasses('inline-flex items-center gap-1.5 text-xs font-medium', CORES_DA_MARCA[tom].texto)}
  >
    <span aria-hidden className={juntarClasses('size-1.5 rounded-full', CORES_DA_MARCA[tom].ponto)} />
    {children}
  </span>
)

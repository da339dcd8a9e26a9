/*
 * Draws a small inline label whose colours come from a tone. Three tables turn the tone into
 * classes for the dot, for bare text and for the filled pill; as each is a full Record, a tone
 * added to the type does not compile until the tables have it too.
 */
import type { ReactNode } from 'react'
import { juntarClasses } from '../../texto/basico'

export type Tom = 'neutro' | 'ok' | 'info' | 'aCaminho' | 'atencao' | 'grave'

export const corDoPonto: Record<Tom, string> = {
  neutro: 'bg-slate-400',
  ok: 'bg-emerald-500',
  info: 'bg-indigo-500',
  aCaminho: 'bg-sky-500',
  atencao: 'bg-amber-500',
  grave: 'bg-red-500',
}

export const corDoTexto: Record<Tom, string> = {
  neutro: 'text-slate-600',
  ok: 'text-emerald-700',
  info: 'text-indigo-700',
  aCaminho: 'text-sky-700',
  atencao: 'text-amber-800',
  grave: 'text-red-700',
}

const PILULA: Record<Tom, string> = {
  neutro: 'bg-slate-100 text-slate-700',
  ok: 'bg-emerald-50 text-emerald-800',
  info: 'bg-indigo-50 text-indigo-800',
  aCaminho: 'bg-sky-50 text-sky-800',
  atencao: 'bg-amber-50 text-amber-900',
  grave: 'bg-red-50 text-red-800',
}

interface PropsDoSelo {
  tom?: Tom
  children?: ReactNode
  title?: string
  semPonto?: boolean
  /**
   * Lets long text wrap; without it the text is cut to one line with an ellipsis.
   */
  quebra?: boolean
  /**
   * Drops the padding, rounding and background and colours just the letters, so `quebra` then
   * affects only the wrapping.
   */
  discreto?: boolean
}

export const Selo = ({ tom = 'neutro', children, title, semPonto, quebra, discreto }: PropsDoSelo) => (
  <span
    data-selo
    title={title}
    className={juntarClasses(
      'inline-flex max-w-full min-w-0 items-center gap-1.5 align-middle text-xs font-medium',
      discreto ? corDoTexto[tom] : juntarClasses('px-2 py-0.5', quebra ? 'rounded-lg' : 'rounded-full', PILULA[tom]),
    )}
  >
    {!semPonto && <span aria-hidden className={juntarClasses('size-1.5 shrink-0 rounded-full', corDoPonto[tom])} />}
    <span className={quebra ? 'min-w-0 break-words' : 'truncate'}>{children}</span>
  </span>
)

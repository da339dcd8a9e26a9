/*
 * Lays out one label and its value as a dt and dd pair, so it belongs inside a dl.
 */
import type { ReactNode } from 'react'

interface Props {
  rotulo: string
  children?: ReactNode
}

export const LinhaRotulada = ({ rotulo, children }: Props) => (
  <div className="border-b border-slate-200 py-2 last:border-b-0 sm:flex sm:gap-3">
    <dt className="text-sm text-slate-600 sm:w-40 sm:shrink-0 sm:pt-0.5">{rotulo}</dt>
    <dd className="min-w-0 break-words">{children}</dd>
  </div>
)

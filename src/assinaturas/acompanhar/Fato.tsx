/*
 * Pairs a label with its value as dt and dd, so it belongs inside a dl.
 */
import type { ReactNode } from 'react'

export const Fato = ({ rotulo, children }: { rotulo: string; children: ReactNode }) => (
  <div className="min-w-0">
    <dt className="text-xs text-slate-600">{rotulo}</dt>
    <dd className="break-words text-slate-900">{children}</dd>
  </div>
)

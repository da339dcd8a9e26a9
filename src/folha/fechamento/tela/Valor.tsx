import type { ReactNode } from 'react'

/** Uma linha de uma `<dl>`: o nome à esquerda, a quantia à direita. */
export const Valor = ({ rotulo, children, negativo }: { rotulo: string; children: ReactNode; negativo?: boolean }) => (
  <div className="flex items-baseline justify-between gap-4 py-1.5 text-sm">
    <dt className="min-w-0 text-slate-700">{rotulo}</dt>
    <dd className={`shrink-0 tabular-nums ${negativo ? 'text-red-700' : 'text-slate-900'}`}>{children}</dd>
  </div>
)

import type { ReactNode } from 'react'

/** Fica à vista enquanto se rola a lista em que se escolhe. */
export const BarraDoLote = ({ texto, children }: { texto: string; children: ReactNode }) => (
  <section
    aria-label="Escolhidas"
    className="sticky bottom-3 z-10 flex flex-wrap items-center justify-between gap-2 rounded-lg border border-slate-200 bg-white px-4 py-2.5 shadow-lg"
  >
    <p role="status" className="text-sm font-medium text-slate-900 tabular-nums">
      {texto}
    </p>
    <div className="flex flex-wrap items-center gap-2">{children}</div>
  </section>
)

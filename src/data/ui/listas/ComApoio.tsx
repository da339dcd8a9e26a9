import type { ReactNode } from 'react'

/** Uma célula: o que importa e, miúdas, as linhas de apoio que houver. */
export const ComApoio = ({ children, apoio }: { children?: ReactNode; apoio: readonly ReactNode[] }) => (
  <>
    {children}
    {apoio.filter(Boolean).map((linha, i) => (
      <div key={i} className="text-xs font-normal whitespace-normal text-slate-600">
        {linha}
      </div>
    ))}
  </>
)

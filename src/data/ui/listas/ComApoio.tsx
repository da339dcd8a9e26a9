import type { ReactNode } from 'react'

/** Uma célula: o que importa e, miúdo, o apoio que houver, seguido: cada um na sua linha, caberiam menos na tela. */
export function ComApoio({ children, apoio }: { children?: ReactNode; apoio: readonly ReactNode[] }) {
  const partes = apoio.filter(Boolean)
  return (
    <>
      {children}
      {partes.length > 0 && (
        <div className="text-xs font-normal whitespace-normal text-slate-600">
          {partes.map((parte, i) => (
            <div key={i} className="inline not-first:before:content-['_·_']">
              {parte}
            </div>
          ))}
        </div>
      )}
    </>
  )
}

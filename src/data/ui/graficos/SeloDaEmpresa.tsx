import { Building2 } from 'lucide-react'
import { createContext, useContext } from 'react'
import { juntarClasses } from '../../texto/basico'

/** A empresa do cartão que está sendo desenhado; quem diz é a célula que o segura. */
export const ContextoDoSelo = createContext<string | null>(null)

export function SeloDaEmpresa({ className }: { className?: string }) {
  const empresa = useContext(ContextoDoSelo)
  if (!empresa) return null
  return (
    <span
      data-selo
      title={empresa}
      className={juntarClasses(
        'inline-flex max-w-[55%] min-w-10 shrink-10 items-center gap-1 rounded-full border border-current/25 px-2 py-0.5 text-[0.75em]',
        className,
      )}
    >
      <Building2 aria-hidden className="size-[1em] shrink-0" />
      <span className="truncate">{empresa}</span>
    </span>
  )
}

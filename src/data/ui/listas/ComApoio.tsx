import { createContext, type ReactNode, use } from 'react'
import { juntarClasses } from '../../texto/basico'

const NADA: readonly ReactNode[] = []

/** O que desceu de outras colunas da tabela para esta célula, e segue na linha miúda dela. */
export const ApoioDeOutrasColunas = createContext(NADA)

interface Props {
  children?: ReactNode
  apoio: readonly ReactNode[]
  /** Numa tabela, o apoio fica numa linha só, e o que não couber dela não se vê: só para o que se lê também noutro lugar. */
  numaLinha?: boolean
}

/** Uma célula: o que importa e, miúdo, o apoio que houver, seguido: cada um na sua linha, caberiam menos na tela. */
export function ComApoio({ children, apoio, numaLinha }: Props) {
  const deOutras = use(ApoioDeOutrasColunas)
  const partes = [...apoio, ...deOutras].filter(Boolean)
  return (
    <ApoioDeOutrasColunas value={NADA}>
      {children}
      {partes.length > 0 && (
        <div
          className={juntarClasses(
            'text-xs font-normal whitespace-normal text-slate-600',
            numaLinha && 'in-[td]:w-0 in-[td]:min-w-full in-[td]:truncate',
            deOutras.length > 0 && "[&>div>div]:inline [&>div>div]:before:content-['_·_']",
          )}
        >
          {partes.map((parte, i) => (
            <div key={i} className="inline not-first:before:content-['_·_']">
              {parte}
            </div>
          ))}
        </div>
      )}
    </ApoioDeOutrasColunas>
  )
}

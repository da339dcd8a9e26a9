/*
 * Renders the first items of a list and a button that reveals more in batches. How many are
 * visible is local state, and the caller draws each item through `children`.
 */
import { type ReactNode, useState } from 'react'

const A_VISTA = 12
const POR_VEZ = 100

interface Props<T> {
  itens: readonly T[]
  /** Já se pediram os outros. */
  comMais?: boolean
  aoPedirMais?: () => void
  children: (item: T) => ReactNode
}

/** Os primeiros, e os outros aos poucos: um achado pode ter milhares de casos. */
export function ListaCurta<T>({ itens, comMais = false, aoPedirMais, children }: Props<T>) {
  // Starts at 112 instead of 12 when the others were already asked for.
  const [aVista, setAVista] = useState(comMais ? A_VISTA + POR_VEZ : A_VISTA)
  // With 250 items it is 238, then 138 after one click. Zero or negative hides the button.
  const guardados = itens.length - aVista
  return (
    <ul className="space-y-1 text-sm text-slate-700">
      {itens.slice(0, aVista).map((item, i) => (
        <li key={i}>{children(item)}</li>
      ))}
      {guardados > 0 && (
        <li>
          <button
            type="button"
            onClick={() => {
              setAVista(aVista + POR_VEZ)
              aoPedirMais?.()
            }}
            className="font-medium text-marca-700 hover:underline"
          >
            e mais {guardados}
          </button>
        </li>
      )}
    </ul>
  )
}

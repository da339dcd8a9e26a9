import { type ReactNode, useState } from 'react'

const A_VISTA = 12
const POR_VEZ = 100

/** Os primeiros, e os outros aos poucos: um achado pode ter milhares de casos. */
export function ListaCurta<T>({ itens, children }: { itens: readonly T[]; children: (item: T) => ReactNode }) {
  const [aVista, setAVista] = useState(A_VISTA)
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
            onClick={() => setAVista(aVista + POR_VEZ)}
            className="font-medium text-marca-700 hover:underline"
          >
            e mais {guardados}
          </button>
        </li>
      )}
    </ul>
  )
}

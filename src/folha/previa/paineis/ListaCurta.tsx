import type { ReactNode } from 'react'

const A_VISTA = 12

/** Os primeiros, e quantos ficaram de fora: um achado pode ter milhares de casos. */
export function ListaCurta<T>({ itens, children }: { itens: readonly T[]; children: (item: T) => ReactNode }) {
  return (
    <ul className="space-y-1 text-sm text-slate-700">
      {itens.slice(0, A_VISTA).map((item, i) => (
        <li key={i}>{children(item)}</li>
      ))}
      {itens.length > A_VISTA && <li className="text-slate-600">e mais {itens.length - A_VISTA}</li>}
    </ul>
  )
}

/*
 * Draws a ring chart on the page beside a legend with percentages and amounts. `fatiasDaPizza`
 * does the geometry and rounding, and both halves walk the same array, so index `i` gives a slice
 * and its legend row the same colour.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { corDaSerie } from '@/data/ui/graficos/paleta'
import { type EntradaDaPizza, fatiasDaPizza, RAIO_DO_MIOLO } from './pizza'

/**
 * Labels serve as React keys, so they must be distinct within `entradas`. The drawing is hidden
 * from screen readers because the legend carries the same data as text.
 */
export function PizzaDoBi({ titulo, entradas }: { titulo: string; entradas: readonly EntradaDaPizza[] }) {
  const fatias = fatiasDaPizza(entradas)
  // Entries without a positive value yield no slices, and then the title disappears too.
  if (!fatias.length) return null
  return (
    <section className="min-w-0">
      <h4 className="mb-2 text-sm font-medium text-slate-700">{titulo}</h4>
      <div className="flex items-center gap-4">
        <svg aria-hidden viewBox="0 0 100 100" className="w-full max-w-[130px] shrink-0 basis-1/3">
          {fatias.length === 1 ? (
            <circle cx={50} cy={50} r={45} fill={corDaSerie(0)} />
          ) : (
            fatias.map(({ rotulo, path }, i) => <path key={rotulo} d={path} fill={corDaSerie(i)} />)
          )}
          <circle cx={50} cy={50} r={RAIO_DO_MIOLO} fill="#fff" />
        </svg>
        <ul className="min-w-0 flex-1 text-sm">
          {fatias.map(({ rotulo, pct, valor }, i) => (
            <li key={rotulo} className="flex flex-wrap items-baseline gap-x-2 py-0.5">
              <span aria-hidden className="size-2.5 shrink-0 rounded-full" style={{ background: corDaSerie(i) }} />
              <span className="min-w-0 flex-1 truncate text-slate-800 max-sm:basis-3/4">{rotulo}</span>
              <span className="text-slate-600 tabular-nums max-sm:pl-4.5">
                {pct}% · {formatarCentavos(valor)}
              </span>
            </li>
          ))}
        </ul>
      </div>
    </section>
  )
}

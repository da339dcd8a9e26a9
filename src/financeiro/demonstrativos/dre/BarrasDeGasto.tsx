/*
 * Draws spending items as a scrollable list of labelled bars, largest length and percentage being
 * two separate sums: the text divides by base, the bar by cheia or by the biggest item. The two
 * agree only when the caller passes the same number to both. Names turn into buttons only when
 * aoEscolher is given, and an empty list shows the vazio text instead.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { BarraDoTeto } from '@/data/ui/graficos/barras'

export interface Gasto {
  id: string
  nome: string
  centavos: number
}

interface Props {
  gastos: readonly Gasto[]
  /** O todo de que cada um é uma parte; sem ele, as partes não se mostram. */
  base?: number
  /** O valor que enche a barra; sem ele, o maior da lista. */
  cheia?: number
  vazio: string
  aoEscolher?: (id: string) => void
}

export function BarrasDeGasto({ gastos, base = 0, cheia, vazio, aoEscolher }: Props) {
  if (!gastos.length) return <p className="text-sm text-slate-600">{vazio}</p>
  // The floor of 1 avoids dividing by zero when the ceiling comes out as 0. With items of 5000 and
  // 2000 and no cheia, teto is 5000 and the bars fill to 100 and 40; an item above cheia stops at
  // 100.
  const teto = Math.max(1, cheia ?? Math.max(...gastos.map(({ centavos }) => centavos)))
  return (
    <ul className="-mr-2 flex max-h-[38rem] flex-col gap-2.5 overflow-y-auto pr-2 text-sm">
      {gastos.map(({ id, nome, centavos }) => (
        <li key={id} className="flex flex-col gap-1">
          <div className="flex items-baseline justify-between gap-3">
            {aoEscolher ? (
              <button
                type="button"
                className="min-w-0 truncate text-marca-700 hover:underline"
                onClick={() => aoEscolher(id)}
              >
                {nome}
              </button>
            ) : (
              <span className="min-w-0 truncate text-slate-700">{nome}</span>
            )}
            <span className="shrink-0 font-medium text-slate-900 tabular-nums">
              {formatarCentavos(centavos)}
              {base > 0 && (
                <span className="ml-2 font-normal text-slate-500">{Math.round((centavos * 100) / base)}%</span>
              )}
            </span>
          </div>
          <div aria-hidden>
            <BarraDoTeto pct={Math.min(100, (centavos * 100) / teto)} />
          </div>
        </li>
      ))}
    </ul>
  )
}

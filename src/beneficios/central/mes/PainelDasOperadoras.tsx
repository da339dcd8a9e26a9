/*
 * Breaks the amounts to load down by operator and lets the user filter by one of them. Closed, the
 * block reads as a single line of names and amounts; opened, each operator is a toggle button with
 * a bar, a head count and any fee. The filter lives in the parent: a click only calls aoFiltrar,
 * and the new filtro comes back as a prop.
 */
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { TaxaDaOperadora } from '../../transporte/taxaDaOperadora'
import type { VtDoSistema } from '../../transporte/vtPorCartao'
import { larguraDaBarra, SEM_OPERADORA } from './operadorasDoMes'

/**
 * Joins the two parts with a dash for the tooltip; when one is empty the other stands alone, with
 * no loose dash.
 */
export const fonteDaTaxa = ({ fonte, fonteUrl }: TaxaDaOperadora): string =>
  [fonte, fonteUrl].filter(Boolean).join(' — ')

interface Props {
  operadoras: readonly VtDoSistema[]
  /**
   * An operator id or SEM_OPERADORA; the empty string means no filter. A filled value also opens
   * the block, so the pressed button is in view.
   */
  filtro: string
  aoFiltrar: (operadora: string) => void
}

export function PainelDasOperadoras({ operadoras, filtro, aoFiltrar }: Props) {
  // The largest amount sets the scale of the bars. The leading 0 matters for an empty list, where
  // Math.max alone would give -Infinity.
  const maior = Math.max(0, ...operadoras.map(({ carregarCentavos }) => carregarCentavos))
  if (!operadoras.length) return null
  return (
    <details open={!!filtro || undefined} className="grow text-sm">
      <summary className="cursor-pointer text-slate-700 tabular-nums">
        <b className="font-medium text-slate-900">Por operadora:</b>{' '}
        {operadoras.map(({ nome, carregarCentavos }) => `${nome} ${formatarCentavos(carregarCentavos)}`).join(' · ')}
      </summary>
      <section aria-label="Operadoras" className="mt-2 grid gap-3 sm:grid-cols-2 xl:grid-cols-4">
        {operadoras.map(({ sistema, nome, carregarCentavos, pessoas, taxa, taxaCentavos, ...compra }) => {
          // The group without an operator has no sistema, so SEM_OPERADORA stands in as its key
          // and filter value. Clicking the button already pressed sends '' instead of the id,
          // which clears the filter.
          const id = sistema ?? SEM_OPERADORA
          return (
            <button
              key={id}
              type="button"
              aria-pressed={filtro === id}
              onClick={() => aoFiltrar(filtro === id ? '' : id)}
              className="flex flex-col gap-1 rounded-lg border border-slate-200 bg-white px-3 py-2 text-left text-xs text-slate-600 tabular-nums hover:bg-slate-50 aria-pressed:border-marca-500 aria-pressed:bg-marca-50"
            >
              <span className="flex w-full justify-between gap-2 text-sm font-semibold text-slate-900">
                <span className={sistema ? '' : 'text-amber-800'}>{nome}</span>
                <span className="whitespace-nowrap">{formatarCentavos(carregarCentavos)}</span>
              </span>
              <span
                className={juntarClasses('h-1.5 rounded-full', sistema ? 'bg-marca-600' : 'bg-amber-500')}
                style={{ width: `${larguraDaBarra(carregarCentavos, maior)}%` }}
              />
              <span>{pessoas} pessoa(s)</span>
              {taxa && taxaCentavos > 0 && (
                <span title={fonteDaTaxa(taxa)}>
                  + taxa {taxa.pct.toLocaleString('pt-BR')}% {formatarCentavos(taxaCentavos)}
                </span>
              )}
              {compra.taxaPorPadrao && (
                <span className="text-amber-800">taxa aplicada por padrão — confirme como a empresa compra</span>
              )}
              {compra.empresasNoPortal > 0 && (
                <span>{compra.empresasNoPortal} empresa(s) no portal gratuito, sem taxa</span>
              )}
              {!sistema && <span>fora do pedido — veja o motivo em cada pessoa</span>}
            </button>
          )
        })}
      </section>
    </details>
  )
}

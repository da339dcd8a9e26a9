/*
 * Draws slices of the acervo as a ranking of clickable bars, the largest first. One measure,
 * `medir`, decides the order, the length of the bars and the number shown, so the three agree.
 * Long lists start cut short, and a button at the end switches between the short and the full
 * view.
 */
import { useState } from 'react'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { FatiaDoAcervo } from './indicadoresDoAcervo'

interface Props {
  itens: readonly FatiaDoAcervo[]
  aoAbrir: (fatia: FatiaDoAcervo) => void
  medir?: 'quantos' | 'valorCentavos'
}

const MAXIMO_A_VISTA = 8
/**
 * In percent: a slice of zero, or a very small one, still shows a sliver of bar.
 */
const MENOR_BARRA = 2

/** Barras que se apertam: cada uma abre a lista nos bens que conta. */
export function ListaDeFatias({ itens, aoAbrir, medir = 'quantos' }: Props) {
  const [aberta, setAberta] = useState(false)
  // `toSorted` returns a new array, so the caller's list keeps its order. Equal values are settled
  // by name.
  const emOrdem = itens.toSorted((a, b) => b[medir] - a[medir] || compararTexto(a.nome, b.nome))
  // The floor of 1 covers an empty list, where the maximum would be -Infinity, and one of zeros,
  // which would divide by zero. With values 8, 4 and 0 the bars take 100%, 50% and the minimum of
  // 2%.
  const maior = Math.max(1, ...emOrdem.map(fatia => fatia[medir]))
  // Eleven slices give 3 hidden ones; with eight or fewer the result is zero or negative and the
  // button is not drawn.
  const guardadas = emOrdem.length - MAXIMO_A_VISTA
  return (
    <ul className="flex flex-col">
      {(aberta ? emOrdem : emOrdem.slice(0, MAXIMO_A_VISTA)).map(fatia => (
        <li key={fatia.id}>
          <button
            type="button"
            onClick={() => aoAbrir(fatia)}
            className="alvo block w-full rounded-md px-2 py-1.5 text-left text-sm hover:bg-slate-50"
          >
            <span className="flex items-baseline justify-between gap-3">
              <span className="min-w-0 truncate text-slate-800">{fatia.nome}</span>
              <span className="font-medium text-slate-900 tabular-nums">
                {medir === 'quantos' ? fatia.quantos : formatarCentavos(fatia.valorCentavos)}
              </span>
            </span>
            <span className="mt-1 block h-1.5 overflow-hidden rounded-full bg-slate-100">
              <span
                data-barra
                className="block h-full rounded-full bg-marca-500"
                style={{ width: `${Math.max(MENOR_BARRA, (fatia[medir] / maior) * 100)}%` }}
              />
            </span>
          </button>
        </li>
      ))}
      {guardadas > 0 && (
        <li>
          <button
            type="button"
            aria-expanded={aberta}
            onClick={() => setAberta(!aberta)}
            className="alvo rounded-md px-2 text-sm font-medium text-marca-700 hover:bg-marca-50"
          >
            {aberta ? 'Mostrar menos' : `Mostrar os outros ${guardadas}`}
          </button>
        </li>
      )}
    </ul>
  )
}

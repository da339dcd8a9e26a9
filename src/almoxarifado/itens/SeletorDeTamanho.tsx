/*
 * Shows the sizes of an item as a row of radio buttons, with the balance of each and a dot on the
 * suggested one. The choice lives in the parent: a click calls aoMudar, and the mark moves when
 * the new valor comes back.
 */
import { useId } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { formatarQuantidade } from '../saldos/quantidades'

interface Props {
  tamanhos: readonly string[]
  valor: string | null
  aoMudar: (tamanho: string) => void
  disponivel?: (tamanho: string) => number
  /** O da pessoa que recebe. */
  sugerido?: string | null
}

export function SeletorDeTamanho({ tamanhos, valor, aoMudar, disponivel, sugerido }: Props) {
  // The shared name makes the inputs one native group, and useId keeps two selectors on the same
  // page apart.
  const nome = useId()
  return (
    <div role="radiogroup" aria-label="Tamanho" className="flex flex-wrap gap-1.5">
      {tamanhos.map(tamanho => {
        // Without disponivel this stays undefined, so no number is shown and no size is dimmed.
        const quantos = disponivel?.(tamanho)
        // Dims a size at zero or below, but the input stays enabled and can be chosen. The
        // selected size keeps full strength even at zero.
        const semNenhum = quantos !== undefined && quantos <= 0 && tamanho !== valor
        return (
          <label
            key={tamanho}
            className={juntarClasses(
              'alvo relative inline-flex min-w-11 cursor-pointer flex-col items-center justify-center rounded-md border border-slate-300 bg-white px-2 py-1 text-sm font-medium text-slate-700 transition-colors hover:bg-slate-50 has-checked:border-marca-600 has-checked:bg-marca-50 has-checked:text-marca-900 has-focus-visible:outline-2 has-focus-visible:outline-marca-600',
              semNenhum && 'opacity-50',
            )}
          >
            <input
              type="radio"
              name={nome}
              checked={tamanho === valor}
              onChange={() => aoMudar(tamanho)}
              aria-label={tamanho}
              className="sr-only"
            />
            {tamanho}
            {quantos !== undefined && (
              <span className="text-xs leading-4 font-normal text-slate-600 tabular-nums">
                {formatarQuantidade(quantos)}
              </span>
            )}
            {tamanho === sugerido && (
              <span title="Tamanho da pessoa" className="absolute top-1 right-1 size-1.5 rounded-full bg-emerald-500" />
            )}
          </label>
        )
      })}
    </div>
  )
}

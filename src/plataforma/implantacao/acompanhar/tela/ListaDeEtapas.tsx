/*
 * Shows the steps in the order received, each with its mark, title and detail. The state of a step
 * arrives ready in etapas and only selects its look here, while a click hands the step's id to the
 * parent, which knows where to go.
 */
import { Check } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import type { Etapa } from '../etapas'

/**
 * Typed by the states of a step, so a new state needs a colour before this compiles.
 */
const MARCA: Readonly<Record<Etapa['estado'], string>> = {
  feita: 'bg-emerald-600 text-white',
  atual: 'bg-marca-600 text-white',
  depois: 'bg-slate-200 text-slate-600',
}

interface Props {
  etapas: readonly Etapa[]
  /** Leva à parte da ficha em que ela se faz. */
  aoIr: (etapa: Etapa['id']) => void
}

/**
 * The circle is hidden from screen readers, so the state is also told by aria-current and by the
 * '(feita)' text. Titles stay clickable in every state.
 */
export const ListaDeEtapas = ({ etapas, aoIr }: Props) => (
  <section aria-label="Etapas da implantação">
    <ol className="grid gap-3 sm:grid-cols-3 xl:grid-cols-5">
      {etapas.map(({ id, titulo, detalhe, estado }, i) => (
        <li
          key={id}
          aria-current={estado === 'atual' ? 'step' : undefined}
          className={juntarClasses('flex min-w-0 gap-2.5', estado === 'depois' && 'text-slate-500')}
        >
          <span
            aria-hidden
            className={juntarClasses(
              'flex size-6 shrink-0 items-center justify-center rounded-full text-xs font-semibold',
              MARCA[estado],
            )}
          >
            {estado === 'feita' ? <Check size={14} /> : i + 1}
          </span>
          <span className="min-w-0">
            <button type="button" onClick={() => aoIr(id)} className="text-left text-sm font-medium hover:underline">
              {titulo}
              {estado === 'feita' && <span className="sr-only"> (feita)</span>}
            </button>
            <span className="block text-xs text-slate-600">{detalhe}</span>
          </span>
        </li>
      ))}
    </ol>
  </section>
)

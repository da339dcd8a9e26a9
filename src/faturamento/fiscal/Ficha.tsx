/*
 * Draws one list value as a small chip, with optional error text below it and an optional remove
 * button; it keeps no state, so the caller owns both the list and the check.
 */
import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'

interface Props {
  tirar: string
  /**
   * Without it no button is drawn, and the chip gets right padding in place of the space the
   * button would take.
   */
  aoTirar?: () => void
  /**
   * Null, undefined and an empty string all mean no error; other text turns the chip red and is
   * announced as an alert.
   */
  erro?: string | null
  children: ReactNode
}

/** Um valor de uma lista curta, com o botão que o tira dela. */
export const Ficha = ({ tirar, aoTirar, erro, children }: Props) => (
  <div className="max-w-full">
    <div
      className={juntarClasses(
        'inline-flex min-h-9 max-w-full items-center gap-2 rounded-md border py-1 pl-2.5 text-sm text-slate-800 tabular-nums',
        erro ? 'border-red-400 bg-red-50' : 'border-slate-200 bg-slate-50',
        !aoTirar && 'pr-2.5',
      )}
    >
      {children}
      {aoTirar && (
        <button
          type="button"
          aria-label={tirar}
          title={tirar}
          onClick={aoTirar}
          className="alvo-quadrado -my-1 grid place-items-center rounded-md text-slate-500 enabled:hover:text-red-700"
        >
          <X aria-hidden size={14} />
        </button>
      )}
    </div>
    {erro && (
      <p role="alert" className="mt-1 text-xs text-red-700">
        {erro}
      </p>
    )}
  </div>
)

/*
 * Draws one selectable way out as a button, with its icon, title and explanation; the parent holds
 * the choice.
 */
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'

interface PropsDaOpcao {
  ativo: boolean
  onClick: () => void
  icone: ReactNode
  titulo: string
  texto: string
  /** Por que não se pode escolher. */
  desligado?: string
}

/**
 * The reason in desligado disables the button, becomes its tooltip and replaces the explanation.
 * Leave it undefined for an open option: an empty string would keep the button enabled but blank
 * out the text.
 */
export const OpcaoDeSaida = ({ ativo, onClick, icone, titulo, texto, desligado }: PropsDaOpcao) => (
  <button
    type="button"
    aria-pressed={ativo}
    disabled={!!desligado}
    title={desligado}
    onClick={onClick}
    className={juntarClasses(
      'w-full rounded-lg border px-3 py-2.5 text-left transition-colors disabled:cursor-not-allowed disabled:opacity-60',
      ativo ? 'border-marca-600 bg-marca-50 ring-1 ring-marca-600' : 'border-slate-200 enabled:hover:bg-slate-50',
    )}
  >
    <span className="flex items-center gap-2 font-medium text-slate-900 [&_svg]:size-4 [&_svg]:shrink-0 [&_svg]:text-slate-500">
      {icone}
      {titulo}
    </span>
    <span className="mt-0.5 block text-sm text-slate-600">{desligado ?? texto}</span>
  </button>
)

/*
 * Draws one step of a visit as a full-width button whose colour and icon follow the state passed
 * in. It keeps no state: the caller decides what is done, highlighted or busy, and gets the click
 * back.
 */
import { CircleCheck, LoaderCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'

interface Props {
  icone: ReactNode
  children: ReactNode
  apoio?: ReactNode
  feito: boolean
  /** O próximo a fazer. */
  destaque?: boolean
  /**
   * Disables the button even when disabled is not set, so a second tap can't fire while saving,
   * and its spinner takes the place of the done mark.
   */
  ocupado?: boolean
  disabled?: boolean
  onClick: () => void
}

/**
 * Done wins over highlighted: a step with both feito and destaque gets the green of feito.
 */
const CORES = {
  feito: 'border-emerald-300 bg-emerald-50 text-slate-900',
  destaque: 'border-marca-600 bg-marca-50 text-slate-900',
  comum: 'border-slate-300 bg-white text-slate-900',
}

/** Um passo da visita: grande, para o dedo de quem está em pé. */
export const BotaoDoPasso = ({ icone, children, apoio, feito, destaque, ocupado, disabled, onClick }: Props) => (
  <button
    type="button"
    disabled={disabled || ocupado}
    onClick={onClick}
    className={juntarClasses(
      'flex min-h-14 w-full items-center gap-3 rounded-lg border px-4 py-2.5 text-left transition-colors disabled:opacity-60',
      CORES[feito ? 'feito' : destaque ? 'destaque' : 'comum'],
    )}
  >
    <span className="shrink-0">
      {ocupado ? (
        <LoaderCircle aria-label="Gravando" size={22} className="animate-spin" />
      ) : feito ? (
        <CircleCheck aria-label="Feito" size={22} className="text-emerald-700" />
      ) : (
        icone
      )}
    </span>
    <span className="min-w-0 flex-1">
      <span className="block font-medium">{children}</span>
      {apoio && <span className="block text-sm text-slate-600">{apoio}</span>}
    </span>
  </button>
)

/*
 * Draws a warning whose details open and close under its heading. The heading becomes a button
 * only when there are details; otherwise the same content sits in a plain block. Open state lives
 * here and starts from a prop, while the parent is merely told of each toggle. Actions stay beside
 * the button, not inside it, because one button cannot contain another.
 */
import { ChevronDown } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import { juntarClasses } from '../../texto/basico'
import { IconeDeGravidade } from './gravidade'

interface PropsDoAlerta {
  /**
   * 'grave' and 'impede' share the red border and the icon; only 'grave' makes the title heavier.
   */
  tom?: 'atencao' | 'grave' | 'impede'
  titulo: ReactNode
  resumo?: ReactNode
  children?: ReactNode
  /**
   * Read on the first render only; changing it later neither opens nor closes the alert.
   */
  abertoDeInicio?: boolean
  aoAlternar?: (aberto: boolean) => void
  acoes?: ReactNode
}

export function AlertaRecolhivel({
  tom = 'atencao',
  titulo,
  resumo,
  children,
  abertoDeInicio = false,
  aoAlternar,
  acoes,
}: PropsDoAlerta) {
  const [aberto, setAberto] = useState(abertoDeInicio)
  const idDosDetalhes = useId()
  // Only undefined, null and false mean "no details", which lets callers write `condition &&
  // <Details />`. An empty string or 0 still makes the alert collapsible.
  const temDetalhes = children !== undefined && children !== null && children !== false

  const cabeca = (
    <>
      <IconeDeGravidade gravidade={tom === 'atencao' ? 'atencao' : 'impede'} className="mt-[2.5px]" />
      <span className="min-w-0 flex-1">
        <span className={juntarClasses('block text-slate-900', tom === 'grave' ? 'font-semibold' : 'font-medium')}>
          {titulo}
        </span>
        {resumo && <span className="block text-slate-600">{resumo}</span>}
      </span>
    </>
  )

  // While closed, the details container stays in the page, hidden, so `aria-controls` still points
  // at a real element. Its children are unmounted, so any state inside them is lost on closing.
  return (
    <div
      data-aviso
      data-aviso-recolhivel
      className={juntarClasses(
        'rounded-lg border border-l-[3px] bg-white text-sm leading-5 shadow-xs',
        tom === 'atencao' ? 'border-slate-200 border-l-amber-500' : 'border-slate-200 border-l-red-500',
      )}
    >
      <div className="flex flex-wrap items-center gap-x-3">
        {temDetalhes ? (
          <button
            type="button"
            aria-expanded={aberto}
            aria-controls={idDosDetalhes}
            onClick={() => {
              setAberto(!aberto)
              // `aberto` still holds the value from this render, so both calls receive the same
              // new state: closed gives true.
              aoAlternar?.(!aberto)
            }}
            className="flex min-w-0 flex-1 basis-64 items-start gap-2 rounded-lg px-3 py-2.5 text-left hover:bg-slate-50 max-sm:min-h-11"
          >
            {cabeca}
            <ChevronDown
              aria-hidden
              size={16}
              className={juntarClasses('mt-0.5 shrink-0 text-slate-500 transition-transform', !aberto && '-rotate-90')}
            />
          </button>
        ) : (
          <div className="flex min-w-0 flex-1 basis-64 items-start gap-2 px-3 py-2.5">{cabeca}</div>
        )}
        {acoes && <div className="flex flex-wrap items-center gap-2 py-1.5 pr-3 max-sm:pl-8">{acoes}</div>}
      </div>
      {temDetalhes && (
        <div id={idDosDetalhes} hidden={!aberto} className="border-t border-slate-200 px-3 py-3">
          {aberto && children}
        </div>
      )}
    </div>
  )
}

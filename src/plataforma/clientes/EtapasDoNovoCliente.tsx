/*
 * Draws the progress of a form made of steps, in two shapes: one line of text on narrow screens
 * and an ordered list of buttons on wider ones. Both come from ETAPAS and the position of the
 * current step in it. It holds no state: a click hands the step's id to irPara, and the display
 * moves only when the caller passes a new etapa back.
 */
import { Check } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { ETAPAS, type EtapaDoNovoCliente } from './formularioDoNovoCliente'

interface Props {
  etapa: EtapaDoNovoCliente
  irPara: (etapa: EtapaDoNovoCliente) => void
}

/** Volta-se a uma etapa feita; para a frente, só pelo botão que confere a de agora. */
export function EtapasDoNovoCliente({ etapa, irPara }: Props) {
  // Compared with each i below: lower is done, equal is current, higher is disabled. At index 1
  // the text reads "Etapa 2", button 0 gets the check mark and button 2 cannot be clicked. The id
  // must exist in ETAPAS, or the index would be -1 and reading titulo would throw.
  const atual = ETAPAS.findIndex(({ id }) => id === etapa)
  return (
    <>
      <p className="text-sm font-medium text-slate-700 sm:hidden">
        Etapa {atual + 1} de {ETAPAS.length} · {ETAPAS[atual]!.titulo}
      </p>
      <ol className="flex gap-2 max-sm:hidden">
        {ETAPAS.map(({ id, titulo, detalhe }, i) => (
          <li key={id} className="flex-1">
            <button
              type="button"
              disabled={i > atual}
              aria-current={i === atual ? 'step' : undefined}
              onClick={() => irPara(id)}
              className={juntarClasses(
                'flex w-full items-start gap-2.5 border-t-2 px-1 py-2 text-left disabled:text-slate-500',
                i <= atual ? 'border-marca-600' : 'border-slate-200',
              )}
            >
              <span
                aria-hidden
                className={juntarClasses(
                  'flex size-6 shrink-0 items-center justify-center rounded-full text-xs font-medium',
                  i <= atual ? 'bg-marca-600 text-white' : 'bg-slate-200 text-slate-700',
                )}
              >
                {i < atual ? <Check size={14} /> : i + 1}
              </span>
              <span>
                <span className="block text-sm font-medium">
                  {titulo}
                  {i < atual && <span className="sr-only"> (feita)</span>}
                </span>
                <span className="block text-xs text-slate-600">{detalhe}</span>
              </span>
            </button>
          </li>
        ))}
      </ol>
    </>
  )
}

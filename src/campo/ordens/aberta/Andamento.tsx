/*
 * Shows how far a service order has come: a line of steps on wide screens, and a badge with 'etapa
 * x de y' on narrow ones. `andamentoDaOrdem` supplies the steps and the current position; this
 * code picks colours and labels. A cancelled order shows its date and reason instead.
 */
import { Check } from 'lucide-react'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { SeloDaOrdem } from '../EtiquetaDoPrazo'
import { type OrdemServico, SITUACOES } from '../ordemDeServico'
import { andamentoDaOrdem, type PassoDaOrdem } from './etapas'

const BOLA: Record<PassoDaOrdem['estado'], string> = {
  feito: 'border-emerald-600 bg-emerald-600 text-white',
  atual: 'border-marca-600 bg-marca-50 text-marca-800',
  porVir: 'border-slate-300 bg-white text-slate-500',
}

export function Andamento({ ordem }: { ordem: OrdemServico }) {
  const { situacao, cancelamento } = ordem
  // Leaves before the steps are worked out, since a cancelled order has no current step to show
  // here.
  if (situacao === 'cancelada')
    return (
      <p className="text-sm text-slate-700">
        Cancelada em {diaBr(cancelamento?.em)}: {cancelamento?.motivo}
      </p>
    )
  // `atual` counts from zero, so 2 is shown as 'etapa 3'.
  const { passos, atual } = andamentoDaOrdem(ordem)
  return (
    <>
      <p className="text-sm text-slate-600 sm:hidden">
        <SeloDaOrdem situacao={situacao} /> · etapa {atual + 1} de {passos.length}
      </p>
      <ol aria-label="Andamento da ordem" className="hidden gap-2 sm:flex">
        {passos.map(({ passo, estado, em }, i) => {
          // Refusal paints only the current step red, ahead of the `BOLA` colours. That step is
          // also labelled with the order's real situation, while the others use the step's own
          // name.
          const recusada = estado === 'atual' && situacao === 'recusada'
          return (
            <li key={passo} aria-current={estado === 'atual' ? 'step' : undefined} className="min-w-0 flex-1">
              <div className="flex items-center gap-2">
                <span
                  aria-hidden
                  className={juntarClasses(
                    'grid size-6 shrink-0 place-items-center rounded-full border text-xs font-semibold',
                    recusada ? 'border-red-600 bg-red-50 text-red-800' : BOLA[estado],
                  )}
                >
                  {estado === 'feito' ? <Check size={14} /> : i + 1}
                </span>
                {i < passos.length - 1 && <span aria-hidden className="h-px flex-1 bg-slate-300" />}
              </div>
              <p className={juntarClasses('mt-1 text-sm', recusada ? 'font-medium text-red-700' : 'text-slate-900')}>
                {SITUACOES[estado === 'atual' ? situacao : passo]}
              </p>
              {em && <p className="text-xs text-slate-600 tabular-nums">{dataHoraBr(em)}</p>}
            </li>
          )
        })}
      </ol>
    </>
  )
}

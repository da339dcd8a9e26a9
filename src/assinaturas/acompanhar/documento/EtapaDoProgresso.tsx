/*
 * Draws one step of a person's progress as a list item: a check when it is done, an empty circle
 * when it is pending. The date needs both a done step and a known time.
 */
import { Circle, CircleCheck } from 'lucide-react'
import { dataHoraBr } from '@/data/calendario/textos'
import type { Etapa } from './progresso'

export const EtapaDoProgresso = ({ feito, rotulo, quando }: Etapa) => (
  <li className="flex items-start gap-1.5 text-xs">
    {feito ? (
      <CircleCheck aria-label="feito" size={15} className="shrink-0 text-emerald-600" />
    ) : (
      <Circle aria-label="por fazer" size={15} className="shrink-0 text-slate-300" />
    )}
    <span className={feito ? 'text-slate-900' : 'text-slate-500'}>
      {rotulo}
      {feito && quando && <span className="block text-slate-600 tabular-nums">{dataHoraBr(quando)}</span>}
    </span>
  </li>
)

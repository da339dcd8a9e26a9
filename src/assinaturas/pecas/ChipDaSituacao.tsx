/*
 * Draws the status of an envelope as a small coloured pill, with the colours from the table here
 * and the wording from the shared labels.
 */
import { juntarClasses } from '@/data/texto/basico'
import { ROTULOS_DA_SITUACAO } from '../envelope/situacao'
import type { SituacaoDoEnvelope } from '../tipos'

/**
 * Typed over the whole union, so a new status does not compile until it has colours here.
 */
const CORES: Readonly<Record<SituacaoDoEnvelope, string>> = {
  em_curso: 'border-sky-200 bg-sky-50 text-sky-800',
  selando: 'border-violet-200 bg-violet-50 text-violet-800',
  concluido: 'border-emerald-200 bg-emerald-50 text-emerald-800',
  recusado: 'border-red-200 bg-red-50 text-red-800',
  cancelado: 'border-slate-200 bg-slate-50 text-slate-700',
  expirado: 'border-amber-200 bg-amber-50 text-amber-900',
}

interface Props {
  situacao: SituacaoDoEnvelope
  className?: string
}

/**
 * A status that the table lacks at run time falls back to a plain white pill.
 */
export const ChipDaSituacao = ({ situacao, className }: Props) => (
  <span
    className={juntarClasses(
      'inline-block rounded-full border px-2 py-0.5 text-xs font-medium whitespace-nowrap',
      CORES[situacao] ?? 'border-slate-200 bg-white',
      className,
    )}
  >
    {ROTULOS_DA_SITUACAO[situacao]}
  </span>
)

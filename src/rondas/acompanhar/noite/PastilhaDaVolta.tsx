/*
 * Draws one volta as a small card with its hour, status, points and the state of its
 * justification. It becomes a button when there is a handler and the situation demands a
 * justification; otherwise it is a plain block with the same content and tooltip. Words and
 * colours come from `ESTILO_DO_STATUS`, also used by the strip, while the icon is chosen here by
 * `Marca`.
 */
import { Check, Clock, X } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import type { SituacaoDaJustificativa, StatusDaVolta, VoltaDoDia } from '../../programar/rondaProgramacao'
import { ESTILO_DO_STATUS, pontosDaVolta, textoDaVolta } from './textoDaVolta'

/**
 * Hidden from screen readers because the status is written beside it. 'futura' has no entry in
 * `formas` and falls to the grey ring, as would a status added later, since `Partial` does not
 * demand one.
 */
function Marca({ status }: { status: StatusDaVolta }) {
  if (status === 'concluida') return <Check aria-hidden size={14} className="shrink-0 text-emerald-600" />
  if (status === 'perdida') return <X aria-hidden size={14} className="shrink-0 text-red-600" />
  const formas: Partial<Record<StatusDaVolta, string>> = {
    incompleta: 'bg-amber-500',
    em_andamento: 'animate-pulse border-2 border-indigo-500 motion-reduce:animate-none',
    aguardando: 'border-2 border-indigo-500',
  }
  return (
    <span
      aria-hidden
      className={juntarClasses('size-2.5 shrink-0 rounded-full', formas[status] ?? 'border-2 border-slate-300')}
    />
  )
}

interface Props {
  volta: VoltaDoDia
  situacao: SituacaoDaJustificativa
  /** Abre a justificativa desta volta. */
  aoJustificar?: () => void
}

export function PastilhaDaVolta({ volta, situacao, aoJustificar }: Props) {
  const { hora, status, atrasada } = volta
  const { rotulo, texto } = ESTILO_DO_STATUS[status]
  // Comes back empty when the volta has no points to count, and the line is then left out.
  const pontos = pontosDaVolta(volta)
  // The red border follows the lack of justification, not the status: a missed volta that has been
  // explained gets the ordinary border.
  const estilo = juntarClasses(
    'flex max-w-56 min-w-28 flex-col items-start rounded-md border bg-white px-2.5 py-1.5 text-left text-xs',
    situacao.semJustificativa ? 'border-red-400' : 'border-slate-200',
  )
  const conteudo = (
    <>
      <span
        className={juntarClasses('text-sm font-semibold tabular-nums', status === 'futura' ? texto : 'text-slate-900')}
      >
        {hora}
      </span>
      <span className={juntarClasses('flex items-center gap-1.5', texto)}>
        <Marca status={status} />
        {rotulo}
      </span>
      {pontos && <span className="text-slate-600 tabular-nums">{pontos}</span>}
      {atrasada && (
        <span className="flex items-center gap-1 text-amber-800">
          <Clock aria-hidden size={12} />
          iniciada atrasada
        </span>
      )}
      {situacao.justificada && <span className="line-clamp-2 text-slate-600">{situacao.motivo}</span>}
      {situacao.aApurar && (
        <span className="flex items-center gap-1.5 text-amber-800">
          <span aria-hidden className="size-1.5 rounded-full bg-amber-500" />a apurar
        </span>
      )}
      {situacao.semJustificativa && (
        <span className="font-medium text-red-700">{aoJustificar ? 'justificar' : 'sem justificativa'}</span>
      )}
    </>
  )
  const dica = textoDaVolta(volta, situacao)
  // Tests `exige` rather than `semJustificativa`, so being pressable does not hang on the red
  // label being shown.
  if (!aoJustificar || !situacao.exige)
    return (
      <div title={dica} className={estilo}>
        {conteudo}
      </div>
    )
  return (
    <button type="button" title={dica} onClick={aoJustificar} className={juntarClasses(estilo, 'hover:bg-slate-50')}>
      {conteudo}
    </button>
  )
}

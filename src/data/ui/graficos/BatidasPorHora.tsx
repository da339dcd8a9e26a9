/*
 * Draws one day's counts as 24 thin bars with a few hour labels underneath. The input is first
 * padded to one number per hour, and that array then feeds the scale, the total in the accessible
 * label and the bars.
 */
import { juntarClasses } from '../../texto/basico'

interface PropsDasBatidas {
  /** Uma contagem para cada hora do dia. */
  porHora: readonly (number | undefined)[]
  agoraHora?: number
  altura?: number
}

/**
 * Hours 0 and 23 are pinned to the edges, while the others sit at the middle of their column: 6
 * goes to 6.5 / 24, about 27%.
 */
const HORAS_COM_ROTULO = [0, 6, 12, 18, 23]

const textoDaHora = (hora: number, batidas: number) =>
  `${String(hora).padStart(2, '0')}h — ${batidas} ${batidas === 1 ? 'marcação' : 'marcações'}`

export function BatidasPorHora({ porHora, agoraHora, altura = 44 }: PropsDasBatidas) {
  const contagens = Array.from({ length: 24 }, (_, hora) => porHora[hora] ?? 0)
  // Heights are relative to this day's peak: with a peak of 20, a count of 10 gets 50% and a count
  // of 1 is raised from 5% to 12%.
  const maior = Math.max(1, ...contagens)
  const total = contagens.reduce((soma, n) => soma + n, 0)
  return (
    <div role="img" aria-label={`Marcações por hora: ${total} no dia`} className="min-w-0">
      <div className="flex items-end gap-px" style={{ height: altura }}>
        {contagens.map((batidas, hora) => (
          <span
            key={hora}
            title={textoDaHora(hora, batidas)}
            className={juntarClasses(
              'min-w-0 flex-1 rounded-t-xs',
              batidas === 0 && 'bg-slate-200',
              batidas > 0 && (hora === agoraHora ? 'bg-indigo-600' : 'bg-marca-300'),
            )}
            style={{ height: batidas === 0 ? 2 : `${Math.max(12, (batidas / maior) * 100)}%` }}
          />
        ))}
      </div>
      <div className="relative mt-0.5 h-4 text-[11px] leading-4 text-slate-500 tabular-nums">
        {HORAS_COM_ROTULO.map(hora => (
          <span
            key={hora}
            className="absolute -translate-x-1/2 first:translate-x-0 last:-translate-x-full"
            style={{ left: hora === 0 ? 0 : hora === 23 ? '100%' : `${((hora + 0.5) / 24) * 100}%` }}
          >
            {hora}h
          </span>
        ))}
      </div>
    </div>
  )
}

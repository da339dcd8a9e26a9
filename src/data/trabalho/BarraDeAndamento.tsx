/*
 * Draws a running job's progress as a label, a count and a bar, with a stop button when the caller
 * supplies aoParar.
 */
import { Botao } from '../ui/pagina/Botao'
import type { Andamento } from './emFatias'

interface Props {
  rotulo: string
  andamento: Andamento | null
  /** Sem ele, o trabalho vai até o fim. */
  aoParar?: () => void
}

/**
 * A null andamento renders nothing. A total of 0, which useTrabalhoLongo reports before the job's
 * first notice, hides the count and makes max 1, so the bar stays empty; feitos 30 of total 60
 * fills half.
 */
export const BarraDeAndamento = ({ rotulo, andamento, aoParar }: Props) =>
  andamento && (
    <div data-em-curso className="flex items-center gap-4">
      <div className="min-w-0 flex-1">
        <p className="mb-1 flex justify-between gap-3 text-sm text-slate-700">
          <span className="min-w-0">{rotulo}</span>
          {andamento.total > 0 && (
            <span className="shrink-0 tabular-nums">
              {andamento.feitos.toLocaleString('pt-BR')} de {andamento.total.toLocaleString('pt-BR')}
            </span>
          )}
        </p>
        <progress
          aria-label={rotulo}
          value={andamento.feitos}
          max={andamento.total || 1}
          className="block h-2 w-full appearance-none overflow-hidden rounded-full bg-slate-200 [&::-moz-progress-bar]:bg-marca-600 [&::-webkit-progress-bar]:bg-slate-200 [&::-webkit-progress-value]:bg-marca-600"
        />
      </div>
      {aoParar && (
        <Botao variante="secundario" onClick={aoParar}>
          Parar
        </Botao>
      )}
    </div>
  )

/*
 * Draws the reconciliation progress bar with its percentage, counts and status badge. One tone
 * taken from progresso.cor colours both the bar and the badge, and one joined summary serves the
 * tooltip and the screen reader text, so the two can't drift apart.
 */
import { comPontos, juntarClasses } from '@/data/texto/basico'
import { corDoPonto, Selo, type Tom } from '@/data/ui/avisos/Selo'
import type { ProgressoDaConciliacao } from './progresso'

/**
 * Typed as a Record over the colours, so a new cor without a tone fails to compile.
 */
const TONS: Record<ProgressoDaConciliacao['cor'], Tom> = {
  neutro: 'neutro',
  inicio: 'atencao',
  andamento: 'aCaminho',
  quase: 'info',
  concluido: 'ok',
}

interface Props {
  progresso: ProgressoDaConciliacao
  /** O nome da conta, para quem não vê de qual cartão a barra é. */
  conta?: string
}

export function BarraDeProgresso({ progresso, conta }: Props) {
  const { porcentagem, texto, textoIgnorados, textoPendentes, situacao } = progresso
  // With no rows the bar has zero width and the percentage is hidden. With rows the width is at
  // least 2%, so 0% and 1% still show a sliver, while aria-valuenow keeps the real figure.
  const temLinhas = progresso.total > 0
  const tom = TONS[progresso.cor]
  const resumo = comPontos(texto, textoIgnorados, textoPendentes, temLinhas && `${porcentagem}% resolvido`, situacao)
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <div className="flex items-center gap-2" title={resumo}>
        <div
          role="progressbar"
          aria-label={conta ? `${conta}: ${resumo}` : resumo}
          aria-valuemin={0}
          aria-valuemax={100}
          aria-valuenow={porcentagem}
          aria-valuetext={resumo}
          className="h-2 flex-1 overflow-hidden rounded-full bg-slate-200"
        >
          <div
            className={juntarClasses('h-full rounded-full transition-[width]', corDoPonto[tom])}
            style={{ width: `${temLinhas ? Math.max(2, porcentagem) : 0}%` }}
          />
        </div>
        {temLinhas && <span className="text-xs font-medium text-slate-700 tabular-nums">{porcentagem}%</span>}
      </div>
      <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1 text-xs text-slate-600">
        <span>{comPontos(texto, textoIgnorados, progresso.pendentes > 0 && textoPendentes)}</span>
        <Selo tom={tom}>{situacao}</Selo>
      </div>
    </div>
  )
}

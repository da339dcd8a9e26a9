/*
 * Shows a round in progress as a card: who is doing it, how many points are done, a progress bar
 * and the full route. The counts come from the light record in `volta`, and the same record goes
 * on to `PercursoDaVolta`, which reads the trail for the map.
 */
import type { RondaSemTrilha } from '@/rondas/acompanhar/rondaSemTrilha'
import type { Ronda } from '@/rondas/tipos'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { PercursoDaVolta } from './PercursoDaVolta'
import { comoSeIdentificou, horaOuTraco } from './quemFez'
import { PontoDeEstado } from './SinalDeEstado'
import { andamentoDaVolta } from './voltas'

/** Uma ronda que alguém está fazendo agora. */
export function RondaEmCurso({ volta, ronda, agora }: { volta: RondaSemTrilha; ronda: Ronda; agora: number }) {
  // Colours the bar while points are missing; from 100% on a fixed green takes its place.
  const { corPrimaria } = useIdentidadeVisual()
  // Distinct points are counted, so three of eight give 37.5, rounded to 38%. More distinct points
  // than the total would pass 100, which is why the bar and its accessible value are capped while
  // the text keeps the real figure.
  const { passados, total, pct } = andamentoDaVolta(volta, ronda.checkpoints)
  // The keys must match the values of `autenticacao`, since `comoSeIdentificou` looks the phrase
  // up by them; with no authentication the line ends at the name.
  const identidade = { facial: 'identidade facial conferida', rubrica: 'identificado por rubrica' }
  return (
    <section aria-label="Ronda em andamento agora" className="cartao flex flex-col gap-3">
      <header className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm">
        <PontoDeEstado tom="vivo" pulsa />
        <h3 className="flex-1 font-semibold text-slate-900">Ronda em andamento agora</h3>
        <span className="text-slate-600 tabular-nums">início {horaOuTraco(volta.iniciadaEm)}</span>
      </header>
      <div className="text-sm text-slate-700">
        <p className="font-medium text-slate-900">{volta.rondaNome}</p>
        <p className="tabular-nums">
          <strong>
            {passados} de {total}
          </strong>{' '}
          pontos verificados · {pct}%
        </p>
        <p>
          Vigilante: {volta.funcionarioNome}
          {comoSeIdentificou(volta.autenticacao, identidade)}
        </p>
      </div>
      <div
        role="progressbar"
        aria-label="Pontos verificados"
        aria-valuenow={Math.min(100, pct)}
        aria-valuemin={0}
        aria-valuemax={100}
        className="h-2 overflow-hidden rounded-full bg-slate-200"
      >
        <div
          className="h-full"
          style={{ width: `${Math.min(100, pct)}%`, backgroundColor: pct >= 100 ? '#059669' : corPrimaria }}
        />
      </div>
      <PercursoDaVolta volta={volta} ronda={ronda} agora={agora} inteira />
    </section>
  )
}

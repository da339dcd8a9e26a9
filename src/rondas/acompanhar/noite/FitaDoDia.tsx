/*
 * Draws a day as a horizontal strip, and the axis of hours that goes with it. Both turn minutes
 * since midnight into a percentage through `lugarNoDia`, so a mark and its hour line up. For a
 * base point, the strip pairs each volta with its window and draws a bar from start to end; a
 * volta without a window becomes a narrow mark at its hour. Yesterday's windows that cross
 * midnight appear as a tail at the left edge.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { juntarClasses } from '@/data/texto/basico'
import { lugarNoDia, MINUTOS_DO_DIA } from '@/data/ui/graficos/lugarNoDia'
import { ehAMesma, janelasDoDia, minutosDaHora, viraAMeiaNoite } from '../../baseamento/janelas'
import { ehPontoBase, type SituacaoDaJustificativa, type VoltaDoDia } from '../../programar/rondaProgramacao'
import type { JanelaBase, Ronda } from '../../tipos'
import { ESTILO_DO_STATUS, textoDaVolta } from './textoDaVolta'

interface PropsDaFita {
  ronda: Ronda
  data: Dia
  voltas: readonly VoltaDoDia[]
  situacao: (volta: VoltaDoDia) => SituacaoDaJustificativa
  /** O minuto de agora; ausente noutro dia que não hoje. */
  agoraMin?: number
}

/**
 * Expects `ateMin` not to come before `deMin`. A window from 20:00 to 06:00 passed whole would be
 * 1200 to 360 and give a negative width, so it is cut at midnight before getting here.
 */
const barra = (deMin: number, ateMin: number) => ({
  left: `${lugarNoDia(deMin)}%`,
  width: `${lugarNoDia(ateMin) - lugarNoDia(deMin)}%`,
})

/** As 24 horas do dia, com cada volta, ou cada janela de um ponto base, no seu lugar. */
export function FitaDoDia({ ronda, data, voltas, situacao, agoraMin }: PropsDaFita) {
  const janelasDe = (dia: Dia): JanelaBase[] =>
    ehPontoBase(ronda) ? janelasDoDia(ronda, dia).map(({ janela }) => janela) : []
  const [deHoje, deOntem] = [janelasDe(data), janelasDe(somarDias(data, -1))]
  // Yesterday's windows follow today's, leaving out those `ehAMesma` matches, so that a window
  // present on both days is not a candidate twice in the pairing below.
  const janelas = [...deHoje, ...deOntem.filter(janela => !deHoje.some(outra => ehAMesma(outra, janela)))]
  return (
    <div className="relative h-5 overflow-hidden rounded bg-slate-100">
      {deOntem
        .filter(janela => janela.fim < janela.inicio)
        .map(({ id, fim }) => (
          <span
            key={id}
            title={`Continuação da noite anterior, até ${fim} (veja o dia anterior)`}
            className="absolute inset-y-1 rounded-sm bg-slate-300"
            style={barra(0, minutosDaHora(fim))}
          />
        ))}
      {voltas.map((volta, i) => {
        const { hora, status } = volta
        const dica = textoDaVolta(volta, situacao(volta))
        // Duas janelas podem começar à mesma hora: vêm na mesma ordem que as voltas.
        const mesmaHora = janelas.filter(({ inicio }) => inicio === hora)
        // Pairs by position among equals: with two voltas at 22:00, the first has none before it
        // and takes window 0, the second takes window 1. Changing the order of either list would
        // swap their ends and tooltips.
        const janela = mesmaHora[voltas.slice(0, i).filter(outra => outra.hora === hora).length]
        const vira = !!janela && viraAMeiaNoite(janela)
        // A window from 20:00 to 06:00 is drawn from 1200 to the end of the day, and the tooltip
        // tells the rest. With no window this stays undefined, and the style falls back to a
        // single position.
        const ateMin = janela && (vira ? MINUTOS_DO_DIA : minutosDaHora(janela.fim))
        return (
          <span
            key={`${hora}-${janela?.id ?? ''}`}
            title={vira ? `${dica}\nA janela vira a meia-noite e vai até ${janela.fim} do dia seguinte.` : dica}
            className={juntarClasses(
              'absolute rounded-sm',
              janela ? 'inset-y-1' : 'inset-y-0.5 w-1.5 -translate-x-1/2',
              ESTILO_DO_STATUS[status].naFita,
            )}
            style={ateMin ? barra(minutosDaHora(hora), ateMin) : { left: `${lugarNoDia(minutosDaHora(hora))}%` }}
          />
        )
      })}
      {agoraMin !== undefined && (
        <span className="absolute inset-y-0 w-px bg-indigo-600" style={{ left: `${lugarNoDia(agoraMin)}%` }} />
      )}
    </div>
  )
}

const HORAS = [0, 6, 12, 18, 24]
/** Mais perto do que isto, "agora" escreveria por cima da hora; até aqui, só num ecrã estreito. */
const PERTO_MIN = 110
const PERTO_NO_CELULAR_MIN = 300

const doisDigitos = (n: number): string => String(n).padStart(2, '0')
/**
 * Keeps labels inside the axis: before 02:00 the text starts at its place, after 22:00 it ends
 * there, and in between it is centred.
 */
const naLinha = (minuto: number): string =>
  minuto < 120 ? '' : minuto > 22 * 60 ? '-translate-x-full' : '-translate-x-1/2'

export function EixoDasHoras({ agoraMin }: { agoraMin?: number }) {
  // Without `agoraMin` the distance is a whole day, so no hour is hidden. At 13:20, minute 800,
  // 12h is 80 away and gives way to "agora"; 18h is 280 away and hides on narrow screens; 6h is
  // 440 away and stays.
  const distancia = (hora: number) => (agoraMin === undefined ? MINUTOS_DO_DIA : Math.abs(hora * 60 - agoraMin))
  return (
    <div aria-hidden className="relative mx-4 h-4 text-[11px] text-slate-500 tabular-nums">
      {HORAS.filter(hora => distancia(hora) >= PERTO_MIN).map(hora => (
        <span
          key={hora}
          className={juntarClasses(
            'absolute',
            naLinha(hora * 60),
            distancia(hora) < PERTO_NO_CELULAR_MIN && 'max-sm:hidden',
          )}
          style={{ left: `${lugarNoDia(hora * 60)}%` }}
        >
          {doisDigitos(hora)}h
        </span>
      ))}
      {agoraMin !== undefined && (
        <span
          className={juntarClasses('absolute font-medium whitespace-nowrap text-indigo-700', naLinha(agoraMin))}
          style={{ left: `${lugarNoDia(agoraMin)}%` }}
        >
          agora {doisDigitos(Math.floor(agoraMin / 60))}:{doisDigitos(agoraMin % 60)}
        </span>
      )}
    </div>
  )
}

/*
 * Shows one day of rounds: a filter with counts, warnings about voltas still to be explained, and
 * a card for each round with its strip and pills. The summaries are worked out from the props on
 * each render, and the chosen filter is the one state kept here. Justifications are gathered into
 * a single map, and each `NoiteDaRonda` receives a `situacao` function already tied to its round.
 * A press on a pill comes back up through `aoJustificar` with the round and the volta's own day.
 */
import { Fragment, type ReactNode, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { partesNoFuso } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { minutosDaHora } from '../../baseamento/janelas'
import {
  diaDaVolta,
  justificativaDaVolta,
  mapaDeJustificativas,
  type ResumoDaRonda,
  resumoDasJustificativas,
  resumoPorRonda,
  type SituacaoDaJustificativa,
  totaisDasRondas,
  type VoltaDoDia,
} from '../../programar/rondaProgramacao'
import type { JustificativaRonda, Ronda } from '../../tipos'
import type { RondaSemTrilha } from '../rondaSemTrilha'
import { EixoDasHoras, FitaDoDia } from './FitaDoDia'
import { PastilhaDaVolta } from './PastilhaDaVolta'

/**
 * What the caller needs to record a justification. `data` comes from `diaDaVolta`, so it is the
 * day of the volta itself, which need not be the day on screen.
 */
export interface VoltaParaJustificar
  extends Pick<VoltaDoDia, 'hora' | 'status' | 'execId' | 'pontosFeitos' | 'pontosTotal'> {
  rondaId: string
  rondaNome: string
  data: Dia
}

type Filtro = 'todas' | 'concluida' | 'incompleta' | 'perdida' | 'sem-justificativa'

interface Props {
  rondas: readonly Ronda[]
  execucoes: readonly RondaSemTrilha[]
  justificativas: readonly JustificativaRonda[]
  data: Dia
  /**
   * Instant from which both today's date and the minute of the day are taken, in the calendar's
   * time zone.
   */
  agora: number
  /**
   * When absent, the warnings disappear and the pills can be read but not pressed.
   */
  aoJustificar?: (volta: VoltaParaJustificar) => void
  /** O que mais se pode fazer com cada ronda, à direita do nome. */
  acoesDa?: (resumo: ResumoDaRonda) => ReactNode
}

const HORAS_A_VISTA = 8

/**
 * Sorts a copy, writes the first eight hours and counts the rest: ten hours end in " +2", eight
 * have no suffix. Repeated hours from different rounds are kept, so the list agrees with the
 * number written before it.
 */
function horasEscritas(horas: readonly string[]): string {
  const outras = horas.length - HORAS_A_VISTA
  return `${horas.toSorted().slice(0, HORAS_A_VISTA).join(', ')}${outras > 0 ? ` +${outras}` : ''}`
}

/** A noite de um dia: o que cada ronda cumpriu, o que perdeu e o que ninguém explicou. */
export function MapaFundo({ rondas, execucoes, justificativas, data, agora, aoJustificar, acoesDa }: Props) {
  const [filtro, setFiltro] = useState<Filtro>('todas')
  const { dataISO: hoje, minutosDoDia } = partesNoFuso(agora)
  // Undefined on a day other than today, which removes the line on the strip, the label on the
  // axis and the marker among the pills all at once.
  const agoraMin = data === hoje ? minutosDoDia : undefined

  const mapa = mapaDeJustificativas(justificativas)
  const resumos = resumoPorRonda(rondas, execucoes, data, agora)
  const totais = totaisDasRondas(resumos)
  const porJustificar = resumos.map(({ ronda, voltas }) => resumoDasJustificativas(mapa, ronda.id, data, voltas))
  // These two lists join the hours of all the rounds shown. Their lengths feed the warnings, and
  // this one also feeds the filter's count, so the two numbers agree.
  const semNenhuma = porJustificar.flatMap(({ horasSemJustificativa }) => horasSemJustificativa)
  const aApurar = porJustificar.flatMap(({ horasAApurar }) => horasAApurar)

  // The counts cover the whole day whatever filter is chosen. They need not add up to "Todas":
  // voltas in progress, waiting or still to come have no option of their own, and "Sem
  // justificativa" cuts across the statuses.
  const opcoes: { valor: Filtro; nome: string; quantas: number }[] = [
    { valor: 'todas', nome: 'Todas', quantas: somaDe(resumos, ({ voltas }) => voltas.length) },
    { valor: 'concluida', nome: 'Cumpridas', quantas: totais.concluidas },
    { valor: 'incompleta', nome: 'Incompletas', quantas: totais.incompletas },
    { valor: 'perdida', nome: 'Não realizadas', quantas: totais.perdidas },
    { valor: 'sem-justificativa', nome: 'Sem justificativa', quantas: semNenhuma.length },
  ]
  // Shared by both warnings but shown once: the second one includes it just when the first is
  // absent.
  const comoJustificar = <span className="block">Toque na pastilha do horário para registrar o motivo.</span>

  return (
    <div className="flex flex-col gap-4">
      <Segmentos
        rotulo="Filtrar as voltas"
        valor={filtro}
        aoMudar={setFiltro}
        opcoes={opcoes.map(({ valor, nome, quantas }) => ({
          id: valor,
          nome: (
            <>
              {nome}{' '}
              <span
                className={juntarClasses(
                  'tabular-nums',
                  valor === 'sem-justificativa' && quantas > 0 && 'font-semibold text-red-700',
                )}
              >
                {quantas}
              </span>
            </>
          ),
        }))}
      />
      {aoJustificar && (
        <ListaDeAvisos aVista={2}>
          {semNenhuma.length > 0 && (
            <Aviso gravidade="impede">
              {semNenhuma.length} volta(s) sem nenhuma justificativa: {horasEscritas(semNenhuma)}.{comoJustificar}
            </Aviso>
          )}
          {aApurar.length > 0 && (
            <Aviso gravidade="atencao">
              {aApurar.length} volta(s) liberada(s) por emergência, ainda sem o motivo real: {horasEscritas(aApurar)}.
              {!semNenhuma.length && comoJustificar}
            </Aviso>
          )}
        </ListaDeAvisos>
      )}
      {resumos.length > 0 && <EixoDasHoras agoraMin={agoraMin} />}
      {resumos.length === 0 && <p className="text-sm text-slate-600">Sem volta programada nesta data.</p>}
      {resumos.map(resumo => (
        <NoiteDaRonda
          key={resumo.ronda.id}
          resumo={resumo}
          data={data}
          agoraMin={agoraMin}
          filtro={filtro}
          aoVerTodas={() => setFiltro('todas')}
          situacao={volta =>
            justificativaDaVolta(mapa, resumo.ronda.id, diaDaVolta(volta, data), volta.hora, volta.status)
          }
          aoJustificar={aoJustificar}
          acoes={acoesDa?.(resumo)}
        />
      ))}
    </div>
  )
}

interface PropsDaNoite extends Pick<Props, 'data' | 'aoJustificar'> {
  resumo: ResumoDaRonda
  agoraMin?: number
  /**
   * The card applies the filter itself, so a round with nothing to show stays on the page with a
   * way back to "Todas".
   */
  filtro: Filtro
  aoVerTodas: () => void
  situacao: (volta: VoltaDoDia) => SituacaoDaJustificativa
  acoes: ReactNode
}

/**
 * The strip receives all the voltas and the list below it just the filtered ones, so the shape of
 * the day stays in sight while filtering.
 */
function NoiteDaRonda(props: PropsDaNoite) {
  const { resumo, data, agoraMin, filtro, aoVerTodas, situacao, aoJustificar, acoes } = props
  // While `cobraveis` is still 0 the fraction uses `previstas` instead, giving 0/6 rather than 0/0
  // for six planned voltas.
  const { ronda, voltas, concluidas, cobraveis, previstas, perdidas } = resumo
  // The names of the other filters are also values of `status` and can be compared directly.
  // 'sem-justificativa' is not a status, so it has to be asked of `situacao`.
  const visiveis = voltas.filter(
    volta =>
      filtro === 'todas' ||
      (filtro === 'sem-justificativa' ? situacao(volta).semJustificativa : volta.status === filtro),
  )
  // The "agora" marker goes before the first volta later than this minute: at 14:20, minute 860,
  // with voltas at 14:00 and 15:00, it stands before 15:00. This relies on the voltas coming in
  // order of hour. After the last hour, on another day or under a narrower filter there is no
  // marker, since gaps in a filtered list would misplace it.
  const proxima =
    filtro === 'todas' && agoraMin !== undefined
      ? visiveis.find(({ hora }) => minutosDaHora(hora) > agoraMin)
      : undefined

  return (
    <section className="cartao flex flex-col gap-3">
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1">
        <h3 className="min-w-0 text-sm font-semibold text-slate-900">
          {ronda.nome}
          {ronda.funcionarioNome && <span className="font-normal text-slate-600"> · {ronda.funcionarioNome}</span>}
        </h3>
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm text-slate-600 tabular-nums">
          <span>
            {concluidas}/{cobraveis || previstas} cumpridas
            {perdidas > 0 && <span className="text-red-700"> · {perdidas} não realizada(s)</span>}
          </span>
          {acoes}
        </div>
      </div>
      <FitaDoDia ronda={ronda} data={data} voltas={voltas} situacao={situacao} agoraMin={agoraMin} />
      {visiveis.length ? (
        <ul className="flex flex-wrap items-stretch gap-2">
          {visiveis.map((volta, i) => (
            <Fragment key={`${volta.hora}-${i}`}>
              {volta === proxima && (
                <li className="flex items-center text-xs font-medium text-indigo-700">
                  <span className="border-l-2 border-indigo-500 pl-1.5">agora</span>
                </li>
              )}
              <li className="flex">
                <PastilhaDaVolta
                  volta={volta}
                  situacao={situacao(volta)}
                  aoJustificar={
                    aoJustificar &&
                    (() =>
                      aoJustificar({
                        ...volta,
                        data: diaDaVolta(volta, data),
                        rondaId: ronda.id,
                        rondaNome: ronda.nome,
                      }))
                  }
                />
              </li>
            </Fragment>
          ))}
        </ul>
      ) : (
        <p className="flex flex-wrap items-center gap-2 text-sm text-slate-600">
          Nada neste filtro.
          <Botao variante="fantasma" onClick={aoVerTodas}>
            Ver todas
          </Botao>
        </p>
      )}
    </section>
  )
}

/*
 * Gathers what concerns one person from the lists of a whole company and works out their month
 * and, on request, their situation today. frequenciaDaPessoa picks the lotação of the month,
 * builds the jornada from it, groups the punches into shifts and hands all of it to
 * apurarTurnosDoMes. It returns the ingredients along with the result, so that frequenciaDoMes and
 * other callers judge by the same jornada and options. The order matters: shifts need the jornada,
 * and the days without a lotação need the shifts.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { periodoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import type { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { type CalendarioDoMes, calendarioDoMes } from '@/data/calendario/feriados'
import { diaNoFuso } from '@/data/calendario/fuso'
import { inicioDoTurno } from '@/escalas/agenda/turno'
import { daPessoa, type Registros } from '@/escalas/batidas/registrosDoPonto'
import { almocoDaPessoa, type TurnoDeBatidas } from '@/escalas/batidas/turnosDeBatidas'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { type ContratoDosPostos, horarioDoContrato, horarioDoPosto } from '@/escalas/jornada/horarioDoPosto'
import {
  type JornadaDaFrequencia,
  jornadaParaFrequencia,
  type PessoaDaFrequencia,
  type Tolerancias,
} from '@/escalas/jornada/jornadaParaFrequencia'
import { type LotacaoVivida, lotacaoDoMes, postoPorDia, postosDoDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { EscalaZerada, Lotacao, Posto, Turno } from '@/escalas/tipos'
import { expedientesDosPostos } from '@/escalas/valendo/expedientes'
import { turnosValendo } from '@/escalas/valendo/turnosValendo'
import type { AjusteDeFrequencia, Batida, SituacaoLancada } from '../tipos'
import type { TurnoDoDia } from './apurarDia'
import {
  type ApuracaoDoMes,
  apurarTurnosDoMes,
  batidasDosTurnos,
  type OpcoesDaApuracao,
  type SituacaoDeHoje,
  situacaoDeHoje,
  turnosDaCompetencia,
  turnosDaEscala,
} from './apurarMes'
import type { DiariasPorPessoa } from './diariasReunidas'
import { diasSemLotacao } from './diasSemLotacao'

/** Quem percorre muita gente traz cada lista já separada por pessoa. */
export interface ContextoDaFrequencia {
  mes: Mes
  /** Também as encerradas: um mês que passou se julga pela escala que valia nele. */
  escalas: Registros<Lotacao>
  /**
   * Calendars depend on the posto, so the whole set is passed and the right one is chosen per
   * person.
   */
  calendarios: ReturnType<typeof calendariosDosPostos>
  pontos: Registros<Batida>
  ocorrencias: Registros<Ausencia>
  ajustes: Registros<AjusteDeFrequencia>
  ferias: Registros<Ferias>
  turnos?: Registros<Turno>
  /** O que se recebeu como diária não conta no saldo. */
  diarias?: DiariasPorPessoa
  /** Os períodos sem escala, para quem os lê: o de quem não tem posto não está em nenhuma lotação. */
  zeradas?: Registros<EscalaZerada>
  postos?: readonly Posto[]
  contratos?: readonly ContratoDosPostos[]
  tolerancias?: Tolerancias
  config?: Pick<OpcoesDaApuracao, 'feriadosExtras'>
}

export interface FrequenciaDaPessoa {
  freq: ApuracaoDoMes
  escala: LotacaoVivida | null
  /**
   * The jornada together with the days without a lotação. It is what the month was judged with, so
   * anything judged afterwards should use it too.
   */
  escalaInfo: JornadaDaFrequencia
  calendario: CalendarioDoMes
  /** Os turnos começados no mês, e as batidas deles. */
  turnosBatidos: TurnoDeBatidas[]
  meusPontos: Batida[]
  meusAjustes: ReadonlyMap<Dia, SituacaoLancada>
  minhasOcorr: readonly Ausencia[]
  periodosDeFerias: ReturnType<typeof periodosDeFeriasDe>
  opcoes: OpcoesDaApuracao
}

/**
 * A record from which no period can be drawn is left out, not kept as an empty period.
 */
export const periodosDeFeriasDe = (ferias: readonly Ferias[]) =>
  ferias.flatMap(registro => periodoDasFerias(registro) ?? [])

/**
 * With two entries for the same day, the later one in the list wins.
 */
export const ajustesPorDia = (ajustes: readonly AjusteDeFrequencia[]): Map<Dia, SituacaoLancada> =>
  new Map(ajustes.map(({ data, status }) => [data, status]))

/** De quem mudou de posto, o que se publicou no de antes já não diz a que horas se entra. */
const turnosQueValem = (
  turnos: readonly Turno[],
  lotacoes: readonly Lotacao[],
  { calendarios }: ContextoDaFrequencia,
) => turnosValendo(turnos, { lotacoes, pessoas: [], expedientes: expedientesDosPostos({ calendarios }) })

/**
 * A shift whose start cannot be read counts as infinitely late. turnosPorDia sorts from latest to
 * earliest and the Map keeps the last one written, so of 14:00 and 07:00 the 07:00 remains, and an
 * unreadable one gives way to any readable one. Two unreadable ones subtract to NaN, which the
 * sort there turns into 0.
 */
const comeco = ({ data, horario }: Turno): number => inicioDoTurno({ data: data.slice(0, 10), horario }) ?? Infinity

/** De quem tem dois turnos no dia, vale o primeiro: é a ele que se chega a horas, ou atrasado. */
const turnosPorDia = (turnos: readonly Turno[]): Map<Dia, TurnoDoDia> =>
  new Map(
    turnos
      .filter(({ estado }) => estado !== 'recusado')
      .toSorted((a, b) => comeco(b) - comeco(a) || 0)
      .map(({ data, horario = '', estado }) => [data.slice(0, 10), { horario, estado }]),
  )

function jornadaDaPessoa(contexto: ContextoDaFrequencia, lotacao: Lotacao | null, pessoa: PessoaDaFrequencia) {
  const { zeradas = [], postos = [], contratos = [] } = contexto
  // Joined before looking at the lotação, because someone without one can still have periods
  // without a schedule.
  const escalaZerada = [...(lotacao?.escalaZerada ?? []), ...daPessoa(zeradas, pessoa.id)]
  if (!lotacao) return jornadaParaFrequencia({ escalaZerada }, pessoa)
  const previsto = horarioDoContrato(horarioDoPosto({ lotacao, cargo: pessoa.cargo, postos, contratos }))
  return jornadaParaFrequencia({ ...lotacao, escalaZerada }, pessoa, previsto)
}

/** O mês de uma pessoa, com o que foi preciso juntar para o apurar. */
export function frequenciaDaPessoa(
  contexto: ContextoDaFrequencia,
  daFicha: PessoaDaFrequencia,
  agora: Date = new Date(),
): FrequenciaDaPessoa {
  // From here on the person is the one of that month's contract; using daFicha further down would
  // mix the data of two contracts.
  const pessoa = noContratoDoMes(daFicha, contexto.mes)
  const { mes, escalas, calendarios, pontos, ocorrencias, ajustes, ferias, turnos, tolerancias, config } = contexto
  const { id } = pessoa
  const lotacoes = daPessoa(escalas, id)
  const escala = lotacaoDoMes(lotacoes, pessoa, mes) ?? null
  const jornada = jornadaDaPessoa(contexto, escala, pessoa)
  const postoNoDia = postoPorDia(lotacoes, pessoa, ultimoDiaDoMes(mes))
  // Holidays follow the posto of each day; where there is no such history, the posto of the
  // month's lotação is used.
  const feriados = calendarios.vivido(postoNoDia ?? escala?.postoId, postosDoDia(lotacoes, pessoa))
  const minhasOcorr = daPessoa(ocorrencias, id)
  const meusAjustes = ajustesPorDia(daPessoa(ajustes, id))
  const periodosDeFerias = periodosDeFeriasDe(daPessoa(ferias, id))
  const opcoes: OpcoesDaApuracao = {
    ...tolerancias,
    ...almocoDaPessoa(pessoa),
    feriadosExtras: config?.feriadosExtras,
    calendario: feriados,
    ferias: periodosDeFerias,
    diarias: contexto.diarias?.get(id),
  }
  const turnosBatidos = turnosDaCompetencia(daPessoa(pontos, id), mes, jornada)
  // Passed as a function, so the list of days is built only if diasSemLotacao asks for it.
  const diasBatidos = () => turnosBatidos.map(({ dia }) => dia)
  const escalaInfo = { ...jornada, semLotacao: diasSemLotacao(lotacoes, mes, diasBatidos) }
  const meusPontos = batidasDosTurnos(turnosBatidos)
  const dela = turnos && daPessoa(turnos, id)
  // Without a list of shifts this stays undefined, which differs from a person who has none
  // published. The check against former postos is made only when there is a posto history to check
  // against.
  const turnosPublicados = dela && turnosPorDia(postoNoDia ? turnosQueValem(dela, lotacoes, contexto) : dela)
  return {
    freq: apurarTurnosDoMes({
      mes,
      turnosBatidos,
      ausencias: minhasOcorr,
      jornada: escalaInfo,
      opcoes,
      lancadas: meusAjustes,
      turnosPublicados,
      agora,
    }),
    calendario: calendarioDoMes(mes, feriados),
    escala,
    escalaInfo,
    turnosBatidos,
    meusPontos,
    meusAjustes,
    minhasOcorr,
    periodosDeFerias,
    opcoes,
  }
}

export interface FrequenciaDoMes {
  hoje: SituacaoDeHoje
  mes: ApuracaoDoMes
}

/** O mês e o dia de hoje de uma pessoa; nada para quem não tem escala que se possa apurar. */
export function frequenciaDoMes(
  contexto: ContextoDaFrequencia,
  pessoa: PessoaDaFrequencia,
  agora: Date = new Date(),
): FrequenciaDoMes | null {
  const { freq, escala, escalaInfo, meusAjustes, minhasOcorr, opcoes } = frequenciaDaPessoa(contexto, pessoa, agora)
  // A person without a schedule type, or whose month cannot be worked out, gets null, so that
  // callers do not take a lack of data for an absence.
  if (!escala?.tipoJornada || !freq.apuravel) return null
  const dia = diaNoFuso(agora)
  // Today's shifts are looked up in the month of the clock, which may differ from contexto.mes.
  // Filtering by the day of the shift, not of the punch, keeps out an exit at 08:40 that closes
  // the shift begun at 20:00 the evening before.
  const turnosDeHoje = turnosDaEscala(daPessoa(contexto.pontos, pessoa.id), dia.slice(0, 7), escalaInfo).filter(
    turno => turno.dia === dia,
  )
  return {
    hoje: situacaoDeHoje({
      batidas: batidasDosTurnos(turnosDeHoje),
      ausencias: minhasOcorr,
      jornada: escalaInfo,
      opcoes,
      lancada: meusAjustes.get(dia),
      agora,
    }),
    mes: freq,
  }
}

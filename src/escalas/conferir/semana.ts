/*
 * Works out whether a change to someone's shifts or schedules takes them past the legal weekly
 * hours, and whether that blocks or warns. Both entry points build two maps of net minutes per
 * day, without and with the change, over the range given by diasDaConta. conferirSemana then
 * compares the maps on calendar weeks and on runs of seven days around the changed dates. The
 * calendar week has priority; a run of days alone can do no more than warn.
 */
import { type Dia, diaDaSemana, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { intervaloDeclarado } from '../jornada/escala'
import { escalaDePlantao } from '../jornada/familiaDaEscala'
import { intervaloPadraoDaJornada } from '../jornada/intervaloDaJornada'
import { horasSemanaisLegais } from '../jornada/jornadaLegal'
import { folgaNaData, jornadaNaData } from '../jornada/jornadaPorData'
import { lotacaoEmVigor } from '../jornada/lotacao'
import {
  horarioDaJornada,
  type Intervalo,
  intervaloDoTurno,
  type LotacaoConferida,
  periodosDeTrabalho,
  seCruzam,
  serveNoPosto,
  type TurnoConferido,
} from './periodosDeTrabalho'

/** Segunda-feira. */
const INICIO_DA_SEMANA = 1
/** Deste dia em diante, a semana acima do limite barra; antes, só avisa. */
export const DATA_DA_TRAVA: Dia = '2026-12-16'

export interface SeteDias {
  de: Dia
  ate: Dia
  comAtoMin: number
  limiteHoras: number
}

/**
 * The inherited de, ate and comAtoMin describe the worst calendar week, even when pela is
 * 'janela'. The figures of the offending run are then in janela.
 */
export interface ResultadoDaSemana extends SeteDias {
  semAtoMin: number
  excede: boolean
  pela: 'semana' | 'janela' | null
  /** Os piores sete dias seguidos, quando passam do limite. */
  janela: SeteDias | null
  modo: 'trava' | 'aviso' | null
  porqueAviso?: 'antes-da-trava' | 'virada' | 'janela' | 'plantao'
  /** Algum turno novo, ou alguma lotação, ficou fora da soma. */
  semHorario: boolean
}

type MinutosPorDia = ReadonlyMap<Dia, number>

/**
 * Adding 7 before the remainder keeps it from going negative. For Sunday 2027-01-10 with weeks
 * starting on Monday, (0 - 1 + 7) % 7 is 6, which leads back to 2027-01-04.
 */
const comecoDaSemana = (dia: Dia, inicioDaSemana: number): Dia =>
  somarDias(dia, -((diaDaSemana(dia) - inicioDaSemana + 7) % 7))

/**
 * Unreadable dates are dropped before sorting, since the callers do date arithmetic on the result.
 * ISO dates sort as text in calendar order.
 */
const emOrdem = (dias: readonly Dia[]): Dia[] => [...new Set(dias.filter(ehDiaIso))].sort()

const DA_SEMANA = [0, 1, 2, 3, 4, 5, 6]
const somarSeteDias = (minutos: MinutosPorDia, de: Dia): number =>
  DA_SEMANA.reduce((soma, i) => soma + (minutos.get(somarDias(de, i)) ?? 0), 0)

const excesso = ({ comAtoMin, limiteHoras }: SeteDias): number => comAtoMin - limiteHoras * 60

/** A mudança só leva a culpa quando deixa o pior trecho pior do que qualquer um já era. */
function piorTrecho(trechos: readonly Pick<SeteDias, 'de' | 'limiteHoras'>[], sem: MinutosPorDia, com: MinutosPorDia) {
  // The worst stretch is chosen by excess over its own limit, because limits may differ between
  // stretches. A tie keeps the earlier one. The reduce has no initial value, so trechos must not
  // be empty.
  const pior = trechos
    .map(({ de, limiteHoras }) => ({ de, ate: somarDias(de, 6), comAtoMin: somarSeteDias(com, de), limiteHoras }))
    .reduce((maior, trecho) => (excesso(trecho) > excesso(maior) ? trecho : maior))
  // The comparison is with the highest total of all stretches before the change. If one week
  // already had 44h and the change lifts another from 33h to 43h, the worst is still 44h and
  // excede is false.
  const jaEra = Math.max(...trechos.map(({ de }) => somarSeteDias(sem, de)))
  return { pior, excede: excesso(pior) > 0 && pior.comAtoMin > jaEra }
}

function modoDaSemana({ de, ate }: SeteDias, hojeISO: Dia): Pick<ResultadoDaSemana, 'modo' | 'porqueAviso'> {
  // This comes before the date test, so a week with different limits at its two ends warns even
  // after DATA_DA_TRAVA. The date test looks at the current day, not at the week being checked.
  if (horasSemanaisLegais(de) !== horasSemanaisLegais(ate)) return { modo: 'aviso', porqueAviso: 'virada' }
  return hojeISO < DATA_DA_TRAVA ? { modo: 'aviso', porqueAviso: 'antes-da-trava' } : { modo: 'trava' }
}

interface SemanaPorConferir extends Pick<DaPessoa, 'hojeISO' | 'inicioDaSemana'> {
  datasDosAtos: readonly Dia[]
  minutosSem: MinutosPorDia
  minutosCom: MinutosPorDia
  semHorario: boolean
}

function conferirSemana({
  datasDosAtos,
  minutosSem,
  minutosCom,
  semHorario,
  hojeISO,
  inicioDaSemana = INICIO_DA_SEMANA,
}: SemanaPorConferir): ResultadoDaSemana | null {
  const dias = emOrdem(datasDosAtos)
  if (!dias.length) return null
  // A week in which the limit changes is held to the lower of its two ends.
  const semanas = emOrdem(dias.map(dia => comecoDaSemana(dia, inicioDaSemana))).map(de => ({
    de,
    limiteHoras: Math.min(horasSemanaisLegais(de), horasSemanaisLegais(somarDias(de, 6))),
  }))
  // Takes the seven runs that contain the day: for 2027-01-10 they start from 2027-01-04 to
  // 2027-01-10. The limit is the one in force on the changed day itself.
  const corridas = dias.flatMap(dia =>
    DA_SEMANA.map(i => ({ de: somarDias(dia, i - 6), limiteHoras: horasSemanaisLegais(dia) })),
  )
  const semana = piorTrecho(semanas, minutosSem, minutosCom)
  const corrida = piorTrecho(corridas, minutosSem, minutosCom)
  const contas = {
    ...semana.pior,
    semAtoMin: somarSeteDias(minutosSem, semana.pior.de),
    excede: semana.excede || corrida.excede,
    janela: corrida.excede ? corrida.pior : null,
    semHorario,
  }
  if (semana.excede) return { ...contas, pela: 'semana', ...modoDaSemana(semana.pior, hojeISO) }
  if (corrida.excede) return { ...contas, pela: 'janela', modo: 'aviso', porqueAviso: 'janela' }
  return { ...contas, pela: null, modo: null }
}

/** Os dias cujos turnos entram na conta de quem mexe nestes; nulo sem nenhum dia legível. */
export function diasDaConta(dias: readonly Dia[], inicioDaSemana = INICIO_DA_SEMANA) {
  const ordenados = emOrdem(dias)
  if (!ordenados.length) return null
  // The range must hold the whole calendar week and the runs reaching six days either side of a
  // date, or their sums would come out short. For 2027-01-09 alone it goes from 2026-12-28 to
  // 2027-01-22.
  return {
    deISO: somarDias(comecoDaSemana(ordenados[0]!, inicioDaSemana), -7),
    ateISO: somarDias(ordenados.at(-1)!, 13),
  }
}

/** Sem hora de entrada, ou sem a de saída, não se sabe quanto se trabalha. */
const semDuracao = (intervalo: Intervalo | null): intervalo is null => !intervalo || intervalo.fim === intervalo.inicio

type Trabalho = Intervalo & { postoId: string; dataISO: Dia }

/** Sem intervalo declarado na lotação do posto, presume-se o mínimo da lei. */
export function minutosLiquidos(
  { inicio, fim, postoId, dataISO }: Trabalho,
  escalas: readonly LotacaoConferida[],
): number {
  // The first schedule in force at the posto decides the break, so the order of escalas matters to
  // callers.
  const lotacao = escalas.find(escala => escala.postoId === postoId && lotacaoEmVigor(escala))
  const declarado = lotacao ? intervaloDeclarado(jornadaNaData(lotacao, dataISO).intervaloMin) : null
  // The presumed break applies when none is declared: 08:00 to 17:00 is 540 minutes, less 60,
  // giving 480. The floor at zero covers a break longer than the work.
  return Math.max(0, fim - inicio - (declarado ?? intervaloPadraoDaJornada(fim - inicio)))
}

/**
 * Absence removes the planned schedule but not a published shift, which still counts on that day.
 */
const trabalhados = (agenda: Parameters<typeof periodosDeTrabalho>[0], ausentes?: ReadonlySet<Dia>) =>
  periodosDeTrabalho(agenda).filter(({ origem, dataISO }) => origem === 'turno' || !ausentes?.has(dataISO))

function somarPorDia(periodos: readonly Trabalho[], escalas: readonly LotacaoConferida[]): Map<Dia, number> {
  const porDia = new Map<Dia, number>()
  // A period that crosses midnight is booked in full on the day it starts, so a Sunday night shift
  // belongs to the week that is ending.
  for (const periodo of periodos)
    porDia.set(periodo.dataISO, (porDia.get(periodo.dataISO) ?? 0) + minutosLiquidos(periodo, escalas))
  return porDia
}

interface DaPessoa {
  turnos: readonly TurnoConferido[]
  /** Os dias em que a jornada prevista não conta. */
  ausentes?: ReadonlySet<Dia>
  hojeISO: Dia
  inicioDaSemana?: number
}

export interface AtoDaEscala {
  dataISO: Dia
  horario: string | null | undefined
  postoId: string
}

interface TurnosNovos extends DaPessoa {
  atos: readonly AtoDaEscala[]
  escalas: readonly LotacaoConferida[]
}

export function semanaComOsAtos({ atos, escalas, turnos, ausentes, hojeISO, inicioDaSemana }: TurnosNovos) {
  const dias = atos.map(({ dataISO }) => dataISO)
  const janela = diasDaConta(dias, inicioDaSemana)
  if (!janela) return null
  const base = trabalhados({ ...janela, escalas, turnos }, ausentes)
  const sem = somarPorDia(base, escalas)
  // The copy leaves sem untouched as the baseline. Acts can add minutes to com but not take any
  // away.
  const com = new Map(sem)
  let semHorario = false
  for (const { dataISO, horario, postoId } of atos.filter(ato => ehDiaIso(ato.dataISO))) {
    const intervalo = intervaloDoTurno(dataISO, horario)
    // An act of unknown length adds nothing to the total; semHorario tells the caller that the sum
    // is incomplete.
    if (semDuracao(intervalo)) {
      semHorario = true
      continue
    }
    // Planned work that the act confirms must not be counted twice. This covers crossing periods
    // of the same day at the same posto, or from the reserve; a crossing period at another posto
    // is not discounted.
    const confirmados = base.filter(p => serveNoPosto(p, postoId) && p.dataISO === dataISO && seCruzam(p, intervalo))
    const jaPrevisto = somarPorDia(confirmados, escalas).get(dataISO) ?? 0
    // Confirming a planned 08:00–17:00 gives 480 - 480, so the week stays at 40h. An act shorter
    // than the plan adds zero instead of lowering the total.
    const aMais = Math.max(0, minutosLiquidos({ ...intervalo, postoId, dataISO }, escalas) - jaPrevisto)
    com.set(dataISO, (com.get(dataISO) ?? 0) + aMais)
  }
  return conferirSemana({ datasDosAtos: dias, minutosSem: sem, minutosCom: com, semHorario, hojeISO, inicioDaSemana })
}

/** O 12x36 alterna semanas de 33 e de 44 horas: o que o plantão dá sozinho, sem dia a mais, não é excesso de ninguém. */
const cabeNoPlantao = ({ de, ate, comAtoMin }: SeteDias, escalas: readonly LotacaoConferida[]): boolean =>
  escalas.some(({ diasAjustados: _, semServico: __, ...padrao }) => {
    if (!escalaDePlantao(padrao.tipoJornada)) return false
    const sozinho = periodosDeTrabalho({ deISO: de, ateISO: ate, escalas: [padrao], turnos: [] })
    return comAtoMin <= somarSeteDias(somarPorDia(sozinho, [padrao]), de)
  })

interface MudancaDeLotacao extends DaPessoa {
  dias: readonly Dia[]
  antes: readonly LotacaoConferida[]
  depois: readonly LotacaoConferida[]
  /**
   * When left out, the same shifts are used on both sides and just the schedules differ.
   */
  turnosDepois?: readonly TurnoConferido[]
}

export function semanaAntesEDepois(mudanca: MudancaDeLotacao): ResultadoDaSemana | null {
  const { dias, antes, depois, turnos, turnosDepois = turnos, ausentes, hojeISO, inicioDaSemana } = mudanca
  const janela = diasDaConta(dias, inicioDaSemana)
  if (!janela) return null
  // Both lists go into both sums so that a published shift finds its posto's declared break even
  // if that schedule exists on one side only. The side being summed comes first because the first
  // match wins.
  const sem = somarPorDia(trabalhados({ ...janela, escalas: antes, turnos }, ausentes), [...antes, ...depois])
  const com = somarPorDia(trabalhados({ ...janela, escalas: depois, turnos: turnosDepois }, ausentes), [
    ...depois,
    ...antes,
  ])
  // Looks at the given dias, not at the wider range of the sum, and ignores days off, where having
  // no hours is expected.
  const semHorario = depois.some(
    lotacao =>
      lotacaoEmVigor(lotacao) &&
      dias.some(
        dia =>
          semDuracao(intervaloDoTurno(dia, horarioDaJornada(jornadaNaData(lotacao, dia)))) &&
          !folgaNaData(lotacao, dia),
      ),
  )
  const resultado = conferirSemana({
    datasDosAtos: dias,
    minutosSem: sem,
    minutosCom: com,
    semHorario,
    hojeISO,
    inicioDaSemana,
  })
  // Softens a calendar week's excess from block to warning while excede stays true. An excess
  // found by the run of days is already a warning, so it is left as it is.
  return resultado?.pela === 'semana' && cabeNoPlantao(resultado, depois)
    ? { ...resultado, modo: 'aviso', porqueAviso: 'plantao' }
    : resultado
}

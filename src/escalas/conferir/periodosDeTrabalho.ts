import { type Dia, somarDias } from '@/data/calendario/dias'
import { minutosDoHorario } from '../jornada/escala'
import { numeroDoDia } from '../jornada/familiaDaEscala'
import { MINUTOS_DO_DIA } from '../jornada/horas'
import { folgaNaData, jornadaNaData } from '../jornada/jornadaPorData'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Jornada, LotacaoValendo, Turno } from '../tipos'

/** Em minutos desde 1º de janeiro de 1970. */
export interface Intervalo {
  inicio: number
  fim: number
}

export interface PeriodoDeTrabalho extends Intervalo {
  postoId: string
  postoNome: string
  dataISO: Dia
  origem: 'turno' | 'jornada'
  horario: string
}

export type LotacaoConferida = Omit<LotacaoValendo, 'id' | 'funcionarioId'>
export type TurnoConferido = Pick<
  Turno,
  'data' | 'postoId' | 'horario' | 'estado' | 'remanejoId' | 'remanejadaDe' | 'origem' | 'faltaId'
>
export type NomeDoPosto = (postoId: string) => string | null | undefined

/** As lotações e os turnos de uma pessoa só. */
export interface AgendaDaPessoa {
  escalas: readonly LotacaoConferida[]
  turnos: readonly TurnoConferido[]
  nomeDoPosto?: NomeDoPosto
}

export interface AgendaNoPeriodo extends AgendaDaPessoa {
  deISO: Dia
  ateISO: Dia
}

const MAXIMO_DE_DIAS = 63
/** O posto de quem não tem nenhum. */
const RESERVA = ''

export const horarioDaJornada = ({ horaEntrada, horaSaida }: Jornada): string =>
  horaEntrada ? `${horaEntrada}–${horaSaida ?? ''}` : ''

/** Sem hora de saída, ou com ela igual à de entrada, o intervalo não tem duração. */
export function intervaloDoTurno(dataISO: Dia, horario: string | null | undefined): Intervalo | null {
  const [entrada = null, saida = null] = (horario ?? '').split(/[–—-]/, 2).map(minutosDoHorario)
  const dia = numeroDoDia(dataISO)
  if (dia === null || entrada === null) return null
  const inicio = dia * MINUTOS_DO_DIA + entrada
  return { inicio, fim: inicio + (((saida ?? entrada) - entrada + MINUTOS_DO_DIA) % MINUTOS_DO_DIA) }
}

export const seCruzam = (a: Intervalo, b: Intervalo): boolean => a.inicio < b.fim && b.inicio < a.fim

type NoDestino = Pick<Turno, 'data' | 'horario' | 'remanejadaDe'>

/** Sem se saber a que horas é um deles, conta-se que sim. */
export function naMesmaHora({ data, horario }: Pick<Turno, 'data' | 'horario'>, horas: string): boolean {
  const [la, aqui] = [horario, horas].map(escrito => intervaloDoTurno(data, escrito))
  return !la || !aqui || seCruzam(la, aqui)
}

/** Um remanejo tira a pessoa do posto de que ela sai; de outro em que também trabalhe, só se lá a esperam às mesmas horas. */
export const remanejoTiraDe = (turno: NoDestino, postoId: string, horas: string): boolean =>
  !turno.remanejadaDe || turno.remanejadaDe === postoId || naMesmaHora(turno, horas)

/** Se nesse dia um remanejo tira a pessoa deste posto. */
export const emRemanejo = (turnos: readonly TurnoConferido[], dia: Dia, postoId: string, horas: string): boolean =>
  turnos.some(
    turno =>
      turno.remanejoId && turno.data === dia && turno.estado !== 'recusado' && remanejoTiraDe(turno, postoId, horas),
  )

export function periodosDeTrabalho({ deISO, ateISO, turnos, escalas, nomeDoPosto }: AgendaNoPeriodo) {
  const periodos: PeriodoDeTrabalho[] = []
  const de = numeroDoDia(deISO)
  const ate = numeroDoDia(ateISO)
  if (de === null || ate === null || ate < de) return periodos
  const dias = Array.from({ length: Math.min(ate - de + 1, MAXIMO_DE_DIAS) }, (_, i) => somarDias(deISO, i))
  const anotar = (origem: PeriodoDeTrabalho['origem'], postoId: string, dataISO: Dia, horario = ''): boolean => {
    const intervalo = intervaloDoTurno(dataISO, horario)
    const postoNome = nomeDoPosto?.(postoId) || 'outro posto'
    if (intervalo) periodos.push({ ...intervalo, postoId, postoNome, dataISO, origem, horario })
    return !!intervalo
  }

  const valendo = turnos.filter(({ estado, data }) => estado !== 'recusado' && data >= deISO && data <= dias.at(-1)!)
  const remanejos = valendo.filter(({ remanejoId }) => remanejoId)
  const publicados = new Set<string>()
  for (const { postoId, data, horario } of valendo)
    if (anotar('turno', postoId, data, horario)) publicados.add(`${data}|${postoId}`)

  for (const lotacao of escalas.filter(lotacaoEmVigor))
    for (const dia of dias) {
      const { postoId } = lotacao
      if (publicados.has(`${dia}|${postoId}`) || folgaNaData(lotacao, dia)) continue
      const horario = horarioDaJornada(jornadaNaData(lotacao, dia))
      if (!emRemanejo(remanejos, dia, postoId, horario)) anotar('jornada', postoId, dia, horario)
    }
  const doTurno = periodos.filter(({ origem }) => origem === 'turno')
  return periodos
    .filter(periodo => periodo.postoId !== RESERVA || !doTurno.some(turno => seCruzam(turno, periodo)))
    .sort((a, b) => a.inicio - b.inicio)
}

/** Quem está na reserva técnica cumpre a jornada onde for preciso: o turno que a cruza toma o lugar dela, seja em que posto for. */
export const serveNoPosto = (periodo: Pick<PeriodoDeTrabalho, 'postoId'>, postoId: string): boolean =>
  periodo.postoId === RESERVA || periodo.postoId === postoId

export interface PeriodosEmVolta {
  cruzam: PeriodoDeTrabalho[]
  mesmoPosto: PeriodoDeTrabalho[]
  anterior: PeriodoDeTrabalho | null
  posterior: PeriodoDeTrabalho | null
}

export function classificarPeriodos(alvo: Intervalo, periodos: readonly PeriodoDeTrabalho[], postoId: string) {
  const emVolta: PeriodosEmVolta = { cruzam: [], mesmoPosto: [], anterior: null, posterior: null }
  for (const periodo of periodos) {
    const { anterior, posterior } = emVolta
    if (seCruzam(periodo, alvo)) emVolta[serveNoPosto(periodo, postoId) ? 'mesmoPosto' : 'cruzam'].push(periodo)
    else if (periodo.fim <= alvo.inicio) {
      if (!anterior || periodo.fim > anterior.fim) emVolta.anterior = periodo
    } else if (!posterior || periodo.inicio < posterior.inicio) emVolta.posterior = periodo
  }
  return emVolta
}

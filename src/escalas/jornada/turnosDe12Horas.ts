import type { Jornada, LinhaPrevista } from '../tipos'
import { normalizarEscalaSemanal } from './diasDaEscalaSemanal'
import { minutosDoHorario } from './escala'
import { escalaDe12Horas } from './familiaDaEscala'
import { horarioDosMinutos, MINUTOS_DO_DIA } from './horas'

export type TurnoDe12Horas = Required<Pick<Jornada, 'horaEntrada' | 'horaSaida'>>

/**
 * Num plantão de 12 horas, sair à hora em que se entrou é o posto do dia inteiro, que duas pessoas dividem: os dois turnos
 * dele. Nulo para os outros horários, e para os plantões que são mesmo de 24 horas.
 */
export function turnosDe12Horas({ tipoJornada, horaEntrada, horaSaida }: Jornada): TurnoDe12Horas[] | null {
  const inicio = minutosDoHorario(horaEntrada)
  if (inicio === null || inicio !== minutosDoHorario(horaSaida)) return null
  if (!escalaDe12Horas(normalizarEscalaSemanal(tipoJornada))) return null
  const [de, ate] = [inicio, (inicio + MINUTOS_DO_DIA / 2) % MINUTOS_DO_DIA].map(horarioDosMinutos) as [string, string]
  return [
    { horaEntrada: de, horaSaida: ate },
    { horaEntrada: ate, horaSaida: de },
  ]
}

export const turnosDaLinha = ({
  escala,
  horaInicio,
  horaFim,
}: Pick<LinhaPrevista, 'escala' | 'horaInicio' | 'horaFim'>): TurnoDe12Horas[] | null =>
  turnosDe12Horas({ tipoJornada: escala, horaEntrada: horaInicio, horaSaida: horaFim })

/** Quem ficou com o dia inteiro serve a qualquer dos dois turnos. */
export const entradaNoTurno = (jornada: Jornada): string =>
  turnosDe12Horas(jornada) ? '' : (jornada.horaEntrada ?? '')

export const textoDoTurno = ({ horaEntrada, horaSaida }: TurnoDe12Horas): string => `${horaEntrada}–${horaSaida}`

/** O que dizer a quem ficou com o dia inteiro; nulo quando o turno é um só. */
export function avisoDoDiaInteiro(jornada: Jornada): string | null {
  const turnos = turnosDe12Horas(jornada)
  return turnos && `Na ${jornada.tipoJornada} o turno tem 12 horas: escolha ${turnos.map(textoDoTurno).join(' ou ')}.`
}

const TURNO = ['tipoJornada', 'horaEntrada', 'horaSaida'] as const

/** A lotação que já tinha o dia inteiro continua a poder mudar no resto. */
export const faltaEscolherOTurno = (depois: Jornada, antes?: Jornada): string | null =>
  antes && TURNO.every(campo => antes[campo] === depois[campo]) ? null : avisoDoDiaInteiro(depois)

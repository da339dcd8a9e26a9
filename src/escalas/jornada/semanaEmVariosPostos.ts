import { somaDe } from '@/data/empresa/somaDe'
import type { Jornada } from '../tipos'
import { DIAS_DA_SEMANA } from './diasDaEscalaSemanal'
import { cargaDaEscala, faltamFolgasDeclaradas, folgasDoPadrao, horasPorSemana, minutosDoHorario } from './escala'
import { familiaDaEscala } from './familiaDaEscala'
import { horarioDosMinutos, MINUTOS_DO_DIA, sobreposicao } from './horas'

/** Acima disto são dois empregos, e não um dividido por vários postos. */
const TETO_DA_SEMANA_MIN = 44 * 60

export const cabemNumaSemana = (jornadas: readonly Jornada[]): boolean =>
  somaDe(jornadas, jornada => (horasPorSemana(jornada) ?? Infinity) * 60) <= TETO_DA_SEMANA_MIN

const horarioDe = (jornada: Jornada) => {
  const { minutos, intervaloMin, origem } = cargaDaEscala(jornada)
  const de = minutosDoHorario(jornada.horaEntrada)
  return de === null || origem !== 'horario-da-escala' ? null : { de, ate: de + minutos + (intervaloMin ?? 0), minutos }
}

/** A que coincide com outra é o mesmo serviço, escrito duas vezes; a que não diz as horas só conta sozinha. */
export function jornadasQueSomam<J extends Jornada>(doDia: readonly J[]): J[] {
  const somam: J[] = []
  for (const jornada of doDia) {
    const horario = horarioDe(jornada)
    const coincide = (outra: J) => {
      const dela = horarioDe(outra)!
      return sobreposicao(horario!.de, horario!.ate, dela.de, dela.ate) > 0
    }
    if (horario && !somam.some(coincide)) somam.push(jornada)
  }
  return somam.length ? somam : doDia.slice(0, 1)
}

/** Da primeira entrada à última saída, com o que fica por trabalhar entre elas como intervalo. */
export function juntarHorarios([primeira, ...outras]: readonly Jornada[]): Jornada | undefined {
  if (!primeira || !outras.length) return primeira
  const horarios = [primeira, ...outras].map(jornada => horarioDe(jornada)!)
  const de = Math.min(...horarios.map(horario => horario.de))
  const ate = Math.max(...horarios.map(horario => horario.ate))
  return {
    ...primeira,
    horaEntrada: horarioDosMinutos(de),
    horaSaida: horarioDosMinutos(ate),
    intervaloMin: ate - de - somaDe(horarios, ({ minutos }) => minutos),
  }
}

const queSomamEmCadaDia = <J extends Jornada>(jornadas: readonly J[]): J[][] =>
  DIAS_DA_SEMANA.map(dia => jornadasQueSomam(jornadas.filter(jornada => !folgasDoPadrao(jornada).includes(dia))))

/** As que em algum dia da semana somam. */
export const jornadasQueContam = <J extends Jornada>(jornadas: readonly J[]): J[] => {
  const contam = new Set(queSomamEmCadaDia(jornadas).flat())
  return jornadas.filter(jornada => contam.has(jornada))
}

/**
 * A jornada de cada dia da semana, de domingo a sábado, de quem trabalha em vários postos; na folga, a do trabalho seguinte. Nula
 * quando elas não cabem numa só.
 */
export function semanaEmVariosPostos(jornadas: readonly Jornada[]): readonly Jornada[] | null {
  const semanal = (jornada: Jornada) =>
    familiaDaEscala(jornada.tipoJornada).familia === 'semanal' && !faltamFolgasDeclaradas(jornada)
  if (!jornadas.every(semanal)) return null
  const doDia = queSomamEmCadaDia(jornadas)
  const juntas = doDia.map(juntarHorarios)
  const diasFolga = DIAS_DA_SEMANA.filter(dia => !juntas[dia])
  const minutos = somaDe(doDia.flat(), jornada => cargaDaEscala(jornada).minutos)
  const passaDeUmDia = doDia.some(somam => {
    const horarios = somam.flatMap(jornada => horarioDe(jornada) ?? [])
    return Math.max(...horarios.map(({ ate }) => ate)) - Math.min(...horarios.map(({ de }) => de)) > MINUTOS_DO_DIA
  })
  if (passaDeUmDia || minutos > TETO_DA_SEMANA_MIN) return null
  if (!diasFolga.length || diasFolga.length === juntas.length) return null
  const aSeguir = (dia: number): Jornada => juntas[dia % 7] ?? aSeguir(dia + 1)
  return DIAS_DA_SEMANA.map(dia => ({ ...aSeguir(dia), diasFolga }))
}

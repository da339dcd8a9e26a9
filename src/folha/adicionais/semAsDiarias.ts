import { ehFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { inicioDoTurno, MS_POR_MINUTO } from '@/escalas/agenda/turno'
import { horarioDaJornada, intervaloDoTurno } from '@/escalas/conferir/periodosDeTrabalho'
import { sobreposicao } from '@/escalas/jornada/horas'
import { type JornadaComPrevisto, jornadaComHorario } from '@/escalas/jornada/jornadaParaFrequencia'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Extra } from '@/escalas/tipos'
import {
  type DiaTrabalhado,
  type IntervaloTrabalhado,
  LIMITE_DIARIO_DE_EXTRA_MIN,
  minutosDoIntervalo,
  minutosTrabalhadosEm,
} from '@/ponto/frequencia/diasTrabalhados'

/** Uma cobertura que se recebe por fora da folha. */
export type Diaria = Pick<Extra, 'data' | 'horario'>

type EmFolga = (dia: Dia) => boolean

function horasDaDiaria(diaria: Diaria): IntervaloTrabalhado | null {
  const inicioMs = inicioDoTurno(diaria)
  const { inicio, fim } = intervaloDoTurno(diaria.data, diaria.horario) ?? { inicio: 0, fim: 0 }
  return inicioMs !== null && fim > inicio ? { inicioMs, fimMs: inicioMs + (fim - inicio) * MS_POR_MINUTO } : null
}

/** O lado maior do que ficou fora da diária, com os minutos que se pagam dele. */
function foraDela(turno: DiaTrabalhado, diaria: IntervaloTrabalhado, trabalhadoMin: number): DiaTrabalhado[] {
  const { inicioMs, fimMs } = turno
  const antes = diaria.inicioMs - inicioMs > fimMs - diaria.fimMs
  const lado = antes ? { fimMs: Math.min(fimMs, diaria.inicioMs) } : { inicioMs: Math.max(inicioMs, diaria.fimMs) }
  return trabalhadoMin > 0 ? [{ ...turno, ...lado, trabalhadoMin }] : []
}

function semADiaria(turnos: readonly DiaTrabalhado[], diaria: IntervaloTrabalhado, emFolga: EmFolga) {
  const comum = ({ inicioMs, fimMs }: DiaTrabalhado) => sobreposicao(inicioMs, fimMs, diaria.inicioMs, diaria.fimMs)
  // Quem bateu a saída para almoçar fez a diária em dois turnos.
  const dela = turnos.filter(turno => comum(turno) * 2 > turno.fimMs - turno.inicioMs)
  return turnos.flatMap(turno => {
    const minutos = Math.floor(comum(turno) / MS_POR_MINUTO)
    if (!minutos) return turno
    if (!dela.includes(turno)) return foraDela(turno, diaria, minutosTrabalhadosEm(turno) - minutos)
    if (turno !== dela.at(-1)) return []
    // Quem chega antes e sai antes fez as horas combinadas: só é extra o que passa da duração da diária.
    const inteiro = { ...turno, inicioMs: dela[0]!.inicioMs }
    const passou = foraDela(inteiro, diaria, minutosDoIntervalo(inteiro) - minutosDoIntervalo(diaria))
    // Na folga não há outra jornada de que descontar o que passou.
    return emFolga(turno.dia) ? passou.map(resto => ({ ...resto, dobra: true as const })) : passou
  })
}

export const horasDaJornada = (escala: JornadaComPrevisto, dia: Dia): IntervaloTrabalhado | null =>
  horasDaDiaria({ data: dia, horario: horarioDaJornada(jornadaComHorario(escala, dia)) })

/**
 * De uma diária sem horário num dia de trabalho, só se sabe que não é ela o que se fez nas horas da jornada, nem as duas horas
 * que a lei deixa passar delas.
 */
function soAJornada(turno: DiaTrabalhado, jornada: IntervaloTrabalhado): DiaTrabalhado[] {
  const comum = sobreposicao(turno.inicioMs, turno.fimMs, jornada.inicioMs, jornada.fimMs)
  const passou = minutosDoIntervalo(turno) - Math.floor(comum / MS_POR_MINUTO)
  if (!comum) return []
  if (passou <= LIMITE_DIARIO_DE_EXTRA_MIN) return [turno]
  const inicioMs = Math.max(turno.inicioMs, jornada.inicioMs)
  const fimMs = Math.min(turno.fimMs, jornada.fimMs)
  return [{ ...turno, inicioMs, fimMs, trabalhadoMin: Math.max(0, minutosTrabalhadosEm(turno) - passou) }]
}

function semADiariaSemHorario(
  turnos: readonly DiaTrabalhado[],
  dia: Dia,
  emFolga: EmFolga,
  escala: JornadaComPrevisto,
): DiaTrabalhado[] {
  // Nos dias de antes, ou de depois, do emprego não há jornada dele.
  if (emFolga(dia) || ehFreelancer({ tipoJornada: jornadaNaData(escala, dia).tipoJornada }))
    return turnos.filter(turno => turno.dia !== dia)
  const jornada = horasDaJornada(escala, dia)
  return jornada ? turnos.flatMap(turno => (turno.dia === dia ? soAJornada(turno, jornada) : turno)) : [...turnos]
}

/** Os turnos que a folha paga: as horas que um empregado recebe como diária não viram também extra nem noturno. */
export const semAsDiarias = (
  turnos: readonly DiaTrabalhado[],
  diarias: readonly Diaria[],
  emFolga: EmFolga,
  escala: JornadaComPrevisto,
): DiaTrabalhado[] =>
  diarias.reduce<DiaTrabalhado[]>(
    (restam, diaria) => {
      const horas = horasDaDiaria(diaria)
      return horas ? semADiaria(restam, horas, emFolga) : semADiariaSemHorario(restam, diaria.data, emFolga, escala)
    },
    [...turnos],
  )

import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { intervaloPadraoDaJornada } from '@/ponto/intervaloDaJornada'
import { ESCALA_ESPECIAL, FOLGAS_DA_ESCALA_SEMANAL, familiaDaEscala, trabalhaNoCiclo } from './familiaDaEscala'
import type { Lotacao } from './tipos'

type Jornada = Pick<Lotacao, 'tipoJornada' | 'diaBase' | 'diasFolga' | 'diasAjustados'>

/** Os dias da semana em que a escala folga: os declarados, ou os do próprio tipo. */
export const folgasDoPadrao = ({ tipoJornada, diasFolga }: Jornada): readonly number[] =>
  diasFolga?.length ? diasFolga : (FOLGAS_DA_ESCALA_SEMANAL[(tipoJornada ?? '').trim()] ?? [])

/** A escala não diz que dias se trabalha: falta o começo do ciclo, faltam as folgas, ou o nome não se conhece. */
export function escalaSemRegra(jornada: Jornada): boolean {
  const { familia, tipo } = familiaDaEscala(jornada.tipoJornada)
  if (familia === 'ciclo') return trabalhaNoCiclo('2000-01-01', tipo, jornada.diaBase) === null
  if (tipo === ESCALA_ESPECIAL) return !jornada.diasFolga?.length
  return familia !== 'semanal'
}

/** Um dia mudado à mão vale mais que a escala; sem regra, todo dia é de trabalho. */
export function folgaPelaEscala(dia: Dia, jornada: Jornada): boolean {
  const ajustado = jornada.diasAjustados?.find(({ data }) => data === dia)
  if (ajustado) return !ajustado.trabalha
  const noCiclo = trabalhaNoCiclo(dia, jornada.tipoJornada ?? '', jornada.diaBase)
  return noCiclo === null ? folgasDoPadrao(jornada).includes(diaDaSemana(dia)) : !noCiclo
}

/** Quem cumpre escala semanal folga no feriado; o plantão só quando o posto fecha. */
export const folgaNoFeriado = (
  tipoJornada: string | undefined,
  { postoFechaNoFeriado }: { postoFechaNoFeriado?: boolean } = {},
): boolean => postoFechaNoFeriado === true || familiaDaEscala(tipoJornada).familia === 'semanal'

export function minutosDoHorario(horario: string | null | undefined): number | null {
  const [, hora, minuto] = (/^(\d{2}):(\d{2})$/.exec(horario ?? '') ?? []).map(Number)
  return hora !== undefined && minuto !== undefined && hora < 24 && minuto < 60 ? hora * 60 + minuto : null
}

export interface CargaDaEscala {
  minutos: number
  origem: 'horario-da-escala' | 'tipo-de-jornada'
}

const UM_DIA = 24 * 60
const CARGA_DO_TIPO: Readonly<Record<string, number>> = { '5x2': 528, '44h semanais': 528, '6x1': 440 }
const CARGA_PADRAO = 480

/** Quanto se trabalha num dia desta escala. */
export function cargaDaEscala({
  tipoJornada,
  horaEntrada,
  horaSaida,
  intervaloMin,
}: Pick<Lotacao, 'tipoJornada' | 'horaEntrada' | 'horaSaida' | 'intervaloMin'>): CargaDaEscala {
  const entrada = minutosDoHorario(horaEntrada)
  const saida = minutosDoHorario(horaSaida)
  if (entrada !== null && saida !== null) {
    // Entrada igual à saída são 24 horas; saída antes da entrada é no dia seguinte.
    const presenca = ((saida - entrada + UM_DIA - 1) % UM_DIA) + 1
    const intervalo = intervaloMin ?? intervaloPadraoDaJornada(presenca)
    return { minutos: Math.max(0, presenca - intervalo), origem: 'horario-da-escala' }
  }
  const { tipo, horasDoPlantao } = familiaDaEscala(tipoJornada)
  const minutos = horasDoPlantao ? horasDoPlantao * 60 : (CARGA_DO_TIPO[tipo] ?? CARGA_PADRAO)
  return { minutos, origem: 'tipo-de-jornada' }
}

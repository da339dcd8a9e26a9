import { diaDaSemana, ehDiaIso } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA } from '@/escalas/jornada/diasDaEscalaSemanal'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { horarioDosMinutos, MINUTOS_DO_DIA, minutosNoturnos } from '@/escalas/jornada/horas'
import type { ParametrosNoturno } from '@/folha/adicionais/adicionalNoturno'

export { MINUTOS_DO_DIA }

export const lerHora = (texto: unknown): number | null => (typeof texto === 'string' ? minutosDoHorario(texto) : null)

export const minutosComoHora = (minutos: number): string => horarioDosMinutos(Math.round(minutos))

/** Quando sai à hora em que entrou, são 24 horas; nulo sem um dos dois horários. */
export function duracaoDoTurno(inicio: unknown, fim: unknown): number | null {
  const de = lerHora(inicio)
  const ate = lerHora(fim)
  return de === null || ate === null ? null : (ate - de + MINUTOS_DO_DIA) % MINUTOS_DO_DIA || MINUTOS_DO_DIA
}

export function minutosNoturnosDoTurno(
  inicio: unknown,
  fim: unknown,
  { inicioMin, fimMin }: Pick<ParametrosNoturno, 'inicioMin' | 'fimMin'>,
): number {
  const duracao = duracaoDoTurno(inicio, fim)
  return duracao === null ? 0 : minutosNoturnos(lerHora(inicio)!, duracao, inicioMin, fimMin)
}

/** "8 h", "7h30". */
export function horasComoSeDiz(minutos: number): string {
  const total = Math.round(minutos)
  const resto = total % 60
  return resto ? `${Math.floor(total / 60)}h${String(resto).padStart(2, '0')}` : `${total / 60} h`
}

export const diasDaSemanaValidos = (lista: unknown): number[] =>
  Array.isArray(lista) ? DIAS_DA_SEMANA.filter(dia => lista.includes(dia)) : []

/** Quantas das datas, sem repetir, caem num dos dias da semana. */
export const feriadosNosDias = (datas: readonly unknown[], diasDaSemana: readonly number[]): number =>
  [...new Set(datas)].filter(data => ehDiaIso(data) && diasDaSemana.includes(diaDaSemana(data))).length

/** "07:00 às 19:00": o turno com que o papel e os slides mostram o posto. */
export const turnoPorExtenso = (inicio = '', fim = ''): string =>
  inicio && fim ? (inicio === fim ? '24 horas' : `${inicio} às ${fim}`) : ''

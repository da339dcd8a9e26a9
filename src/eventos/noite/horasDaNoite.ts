import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { horaDoInstante, instanteNoFuso } from '@/data/calendario/fuso'
import type { Evento } from '../tipos'

const MS_POR_HORA = 3_600_000
/** Quantas horas antes da apresentação a porta já deixa entrar. */
const HORAS_ANTES_DO_CHECKIN = 4
const HORAS_SEM_FIM = 6

type Horarios = Partial<Pick<Evento, 'data' | 'horaChegada' | 'horaInicio' | 'horaFim'>>

/** O instante de uma hora "HH:MM" num dia do negócio; nulo quando um dos dois não se lê. */
export function instanteDaHora(dia: unknown, hora: unknown): number | null {
  const partes = /^(\d{2}):(\d{2})/.exec(String(hora ?? ''))
  if (!ehDiaIso(dia) || !partes || Number(partes[1]) > 23 || Number(partes[2]) > 59) return null
  const [ano, mes, diaDoMes] = dia.split('-').map(Number) as [number, number, number]
  return instanteNoFuso(ano, mes, diaDoMes, Number(partes[1]), Number(partes[2])).getTime()
}

/** Quando a equipe se apresenta: a hora da chegada, senão a do início. */
export const horaDaApresentacao = ({ horaChegada, horaInicio }: Horarios): string => horaChegada || horaInicio || ''

/** O fim da noite, que costuma cair no dia seguinte; sem hora marcada, seis horas de trabalho, ou as quatro da manhã. */
export function fimPrevistoDoEvento({ data, horaInicio, horaFim }: Horarios): number | null {
  if (!ehDiaIso(data)) return null
  if (horaFim) return instanteDaHora(horaInicio && horaFim <= horaInicio ? somarDias(data, 1) : data, horaFim)
  if (!horaInicio) return instanteDaHora(somarDias(data, 1), '04:00')
  const inicio = instanteDaHora(data, horaInicio)
  return inicio === null ? null : inicio + HORAS_SEM_FIM * MS_POR_HORA
}

/** Se a porta já recebe a equipe, e desde quando. */
export function janelaDoCheckin(
  evento: Horarios,
  agora: number,
  hoje: Dia,
): { aberta: boolean; abreHHMM: string | null } {
  const apresentacao = instanteDaHora(evento.data, horaDaApresentacao(evento))
  if (apresentacao === null || evento.data! < hoje) return { aberta: true, abreHHMM: null }
  const abre = apresentacao - HORAS_ANTES_DO_CHECKIN * MS_POR_HORA
  return { aberta: agora >= abre, abreHHMM: horaDoInstante(abre) }
}

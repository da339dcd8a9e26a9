import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { horaDoInstante, instanteDoDia } from '@/data/calendario/fuso'
import type { Evento } from '../tipos'

const MS_POR_HORA = 3_600_000
const MEIO_DIA_MS = 12 * MS_POR_HORA
/** Quantas horas antes da apresentação a porta já deixa entrar. */
const HORAS_ANTES_DO_CHECKIN = 4
const HORAS_SEM_FIM = 6

type Horarios = Partial<Pick<Evento, 'data' | 'horaChegada' | 'horaInicio' | 'horaFim'>>

/** O instante de uma hora "HH:MM" num dia do negócio; nulo quando um dos dois não se lê. */
export function instanteDaHora(dia: unknown, hora: unknown): number | null {
  const partes = /^(\d{2}):(\d{2})/.exec(String(hora ?? ''))
  if (!ehDiaIso(dia) || !partes || Number(partes[1]) > 23 || Number(partes[2]) > 59) return null
  return instanteDoDia(dia, Number(partes[1]) * 60 + Number(partes[2]))
}

/** Quando a equipe se apresenta: a hora da chegada, senão a do início. */
export const horaDaApresentacao = ({ horaChegada, horaInicio }: Horarios): string => horaChegada || horaInicio || ''

/**
 * À hora em que a equipe se apresentava já estava encerrada, ou cancelada: foi desmarcada em cima da hora, e encerra-se, ainda que só
 * de manhã, para pagar a quem já tinha vindo. Os outros não faltaram.
 */
export function dispensouAEquipe(
  evento: Horarios & Partial<Pick<Evento, 'encerradoEm' | 'historicoEncerramentos'>>,
): boolean {
  const chegada = instanteDaHora(evento.data, horaDaApresentacao(evento))
  const jaEra = (em: string | null | undefined) => chegada !== null && !!em && Date.parse(em) < chegada
  const reaberta = evento.historicoEncerramentos ?? []
  return (
    jaEra(evento.encerradoEm) ||
    reaberta.some(({ encerradoEm, reabertoEm }) => jaEra(encerradoEm) && !jaEra(reabertoEm))
  )
}

/** A festa que abre depois da meia-noite, com a equipe lá desde a véspera, é da noite em que a equipe chega. */
function diaDoInicio(data: Dia, { horaChegada, horaInicio }: Horarios): Dia {
  const chegada = instanteDaHora(data, horaChegada)
  const inicio = instanteDaHora(data, horaInicio)
  const soNoDiaSeguinte = chegada !== null && inicio !== null && chegada - inicio > MEIO_DIA_MS
  return soNoDiaSeguinte ? somarDias(data, 1) : data
}

/** O fim da noite, que costuma cair no dia seguinte; sem hora marcada, seis horas de trabalho, ou as quatro da manhã. */
export function fimPrevistoDoEvento(evento: Horarios): number | null {
  const { data, horaInicio, horaFim } = evento
  if (!ehDiaIso(data)) return null
  const dia = diaDoInicio(data, evento)
  if (horaFim) return instanteDaHora(horaInicio && horaFim <= horaInicio ? somarDias(dia, 1) : dia, horaFim)
  if (!horaInicio) return instanteDaHora(somarDias(data, 1), '04:00')
  const inicio = instanteDaHora(dia, horaInicio)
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

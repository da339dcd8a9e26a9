import { paraMs, partesNoFuso } from '@/data/calendario/fuso'
import type { TipoDeEnvio } from '@/data/salas/aviso'

const MS_POR_MINUTO = 60_000
const VINTE_E_QUATRO_HORAS_MS = 24 * 60 * MS_POR_MINUTO

export interface JanelaDoCliente {
  aberta: boolean
  restanteMs: number
}

/** O número oficial só manda texto livre a quem escreveu nas últimas 24 horas. */
export function janelaDoCliente(janelaClienteEm: unknown, agoraMs: number): JanelaDoCliente {
  const inicio = paraMs(janelaClienteEm)
  const restanteMs = inicio === null ? 0 : Math.max(0, inicio + VINTE_E_QUATRO_HORAS_MS - agoraMs)
  return { aberta: restanteMs > 0, restanteMs }
}

export function duracaoCurta(ms: number): string {
  const minutos = Math.floor(ms / MS_POR_MINUTO)
  const horas = Math.floor(minutos / 60)
  return horas ? `${horas}h ${minutos % 60}min` : `${minutos}min`
}

interface Horario {
  abre: number
  fecha: number
}

/** Entre que horas, no relógio do negócio, cada tipo de mensagem sai sozinho; nulo é a qualquer hora. */
export const JanelaDeEnvio: Readonly<Record<TipoDeEnvio, Horario | null>> = {
  massa: { abre: 8, fecha: 21 },
  transacional: { abre: 7, fecha: 21 },
  critica: null,
}

const horarioDo = (tipo: string): Horario | null =>
  Object.hasOwn(JanelaDeEnvio, tipo) ? JanelaDeEnvio[tipo as TipoDeEnvio] : JanelaDeEnvio.massa

/** As horas em que a fila deste tipo para. */
export function silencioDaJanela(tipo: string): { inicioH: number; fimH: number } | null {
  const horario = horarioDo(tipo)
  return horario && { inicioH: horario.fecha, fimH: horario.abre }
}

export function podeSairAgora(tipo: string, agora: Date | number): boolean {
  const horario = horarioDo(tipo)
  const { hora } = partesNoFuso(agora)
  return !horario || (hora >= horario.abre && hora < horario.fecha)
}

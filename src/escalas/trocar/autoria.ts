/*
 * Stamps an action with the logged-in user and the current time, and throws when there is no uid.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { usuarioAtual } from '@/sessao/atual'
import type { Autoria } from '../tipos'

export function autoriaDeAgora(paraQue: string): Autoria {
  const usuario = usuarioAtual()
  if (!usuario?.uid) throw new Error(`Não sei quem está logado — saia e entre de novo para ${paraQue}.`)
  return { ...usuario, em: agoraEmISO() }
}

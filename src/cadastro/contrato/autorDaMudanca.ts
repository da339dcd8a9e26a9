/*
 * Stamps a contract change with the current user and time; without a user, both por and porNome
 * are null.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { usuarioAtual } from '@/sessao/atual'
import type { AutorDaMudanca } from './registrarMudanca'

export function autorDaMudanca(): AutorDaMudanca {
  const { uid: por = null, nome: porNome = null } = usuarioAtual() ?? {}
  return { por, porNome, em: agoraEmISO() }
}

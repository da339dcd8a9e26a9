import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { abreTela } from '../conversas/visibilidade'
import type { GrupoDoWhatsAppQr, ResponsaveisDaConexao } from './tipos'

export const ehAdmin = (quem: Ator): boolean => temPapel(quem, 'Admin')
export const abreOEscritorio = (quem: Ator): boolean => abreTela(quem, 'whatsapp-qr')

/** Quem saiu do escritório pode ter ficado com a marca, que já não se lhe vê. */
export const podeCriarGrupo = (quem: Ator): boolean =>
  ehAdmin(quem) ||
  (quem.role !== null && papeisDaEquipe.includes(quem.role) && !!quem.perfil?.permissoes?.criaGruposWhatsapp)

/** Os grupos de que esta pessoa cuida: os das diárias, só se também cuida de eventos. */
export function tiposDeGrupo(quem: Ator): GrupoDoWhatsAppQr['tipo'][] {
  if (!podeCriarGrupo(quem)) return []
  return abreTela(quem, 'eventos') ? ['trabalho', 'vagas'] : ['trabalho']
}

/** Quem pode ser escolhido para cuidar da conexão. */
export const podeCuidar = (quem: Ator): boolean => ehAdmin(quem) || abreOEscritorio(quem)

/** Enquanto ninguém foi escolhido, a conexão é de qualquer administrador; depois, só dos escolhidos. */
export const cuidaDaConexao = (quem: Ator, lista: Pick<ResponsaveisDaConexao, 'uids'> | null | undefined): boolean =>
  lista?.uids.length ? lista.uids.includes(quem.uid) && podeCuidar(quem) : ehAdmin(quem)

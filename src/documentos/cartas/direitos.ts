/*
 * Decides who may issue letters and who may cancel or send them. Both rights start from the same
 * two checks, on reading the collection and opening the screen, and then differ by one action.
 */
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { podeAbrir } from '@/sessao/permissoes/decidir'

const veCartas = (quem: Ator): boolean =>
  leColecaoInteira('cartas_apresentacao', quem) &&
  podeAbrir(quem.role, 'cartas-apresentacao', quem.permissoes, quem.isSuperAdmin)

export const podeEmitirCartas = (quem: Ator): boolean => veCartas(quem) && atorPode(quem, 'inserir')

/** Cancelar e mandar ao cliente. */
export const podeMexerNasCartas = (quem: Ator): boolean => veCartas(quem) && atorPode(quem, 'editar')

import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem, deleteItem } from '@/data/gravacao/itens'
import type { Grupo } from '@/sessao/tipos'
import { mudarPerfis } from '../pessoas/mudarPerfis'
import { ehOPrincipal, ficariaRebaixado, type Membro, recebeONivel, sairDoGrupo } from './membros'
import { grupoParaGravar, nivelQueFica, type RascunhoDeGrupo } from './rascunho'

export interface GrupoGravado {
  aplicados: number
  /** Admins que o nível do grupo rebaixaria, e que ficaram como estavam. */
  poupados: number
}

export async function gravarGrupo(
  grupo: Grupo | null,
  rascunho: RascunhoDeGrupo,
  salvo: RascunhoDeGrupo,
  membros: readonly Membro[],
): Promise<GrupoGravado> {
  const dados = grupoParaGravar(rascunho)
  if (grupo) await gravarEdicao('grupos', grupo.id, grupoParaGravar(salvo), dados)
  else await addItem('grupos', dados)
  const nivel = nivelQueFica(grupo, rascunho, salvo) || null
  const principais = grupo && nivel ? membros.filter(m => ehOPrincipal(m, grupo.id)) : []
  const aMudar = principais.filter(m => recebeONivel(m, nivel))
  await mudarPerfis(aMudar, () => ({ role: nivel }))
  return { aplicados: aMudar.length, poupados: principais.filter(m => ficariaRebaixado(m, nivel)).length }
}

/** Os membros saem antes: um grupo que sumisse com eles dentro lhes deixaria o acesso sem os limites dele. */
export async function excluirGrupo(grupoId: string, membros: readonly Membro[]): Promise<void> {
  await mudarPerfis(membros, membro => sairDoGrupo(membro, grupoId))
  await deleteItem('grupos', grupoId)
}

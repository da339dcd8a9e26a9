import { addItem, deleteItem, updateItem } from '../../data/gravacao/itens'
import { gravarEmLote } from '../../data/gravacao/lote'
import type { Grupo } from '../tipos'
import { ehOPrincipal, ficariaRebaixado, type Membro, recebeONivel, sairDoGrupo } from './membros'
import { grupoParaGravar, type RascunhoDeGrupo } from './rascunho'

const POR_LOTE = 100

/** Muda muitos perfis; uma falha no meio conserva os que já foram, e diz quantos. */
async function mudarMembros(membros: readonly Membro[], mudanca: (membro: Membro) => object): Promise<void> {
  for (let feitos = 0; feitos < membros.length; feitos += POR_LOTE) {
    const lote = membros.slice(feitos, feitos + POR_LOTE)
    try {
      await gravarEmLote(lote.map(m => ({ name: 'usuarios', id: m.id, data: mudanca(m), atualizar: true })))
    } catch (erro) {
      if (!feitos) throw erro
      throw new Error(`Mudei ${feitos} de ${membros.length} membros; o resto não. Tente de novo.`, { cause: erro })
    }
  }
}

export interface GrupoGravado {
  aplicados: number
  /** Admins que o nível do grupo rebaixaria, e que ficaram como estavam. */
  poupados: number
}

export async function gravarGrupo(
  grupo: Grupo | null,
  rascunho: RascunhoDeGrupo,
  membros: readonly Membro[],
): Promise<GrupoGravado> {
  const dados = grupoParaGravar(rascunho)
  if (grupo) await updateItem('grupos', grupo.id, dados)
  else await addItem('grupos', dados)
  const nivel = dados.role
  const principais = grupo && nivel ? membros.filter(m => ehOPrincipal(m, grupo.id)) : []
  const aMudar = principais.filter(m => recebeONivel(m, nivel))
  await mudarMembros(aMudar, () => ({ role: nivel }))
  return { aplicados: aMudar.length, poupados: principais.filter(m => ficariaRebaixado(m, nivel)).length }
}

/** Os membros saem antes: um grupo que sumisse com eles dentro lhes deixaria o acesso sem os limites dele. */
export async function excluirGrupo(grupoId: string, membros: readonly Membro[]): Promise<void> {
  await mudarMembros(membros, membro => sairDoGrupo(membro, grupoId))
  await deleteItem('grupos', grupoId)
}

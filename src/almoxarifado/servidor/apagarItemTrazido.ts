import type { Transacao } from '@nuvem/servidor/banco'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import { idDoItemTrazido } from '../saldos/estoqueAntigo'
import type { MovimentoDoAlmoxarifado } from '../tiposDoMaterial'

/** O item em que um registro do estoque antigo se tornou, com o saldo e os movimentos; sem ter sido trazido, nada. */
export async function apagarItemTrazido(t: Transacao, ator: Ator, estoqueId: string): Promise<void> {
  const raiz = `orgs/${ator.orgId}`
  const itemId = idDoItemTrazido(estoqueId)
  const item = await t.ler(`${raiz}/almox_itens/${itemId}`)
  if (!item) return
  const movimentosDe = (campo: 'itemId' | 'documentoId', valor: string) =>
    t.buscar<MovimentoDoAlmoxarifado>(`${raiz}/almox_movimentos`, { filtros: [[campo, '==', valor]] })
  const dele = await movimentosDe('itemId', itemId)
  for (const { id } of dele) t.apagar(`${raiz}/almox_movimentos/${id}`)
  for (const documentoId of new Set(dele.map(movimento => movimento.documentoId))) {
    const doDocumento = await movimentosDe('documentoId', documentoId)
    // O que moveu também outro material continua a ser o papel dele.
    if (doDocumento.some(movimento => movimento.itemId !== itemId)) continue
    t.apagar(`${raiz}/almox_documentos/${documentoId}`)
    t.apagar(`${raiz}/almox_assinaturas/${documentoId}`)
  }
  t.apagar(`${raiz}/almox_saldos/${itemId}`)
  t.apagar(`${raiz}/almox_itens/${itemId}`)
  anotarNaTrilha(t, ator, { acao: 'exclusao', colecao: 'almox_itens', docId: itemId, antes: item, depois: null })
}

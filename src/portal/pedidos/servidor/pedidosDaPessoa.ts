import type { QuemPedeNoPortal } from '../../meu/servidor/quemPede'
import { lerPedidosDoPortal } from '../fila'
import { COLECAO_PORTAL_PEDIDOS, type PedidoDoPortal } from '../tipos'

const MAXIMO = 100

/** Os últimos pedidos de quem está no portal, do mais novo ao mais antigo. */
export async function pedidosDaPessoa({
  contexto,
  ambiente,
  ficha,
}: QuemPedeNoPortal): Promise<{ pedidos: PedidoDoPortal[]; haMais: boolean }> {
  const lidos = await contexto.banco.buscar<PedidoDoPortal>(`orgs/${ambiente}/${COLECAO_PORTAL_PEDIDOS}`, {
    filtros: [['funcionarioId', '==', ficha.id]],
    ordem: [['criadoEm', 'desc']],
    limite: MAXIMO + 1,
  })
  return { pedidos: lerPedidosDoPortal(lidos.slice(0, MAXIMO)), haMais: lidos.length > MAXIMO }
}

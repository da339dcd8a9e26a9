import type { Dia } from '@/data/calendario/dias'
import type { ItemAFaturar, PedidoDeEmissao } from './tipos'

export function pedidoDeEmissao(
  item: ItemAFaturar,
  justificativa?: string,
  dataVencimento?: Dia,
): { pedido: PedidoDeEmissao } | { pulada: string } {
  const { origem, medicaoId, contratoId, competencia, faturaPrevistaId: faturaId } = item
  if (origem === 'evento') return { pulada: 'Evento: fature no Financeiro dos Eventos.' }
  if (item.situacao === 'bloqueado') return { pulada: item.motivos.join('; ') }
  const escolhas = { ...(justificativa && { justificativa }), ...(dataVencimento && { dataVencimento }) }
  if (origem === 'avulsa' && faturaId) return { pedido: { tipo: 'prevista', faturaId, ...escolhas } }
  if (origem === 'medicao')
    return medicaoId
      ? { pedido: { tipo: 'medicao', medicaoId, ...escolhas } }
      : { pulada: 'A linha da medição veio sem a medição — recarregue a página.' }
  return contratoId
    ? { pedido: { tipo: 'contrato', contratoId, competencia, ...escolhas } }
    : { pulada: 'A linha veio sem o contrato — recarregue a página.' }
}

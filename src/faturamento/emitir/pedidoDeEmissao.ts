import type { ItemAFaturar, PedidoDeEmissao } from './tipos'

export function pedidoDeEmissao(
  item: ItemAFaturar,
  justificativa?: string,
): { pedido: PedidoDeEmissao } | { pulada: string } {
  const { origem, medicaoId, contratoId, competencia, faturaPrevistaId: faturaId } = item
  if (origem === 'evento') return { pulada: 'Evento: fature no Financeiro dos Eventos.' }
  if (item.situacao === 'bloqueado') return { pulada: item.motivos.join('; ') }
  const liberacao = justificativa ? { justificativa } : {}
  if (origem === 'avulsa' && faturaId) return { pedido: { tipo: 'prevista', faturaId, ...liberacao } }
  if (origem === 'medicao')
    return medicaoId
      ? { pedido: { tipo: 'medicao', medicaoId, ...liberacao } }
      : { pulada: 'A linha da medição veio sem a medição — recarregue a página.' }
  return contratoId
    ? { pedido: { tipo: 'contrato', contratoId, competencia, ...liberacao } }
    : { pulada: 'A linha veio sem o contrato — recarregue a página.' }
}

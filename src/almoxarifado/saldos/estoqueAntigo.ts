import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'

/** Coleção `estoque`: o registro de material de antes do almoxarifado. */
export interface EstoqueAntigo {
  id: string
  nome?: string
  quantidade?: number
  unidade?: string
  status?: string
}

/** O item do almoxarifado em que o antigo se torna. */
export const idDoItemTrazido = (estoqueId: string): string => `legado_${estoqueId}`

/** Os que ainda não vieram para o almoxarifado. */
export function estoqueATrazer<E extends Pick<EstoqueAntigo, 'id' | 'status'>>(
  antigos: readonly E[],
  itens: readonly Pick<ItemDoAlmoxarifado, 'id' | 'saldoAberturaDocId'>[],
): E[] {
  const trazidos = new Set(itens.filter(({ saldoAberturaDocId }) => saldoAberturaDocId).map(({ id }) => id))
  return antigos.filter(({ id, status }) => status !== 'Inativo' && !trazidos.has(idDoItemTrazido(id)))
}

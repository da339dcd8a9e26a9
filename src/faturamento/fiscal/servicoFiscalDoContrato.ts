/*
 * Finds a contract's service in the catalogue, trying the post's address before the contract
 * itself.
 */
import type { Contrato } from '../tipos'
import type { ServicoFiscal, ServicosFiscais } from './tipos'

/** O do endereço do posto; senão, o do contrato. */
export function servicoFiscalDoContrato(
  contrato: Contrato | undefined,
  config: Pick<ServicosFiscais, 'servicos'> | null,
  postoId: string | null = null,
): ServicoFiscal | null {
  const doCatalogo = (id: string | null | undefined) => config?.servicos.find(servico => id && servico.id === id)
  const endereco = contrato?.enderecos?.find(um => postoId && um.postoId === postoId)
  // An id the catalogue does not have counts as unset, so the search moves on to the contract's.
  return doCatalogo(endereco?.servicoId) ?? doCatalogo(contrato?.fiscal?.servicoId) ?? null
}

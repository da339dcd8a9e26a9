/*
 * Reads the organisation's links and keeps the uids whose link is valid now, covers the company
 * and is responsavel; the list may be empty.
 */
import type { Leitor } from '@/data/contador/servidor/publicados'
import { type AcessoDoContador, VINCULOS } from '../../tipos'
import { responsaveisPela } from '../vinculo'

/** Os uids dos que respondem pela empresa agora. */
export async function responsaveisDaEmpresa(leitor: Leitor, orgId: string, empresaId: string): Promise<string[]> {
  const vinculos = await leitor.buscar<AcessoDoContador>(`orgs/${orgId}/${VINCULOS}`)
  return responsaveisPela(vinculos, empresaId, Date.now()).map(({ uid }) => uid)
}

import { normalizarTexto } from '@/data/texto/basico'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import type { Posto } from '../tipos'

/** Cada cliente tem a sua "Portaria Principal": só com o nome dele se sabe de qual se fala. */
export const postoComCliente = (posto: string, cliente: string | null | undefined): string =>
  posto && cliente && !normalizarTexto(posto).includes(normalizarTexto(cliente)) ? `${posto} · ${cliente}` : posto

/** Os postos que um filtro oferece. */
export function opcoesDosPostos(
  postos: readonly Pick<Posto, 'id' | 'nome' | 'clienteId'>[],
  clientes: readonly { id: string; nome?: string }[],
): OpcaoDeFiltro[] {
  const nomes = new Map(clientes.map(({ id, nome }) => [id, nome]))
  return postos.map(({ id, nome, clienteId }) => ({ id, nome: postoComCliente(nome, nomes.get(clienteId)) }))
}

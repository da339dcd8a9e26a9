import type { Filtro } from '@nuvem/comum/consulta'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import type { Cliente } from '@/cadastro/tipos'
import { limparDocumento } from '@/data/texto/documento'
import { leituraDe } from '@/sessao/permissoes/ator'

/**
 * Quem contrata noites tem um cadastro à parte: é o mesmo cliente quando o CNPJ é o mesmo. Nulo quando ele não contrata
 * nenhuma.
 */
export async function noitesDoCliente(
  { banco, ator }: Pick<Contexto, 'banco' | 'ator'>,
  clienteId: string,
): Promise<Filtro[] | null> {
  const raiz = `orgs/${ator.orgId}`
  const [cliente, contratantes] = await Promise.all([
    banco.ler<Cliente>(`${raiz}/clientes/${clienteId}`),
    banco.buscar<ClienteDeEvento>(`${raiz}/eventos_clientes`),
  ])
  const cnpj = limparDocumento(cliente?.cnpj)
  const seus = contratantes.filter(contratante => cnpj && limparDocumento(contratante.cnpj) === cnpj)
  return seus.length ? [['clienteId', 'in', seus.map(({ id }) => id)], ...leituraDe('eventos').linhas(ator)] : null
}

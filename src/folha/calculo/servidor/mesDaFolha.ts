/*
 * Loads a month's payroll records from the database and builds the calculation context from them.
 * The order matters: the period of punches to read depends on `fechadas`, so the lists must be
 * complete before the punches are fetched.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { lerPontoDeTodos } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import { type ContextoDaFolha, type MesPedido, montadorDoContexto } from '../contexto'
import { buscasDaFolha, periodoDoPonto, type RegistrosDaFolha } from '../registrosDaFolha'

/** O mesmo contexto que a página monta, sem os limites de quem pediu e com a base legal do ambiente. */
export async function lerMesDaFolha(banco: Banco, ambiente: string, pedido: MesPedido): Promise<ContextoDaFolha> {
  const listas: Record<string, unknown[]> = {}
  for (const [nome, { colecao, filtros }] of Object.entries(buscasDaFolha(pedido.competencia))) {
    const achados: unknown[] = []
    // Pages are appended one by one, so a collection longer than a page still ends up whole under
    // its search name.
    for await (const pagina of banco.paginas(caminhoDaColecao(ambiente, colecao), { filtros })) achados.push(...pagina)
    listas[nome] = achados
  }
  // Read from a path without the `ambiente`, unlike the lists above.
  listas.biblioteca = await banco.buscar('convencoes')
  const registros = listas as unknown as RegistrosDaFolha
  const ponto = await lerPontoDeTodos(banco, ambiente, periodoDoPonto(pedido.competencia, registros.fechadas))
  return montadorDoContexto()(pedido, registros, ponto, await baseDoAmbiente(banco, ambiente))
}

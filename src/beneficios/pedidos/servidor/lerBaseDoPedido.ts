/*
 * Reads what the calculation of an order needs for one month: it runs the searches
 * `buscasDoPedido` names, keeps each result under the same name, and builds the base from them
 * with today's date and the environment's legal base.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { type BaseDoPedido, buscasDoPedido, montarBaseDoPedido, type RegistrosDoPedido } from '../baseDoPedido'

/** Sem os limites de quem pediu: o pedido cobre a empresa inteira. */
export async function lerBaseDoPedido(banco: Banco, ambiente: string, competencia: Mes): Promise<BaseDoPedido> {
  const listas: Record<string, unknown[]> = {}
  for (const [nome, { colecao, filtros }] of Object.entries(buscasDoPedido(competencia))) {
    // A search that finds nothing still leaves an empty list under its name.
    const achados: unknown[] = []
    for await (const pagina of banco.paginas(caminhoDaColecao(ambiente, colecao), { filtros })) achados.push(...pagina)
    listas[nome] = achados
  }
  return montarBaseDoPedido(listas as unknown as RegistrosDoPedido, hoje(), await baseDoAmbiente(banco, ambiente))
}

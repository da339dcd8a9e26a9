/*
 * Gathers, for one period, the records that the events' titles are built from, through whatever
 * reader `ler` it is handed. Invoices, diárias and companies come first; the remessas and nights
 * are then looked up from the diárias found, so that second step cannot start earlier.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { Ler } from '@/data/leituras/colecoes'
import { juntarTitulos, type PedidoDeTitulos } from '@/financeiro/periodo/buscasDoPeriodo'
import type { EventoEmLista } from '../tipos'
import type { DiariaDeEvento, FaturaDeEvento, RemessaDeEvento } from '../tiposDaNoite'
import { buscasDasDiarias, buscasDosEventos } from './buscasDosEventos'
import type { RegistrosDosEventos } from './titulosDosEventos'

/** De uma vez, no servidor ou na página; nulos quando o período não se lê. */
export async function lerRegistrosDosEventos(ler: Ler, pedido: PedidoDeTitulos): Promise<RegistrosDosEventos | null> {
  const buscas = buscasDosEventos(pedido)
  if (!buscas) return null
  // Each argument is one search; one that is `false` reads nothing and counts as an empty list
  // when the results are joined.
  const lerTodos = async <T extends { id: string }>(colecao: string, ...quais: readonly (Filtro[] | false)[]) =>
    juntarTitulos(await Promise.all(quais.map(filtros => (filtros ? ler<T>(colecao, ...filtros) : []))))
  const [faturas, diarias, empresas] = await Promise.all([
    lerTodos<FaturaDeEvento>('eventos_faturas', ...buscas.faturas),
    lerTodos<DiariaDeEvento>('eventos_diarias', ...buscas.diarias),
    ler('empresas'),
  ])
  // Needs the diárias already read: they decide which remessas and nights to ask for.
  const delas = buscasDasDiarias(diarias)
  const remessas = await lerTodos<RemessaDeEvento>('eventos_remessas', delas.remessas)
  const noites = await lerTodos<EventoEmLista>('eventos_em_lista', delas.noites)
  return { faturas, diarias, remessas, noites, empresas }
}

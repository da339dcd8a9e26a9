import type { Filtro } from '@nuvem/comum/consulta'
import type { Empresa } from '@/cadastro/tipos'
import { juntarTitulos, type PedidoDeTitulos } from '@/financeiro/periodo/buscasDoPeriodo'
import type { EventoEmLista } from '../tipos'
import type { DiariaDeEvento, FaturaDeEvento, RemessaDeEvento } from '../tiposDaNoite'
import { buscasDasDiarias, buscasDosEventos } from './buscasDosEventos'
import type { RegistrosDosEventos } from './titulosDosEventos'

type Buscar = <T extends { id: string }>(colecao: string, filtros: Filtro[]) => Promise<T[]>

/** De uma vez, no servidor ou na página; nulos quando o período não se lê. */
export async function lerRegistrosDosEventos(
  buscar: Buscar,
  pedido: PedidoDeTitulos,
): Promise<RegistrosDosEventos | null> {
  const buscas = buscasDosEventos(pedido)
  if (!buscas) return null
  const ler = async <T extends { id: string }>(colecao: string, ...quais: readonly (Filtro[] | false)[]) =>
    juntarTitulos(await Promise.all(quais.map(filtros => (filtros ? buscar<T>(colecao, filtros) : []))))
  const [faturas, diarias, empresas] = await Promise.all([
    ler<FaturaDeEvento>('eventos_faturas', ...buscas.faturas),
    ler<DiariaDeEvento>('eventos_diarias', ...buscas.diarias),
    buscar<Empresa>('empresas', []),
  ])
  const delas = buscasDasDiarias(diarias)
  const remessas = await ler<RemessaDeEvento>('eventos_remessas', delas.remessas)
  const noites = await ler<EventoEmLista>('eventos_em_lista', delas.noites)
  return { faturas, diarias, remessas, noites, empresas }
}

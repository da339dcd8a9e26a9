/*
 * Gathers the records behind the event titles of a period and hands them to `titulosDosEventos`.
 * Reading goes in two waves: invoices, daily payments, companies and settings together, then the
 * remittances and nights that those daily payments point to. It only needs `buscar` and `ler`, so
 * it works inside or outside a transaction.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Empresa } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { EventoEmLista } from '@/eventos/tipos'
import { juntarTitulos, type PedidoDeTitulos } from '@/financeiro/periodo/buscasDoPeriodo'
import type { DiariaDeEvento, FaturaDeEvento, RemessaDeEvento } from '../../tipos'
import { buscasDasDiarias, buscasDosEventos } from '../buscasDosEventos'
import { type TitulosDosEventos, titulosDosEventos } from '../titulosDosEventos'

/** Do ambiente inteiro: quem responde a uma pessoa limitada recorta antes. */
export async function lerTitulosDosEventos(
  leitor: Pick<Transacao, 'buscar' | 'ler'>,
  orgId: string,
  pedido: PedidoDeTitulos,
  hoje: Dia,
): Promise<TitulosDosEventos> {
  const buscas = buscasDosEventos(pedido)
  // No searches means the requested period could not be understood, so it fails before any read.
  if (!buscas) throw new ErroDaNuvem('invalid-argument', 'O período está ilegível.')
  const raiz = `orgs/${orgId}`
  // Runs several searches on one collection and joins the results through `juntarTitulos`. A
  // search given as `false` counts as an empty result and costs no read.
  const ler = async <T extends { id: string }>(colecao: string, ...quais: readonly (Filtro[] | false)[]) =>
    juntarTitulos(
      await Promise.all(quais.map(filtros => (filtros ? leitor.buscar<T>(`${raiz}/${colecao}`, { filtros }) : []))),
    )
  const [faturas, diarias, empresas, ajustes] = await Promise.all([
    ler<FaturaDeEvento>('eventos_faturas', ...buscas.faturas),
    ler<DiariaDeEvento>('eventos_diarias', ...buscas.diarias),
    leitor.buscar<Empresa>(`${raiz}/empresas`, {}),
    leitor.ler<{ empresaEmissoraId?: string }>(`${raiz}/config/eventos`),
  ])
  // Has to wait for the daily payments, because the filters for the second wave are built from
  // them.
  const delas = buscasDasDiarias(diarias)
  const remessas = await ler<RemessaDeEvento>('eventos_remessas', delas.remessas)
  const noites = await ler<EventoEmLista>('eventos_em_lista', delas.noites)
  const registros = { faturas, diarias, remessas, noites, empresas, empresaEmissoraId: ajustes?.empresaEmissoraId }
  return titulosDosEventos(registros, hoje)
}

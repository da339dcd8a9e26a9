/*
 * Keeps a screen supplied with the event invoices and expenses of a period, following the database
 * live. The invoices and diárias are searched first; the diárias then decide which batches and
 * nights to read, and companies and settings complete the set. Everything is converted in a single
 * memo once all the readings have arrived, so no partial sum is shown.
 */
import { onde } from '@nuvem/cliente/banco'
import type { Filtro } from '@nuvem/comum/consulta'
import { useMemo } from 'react'
import { useHoje } from '@/data/calendario/useHoje'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Registro } from '@/data/leituras/colecoes'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { Fatura } from '@/faturamento/tipos'
import { juntarTitulos, type PedidoDeTitulos } from '@/financeiro/periodo/buscasDoPeriodo'
import { useAuth } from '@/sessao/contexto'
import { limitesDe } from '@/sessao/permissoes/limites'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import type { EventosConfig } from '../tipos'
import type { DiariaDeEvento, FaturaDeEvento } from '../tiposDaNoite'
import { avisoDosEventos } from './avisoDosEventos'
import { buscasDasDiarias, buscasDosEventos } from './buscasDosEventos'
import { titulosDosEventos } from './titulosDosEventos'

/**
 * One shared array, so that empty results keep the same identity between renders and don't set off
 * the memos that depend on them.
 */
const NENHUM: never[] = []

/**
 * A search switched off still calls the hook, on no collection, because React needs the same hooks
 * in the same order on every render.
 */
const useBusca = <T extends Registro>(colecao: string, filtros: Filtro[] | false | undefined) =>
  useColecaoConferida<T>(filtros ? colecao : semColecao, ...(filtros || []).map(filtro => onde(...filtro)))

/**
 * The searches come by position, in the order that buscasDosEventos returns them; changing the
 * order there changes what each name here holds. They are written out one by one since the list is
 * empty when there is no request.
 */
function useFaturas(buscas: readonly (Filtro[] | false)[] = []) {
  const doPeriodo = useBusca<FaturaDeEvento>('eventos_faturas', buscas[0])
  const quitadas = useBusca<FaturaDeEvento>('eventos_faturas', buscas[1])
  const emParte = useBusca<FaturaDeEvento>('eventos_faturas', buscas[2])
  const abertas = useBusca<FaturaDeEvento>('eventos_faturas', buscas[3])
  const faturas = useMemo(
    () => juntarTitulos([doPeriodo.data, quitadas.data, emParte.data, abertas.data]),
    [doPeriodo.data, quitadas.data, emParte.data, abertas.data],
  )
  return { faturas, ...estadoDasLeituras(doPeriodo, quitadas, emParte, abertas) }
}

/**
 * Same scheme as the invoices, with three positions.
 */
function useDiarias(buscas: readonly (Filtro[] | false)[] = []) {
  const doPeriodo = useBusca<DiariaDeEvento>('eventos_diarias', buscas[0])
  const pagas = useBusca<DiariaDeEvento>('eventos_diarias', buscas[1])
  const abertas = useBusca<DiariaDeEvento>('eventos_diarias', buscas[2])
  const diarias = useMemo(
    () => juntarTitulos([doPeriodo.data, pagas.data, abertas.data]),
    [doPeriodo.data, pagas.data, abertas.data],
  )
  return { diarias, ...estadoDasLeituras(doPeriodo, pagas, abertas) }
}

/** Vazios até tudo chegar. Quem soma mostra também o `aviso`, a quem não recebe este dinheiro. */
export function useTitulosDosEventos(pedido: PedidoDeTitulos | null): {
  faturas: Fatura[]
  despesas: Despesa[]
  aviso: string | null
  carregando: boolean
  erro: string | null
} {
  const veValores = usePodeVerValores()
  // Null switches off all the searches below at once, both with no request and for those who can't
  // see values.
  const buscas = pedido && veValores ? buscasDosEventos(pedido) : null
  const hoje = useHoje()
  const dasCasas = useFaturas(buscas?.faturas)
  const daEquipe = useDiarias(buscas?.diarias)
  // While the diárias are still arriving, the list counts as empty, so batches and nights aren't
  // searched from half of it.
  const delas = buscasDasDiarias(daEquipe.carregando ? NENHUM : daEquipe.diarias)
  const remessas = useColecaoConferida(
    delas.remessas ? 'eventos_remessas' : semColecao,
    ...(delas.remessas || []).map(filtro => onde(...filtro)),
  )
  const noites = useColecaoConferida(
    delas.noites ? 'eventos_em_lista' : semColecao,
    ...(delas.noites || []).map(filtro => onde(...filtro)),
  )
  const empresas = useColecaoConferida(buscas ? 'empresas' : semColecao)
  const ajustes = useDoc(buscas ? 'config' : semColecao, 'eventos')
  // The settings pass through `seTiverAcesso`, apart from the others, as not everybody who sees
  // this money can read them.
  const { carregando, erro } = estadoDasLeituras(dasCasas, daEquipe, remessas, noites, empresas, seTiverAcesso(ajustes))
  const empresaEmissoraId = (ajustes.data as EventosConfig | null)?.empresaEmissoraId
  const { ator } = useAuth()
  // An empty list of companies in the limits means no restriction, not that nothing is within
  // reach.
  const soEstasEmpresas = !!ator && limitesDe(ator).empresas.length > 0
  const aviso = avisoDosEventos(ator)
  return useMemo(() => {
    // One reading pending or failed empties both lists, since a total lacking part of its records
    // would look right. The notice doesn't depend on them and is given even so.
    if (carregando || erro) return { faturas: NENHUM, despesas: NENHUM, aviso, carregando, erro }
    const registros = {
      faturas: dasCasas.faturas,
      diarias: daEquipe.diarias,
      remessas: remessas.data,
      noites: noites.data,
      empresas: empresas.data,
      soEstasEmpresas,
      empresaEmissoraId,
    }
    return { ...titulosDosEventos(registros, hoje), aviso, carregando, erro }
  }, [
    aviso,
    carregando,
    erro,
    dasCasas.faturas,
    daEquipe.diarias,
    remessas.data,
    noites.data,
    empresas.data,
    soEstasEmpresas,
    empresaEmissoraId,
    hoje,
  ])
}

/*
 * Reads the period's invoices and expenses in the browser, with the same searches the server uses.
 * Each search has its own subscription slot; the slots are merged per collection, and then the two
 * collections are released together.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Registro } from '@/data/leituras/colecoes'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { Fatura } from '@/faturamento/tipos'
import { type Buscas, buscasDoPeriodo, juntarTitulos, type PedidoDeTitulos } from './buscasDoPeriodo'

/**
 * One shared array, so an empty result keeps its identity between renders and the memos hold.
 */
const NENHUM: never[] = []

/**
 * A search that is off still calls the hook, on `semColecao`.
 */
const useBusca = <T extends Registro>(colecao: string, filtros: Buscas[number] = false) =>
  useColecaoConferida<T>(filtros ? colecao : semColecao, ...(filtros || []).map(filtro => onde(...filtro)))

function useBuscas<T extends Registro>(colecao: string, buscas: Buscas = []) {
  // Hooks need a fixed number of calls, so there are six slots: invoices use up to six and
  // expenses five. A seventh search would be ignored without a new slot.
  const a = useBusca<T>(colecao, buscas[0])
  const b = useBusca<T>(colecao, buscas[1])
  const c = useBusca<T>(colecao, buscas[2])
  const d = useBusca<T>(colecao, buscas[3])
  const e = useBusca<T>(colecao, buscas[4])
  const f = useBusca<T>(colecao, buscas[5])
  const estado = estadoDasLeituras(a, b, c, d, e, f)
  const completo = !estado.carregando && !estado.erro
  const titulos = useMemo(
    () => (completo ? juntarTitulos([a.data, b.data, c.data, d.data, e.data, f.data]) : NENHUM),
    [completo, a.data, b.data, c.data, d.data, e.data, f.data],
  )
  return { titulos, ...estado }
}

/** De todas as empresas que a pessoa alcança. As listas ficam vazias até tudo chegar: ninguém soma pela metade. */
export function useTitulosDoPeriodo(pedido: PedidoDeTitulos | null) {
  const buscas = pedido && buscasDoPeriodo(pedido)
  const aReceber = useBuscas<Fatura>('faturas', buscas?.faturas)
  const aPagar = useBuscas<Despesa>('despesas', buscas?.despesas)
  const { carregando, erro } = estadoDasLeituras(aReceber, aPagar)
  // If one side is late or fails, the other's finished list is withheld too.
  const [faturas, despesas] = carregando || erro ? [NENHUM, NENHUM] : [aReceber.titulos, aPagar.titulos]
  return useMemo<{ faturas: Fatura[]; despesas: Despesa[]; carregando: boolean; erro: string | null }>(
    () => ({ faturas, despesas, carregando, erro }),
    [faturas, despesas, carregando, erro],
  )
}

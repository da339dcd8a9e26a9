/*
 * Gathers the invoices and expenses that statement lines of a period can be matched with, joining
 * ordinary records with event money converted to the same shapes. Each collection is read by
 * status, by payment date and by reconciled month, and the results are merged by id. The events'
 * Pix depend on a second step, since their remittances must be known before the daily payments are
 * looked up. Loading and error states are merged along the way, so callers see a single one.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { juntarLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { faturaDeEventoComoFatura } from '@/eventos/faturas/faturaDeEventoComoFatura'
import { useDiariasPorPagar } from '@/eventos/livros/useDiariasPorPagar'
import type { FaturaDeEvento, RemessaDeEvento } from '@/eventos/tiposDaNoite'
import type { Fatura } from '@/faturamento/tipos'
import { useAuth } from '@/sessao/contexto'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { JANELA_DA_FOLHA } from '../linhas/folha'
import { mesesEmVolta } from './carimbos'
import { ONDE_ESTA_A_REMESSA, pixDasRemessas } from './pixDasRemessas'
import type { ColecaoDoTitulo } from './tipos'

type Periodo = { de?: Dia | null; ate?: Dia | null } | null | undefined

function useDeUmaColecao<T extends { id: string }>(
  colecao: ColecaoDoTitulo | false,
  emAberto: string[],
  periodo: Periodo,
  diaDoPagamento = 'dataPagamento',
) {
  const { de, ate } = periodo ?? {}
  // Hooks must run on every render, so a missing collection or an incomplete period points the
  // reads at no collection instead of skipping them. The fixed dates only keep the date arithmetic
  // below valid.
  const [alvo, primeiro, ultimo] = de && ate && colecao ? [colecao, de, ate] : [semColecao, '2000-01-01', '2000-01-01']
  const abertos = useColecaoConferida<T>(alvo, onde('status', 'in', emAberto))
  // The window is widened by `JANELA_DA_FOLHA` days at both ends, so a title paid shortly before
  // or after the period is also found.
  const pagos = useColecaoConferida<T>(
    alvo,
    onde(diaDoPagamento, '>=', somarDias(primeiro, -JANELA_DA_FOLHA)),
    onde(diaDoPagamento, '<=', somarDias(ultimo, JANELA_DA_FOLHA)),
  )
  // Catches titles by the months they were reconciled in, even when their payment date falls
  // outside the window above.
  const carimbados = useColecaoConferida<T>(
    alvo,
    onde('mesesConciliados', 'array-contains-any', mesesEmVolta(primeiro, ultimo)),
  )
  // One title can come from more than one read, such as paid and also stamped; the map by id
  // leaves it only once.
  const titulos = useMemo(
    () => [...mapaPorId([...abertos.data, ...pagos.data, ...carimbados.data]).values()],
    [abertos.data, pagos.data, carimbados.data],
  )
  return {
    titulos,
    ...juntarLeituras(abertos, pagos, carimbados),
  }
}

function usePixDasRemessas(periodo: Periodo) {
  // Without permission to see values the collection is `false`, and the remittances and all that
  // hangs on them stay unread.
  const remessas = useDeUmaColecao<RemessaDeEvento>(
    usePodeVerValores() && 'eventos_remessas',
    ['gerada'],
    periodo,
    'data',
  )
  // Sorted, so the same remittances in another order give the same filter.
  const ids = remessas.titulos.map(({ id }) => id).sort()
  const alvo = ids.length ? 'eventos_diarias' : semColecao
  // A daily payment may point to its remittance through either of two fields, hence two reads
  // whose results are joined.
  const delas = useColecaoConferida(alvo, onde(ONDE_ESTA_A_REMESSA[0], 'in', ids))
  const dasCanceladas = useColecaoConferida(alvo, onde(ONDE_ESTA_A_REMESSA[1], 'in', ids))
  const empresas = useColecaoConferida(ids.length ? 'empresas' : semColecao)
  const pix = useMemo(
    () => pixDasRemessas(remessas.titulos, [...delas.data, ...dasCanceladas.data], empresas.data),
    [remessas.titulos, delas.data, dasCanceladas.data, empresas.data],
  )
  return { pix, ...juntarLeituras(remessas, delas, dasCanceladas, empresas) }
}

/**
 * O que está em aberto, e o que se pagou ou conciliou em volta do período: o resto do passado não se lê. Da equipe dos eventos,
 * só os Pix da empresa desta conta, que os mandou.
 */
export function useTitulos(periodo: Periodo, empresaId?: string | null) {
  const aReceber = useDeUmaColecao<Fatura>('faturas', ['Prevista', 'Emitida'], periodo)
  const aPagar = useDeUmaColecao<Despesa>('despesas', ['Pendente'], periodo)
  const dasCasas = useDeUmaColecao<FaturaDeEvento>(
    usePodeVerValores() && 'eventos_faturas',
    ['emitida'],
    periodo,
    'pagoEm',
  )
  const daEquipe = usePixDasRemessas(periodo)
  const daFila = useDiariasPorPagar(periodo)
  const { carregando, erro } = juntarLeituras(aReceber, aPagar, dasCasas, daEquipe, daFila)
  const { ator } = useAuth()
  // The company reach is tested on event invoices only; the ordinary ones go through as read. An
  // event invoice with no company passes for everyone.
  const faturas = useMemo(() => {
    const deEventos = dasCasas.titulos.map(faturaDeEventoComoFatura)
    // Quem só cuida de outra empresa não as pode casar.
    const aoAlcance = ({ empresaId }: Fatura) => !empresaId || (!!ator && alcancaEmpresa(ator, empresaId))
    return [...aReceber.titulos, ...deEventos.filter(aoAlcance)]
  }, [aReceber.titulos, dasCasas.titulos, ator])
  // `empresaId` narrows only the Pix of the remittances, not the ordinary expenses or the queue of
  // daily payments.
  const despesas = useMemo(
    () => [
      ...aPagar.titulos,
      ...daEquipe.pix.filter(um => passaNaEmpresa(um.empresaId, empresaId)),
      ...daFila.despesas,
    ],
    [aPagar.titulos, daEquipe.pix, daFila.despesas, empresaId],
  )
  // The object keeps its identity until one of its parts changes; `useConferenciaAutomatica`
  // depends on it and would otherwise replan on every render.
  return useMemo(() => ({ faturas, despesas, carregando, erro }), [faturas, despesas, carregando, erro])
}

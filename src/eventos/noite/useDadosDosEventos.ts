import { compararValores } from '@nuvem/comum/consulta'
import { useCallback, useMemo } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import type { Evento } from '../tipos'
import { indexarPresencasPorEvento, numerosDoEvento } from './contasDaNoite'
import type { PeriodoDosEventos } from './periodo'
import { restricoesDoPeriodo, useEventosDoPeriodo } from './useEventosValores'

/**
 * O que as telas de eventos mostram juntas, ao vivo. As noites e as presenças são as do período: em dois anos elas passam
 * de noventa mil.
 */
export function useDadosDosEventos(periodo: Partial<PeriodoDosEventos>) {
  const veValores = usePodeVerValores()
  const { nada, filtros } = restricoesDoPeriodo(periodo)
  const { eventos, ...dosEventos } = useEventosDoPeriodo(periodo)
  const { data: presencas, ...dasPresencas } = useCollection(nada ? semColecao : 'eventos_presencas', ...filtros)
  const { data: locais } = useCollection('eventos_locais')
  const { data: prestadores, ...dosPrestadores } = useCollection('prestadores')
  const { data: clientes } = useCollection('eventos_clientes')
  const { data: precos } = useCollection(veValores ? 'eventos_precos' : semColecao)
  const { data: remessas, ...dasRemessas } = useCollection(veValores ? 'eventos_remessas' : semColecao)

  const eventosOrdenados = useMemo(
    () => eventos.toSorted((a, b) => compararValores(b.data ?? '', a.data ?? '')),
    [eventos],
  )
  const presencasIdx = useMemo(() => indexarPresencasPorEvento(presencas), [presencas])
  const numerosDe = useCallback((evento: Evento) => numerosDoEvento(evento, presencasIdx), [presencasIdx])
  return {
    eventos,
    eventosOrdenados,
    locais,
    presencas,
    presencasIdx,
    prestadores,
    precos,
    remessas,
    clientes,
    numerosDe,
    carregando: dosEventos.carregando || dasPresencas.carregando,
    /** Para pagar: sem as remessas, uma diária que está no banco parece presa; sem as fichas, falta a chave. */
    leitura: estadoDasLeituras(dosEventos, dasPresencas, dosPrestadores, dasRemessas),
  }
}

export type DadosDosEventos = ReturnType<typeof useDadosDosEventos>

import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { podeVerValoresDosEventos } from '@/sessao/permissoes/direitos'
import type { Evento, ValoresDoEvento } from '../tipos'
import { normalizarPeriodoDosEventos, type PeriodoDosEventos } from './periodo'
import { juntarValoresDoEvento } from './valores'

export function usePodeVerValores(): boolean {
  const { role, permissoes, isSuperAdmin } = useAuth()
  return podeVerValoresDosEventos(role, permissoes, isSuperAdmin)
}

/** O que perguntar ao servidor por um período: sem ele, tudo; com os dois lados em branco, nada. */
export function restricoesDoPeriodo(periodo: Partial<PeriodoDosEventos> | undefined) {
  const { de, ate } = normalizarPeriodoDosEventos(periodo)
  return {
    nada: periodo !== undefined && !de && !ate,
    filtros: [...(de ? [onde('data', '>=', de)] : []), ...(ate ? [onde('data', '<=', ate)] : [])],
  }
}

/** Quem não pode ver dinheiro nem pergunta por ele. */
function useValores(periodo?: Partial<PeriodoDosEventos>) {
  const { nada, filtros } = restricoesDoPeriodo(periodo)
  const { data, loading } = useCollection(usePodeVerValores() && !nada ? 'eventos_valores' : semColecao, ...filtros)
  const valores = useMemo(() => new Map(data.map(v => [v.id, v])), [data])
  return { valores, carregando: loading }
}

export const useMapaDeValoresDosEventos = (
  periodo?: Partial<PeriodoDosEventos>,
): ReadonlyMap<string, ValoresDoEvento> => useValores(periodo).valores

export function useEventosDoPeriodo(periodo?: Partial<PeriodoDosEventos>): { eventos: Evento[]; carregando: boolean } {
  const { nada, filtros } = restricoesDoPeriodo(periodo)
  const { data, loading } = useCollection(nada ? semColecao : 'eventos', ...filtros)
  const { valores, carregando: semValores } = useValores(periodo)
  const eventos = useMemo(() => data.map(e => juntarValoresDoEvento(e, valores.get(e.id))), [data, valores])
  // Sem os valores, uma noite cobraria zero.
  return { eventos, carregando: !nada && (loading || semValores) }
}

export const useEventosValores = (periodo?: Partial<PeriodoDosEventos>): Evento[] =>
  useEventosDoPeriodo(periodo).eventos

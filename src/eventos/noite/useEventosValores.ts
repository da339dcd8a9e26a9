import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Andamento } from '@/data/leituras/colecoes'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import type { Evento } from '../tipos'
import { normalizarPeriodoDosEventos, type PeriodoDosEventos } from './periodo'
import { juntarValoresDoEvento } from './valores'

/** O que perguntar ao servidor por um período: sem ele, tudo; com os dois lados em branco, nada. */
export function restricoesDoPeriodo(periodo: Partial<PeriodoDosEventos> | undefined) {
  const { de, ate } = normalizarPeriodoDosEventos(periodo)
  return {
    nada: periodo !== undefined && !de && !ate,
    filtros: [...(de ? [onde('data', '>=', de)] : []), ...(ate ? [onde('data', '<=', ate)] : [])],
  }
}

/** Quem não pode ver dinheiro nem pergunta por ele. */
function useMapaDeValoresDosEventos(periodo?: Partial<PeriodoDosEventos>) {
  const { nada, filtros } = restricoesDoPeriodo(periodo)
  const { data, ...leitura } = useCollection(usePodeVerValores() && !nada ? 'eventos_valores' : semColecao, ...filtros)
  const valores = useMemo(() => new Map(data.map(v => [v.id, v])), [data])
  return { valores, ...leitura }
}

export function useEventosDoPeriodo(periodo?: Partial<PeriodoDosEventos>): Andamento & { eventos: Evento[] } {
  const { nada, filtros } = restricoesDoPeriodo(periodo)
  const { data, ...dasNoites } = useCollection(nada ? semColecao : 'eventos', ...filtros)
  const { valores, ...dosValores } = useMapaDeValoresDosEventos(periodo)
  const faltamValores = dosValores.carregando || !!dosValores.erro
  // Sem os valores, uma noite cobraria zero, e abri-la para editar mostraria vagas sem preço.
  const eventos = useMemo(() => {
    const prontos = faltamValores ? data.filter(({ id }) => valores.has(id)) : data
    return prontos.map(e => juntarValoresDoEvento(e, valores.get(e.id)))
  }, [data, valores, faltamValores])
  return { eventos, ...juntarLeituras(dasNoites, dosValores) }
}

export const useEventosValores = (periodo?: Partial<PeriodoDosEventos>): Evento[] =>
  useEventosDoPeriodo(periodo).eventos

/*
 * Sorts the day's routes into four exclusive groups, and decides which of them have something left
 * undone. Filtering and ordering both rest on the same grouping, so a counter and the list it
 * filters agree.
 */
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import type { RotaDoDia } from '../../visitar/rotasDoDia'
import { resumoDasPendencias, situacaoDaExecucaoVisita, situacaoEncerrada } from '../../visitar/visitaEstado'

/** A ordem em que a central as vê. */
const GRUPOS = ['ao_vivo', 'aguardando', 'aprovacao', 'concluida'] as const
export type GrupoDaRota = (typeof GRUPOS)[number]

/**
 * The last one is not a group: it cuts across them, so a route can count both here and under its
 * own group, and the counters may add up to more than the total.
 */
export const SITUACOES_DE_HOJE: readonly OpcaoDeFiltro[] = [
  { id: 'ao_vivo', nome: 'Ao vivo' },
  { id: 'aguardando', nome: 'Aguardando início' },
  { id: 'aprovacao', nome: 'Aguardando aprovação' },
  { id: 'concluida', nome: 'Concluída' },
  { id: 'pendencia', nome: 'Com pendência' },
]

function grupoDaRota({ execucao }: Pick<RotaDoDia, 'execucao'>): GrupoDaRota {
  if (!execucao) return 'aguardando'
  // Tested before the general state, so that awaiting approval never falls into "concluida" or
  // "ao_vivo".
  if (execucao.status === 'aguardando_aprovacao') return 'aprovacao'
  return situacaoEncerrada(situacaoDaExecucaoVisita(execucao)) ? 'concluida' : 'ao_vivo'
}

/** Durante o dia só conta o que se começou e não se completou; depois, também o posto a que não se foi. */
export function temPendencia({ execucao }: Pick<RotaDoDia, 'execucao'>): boolean {
  if (!execucao) return false
  const acabou = grupoDaRota({ execucao }) !== 'ao_vivo'
  const visitas = acabou ? execucao.visitas : execucao.visitas.filter(({ chegadaEm }) => chegadaEm)
  return resumoDasPendencias({ visitas }).postosIncompletos > 0
}

export const estaNoFiltro = (rota: RotaDoDia, filtro: string): boolean =>
  !filtro || (filtro === 'pendencia' ? temPendencia(rota) : grupoDaRota(rota) === filtro)

/**
 * toSorted leaves the given array alone and is stable, so routes of the same group keep the order
 * they came in.
 */
export const emOrdemDeGrupo = (rotas: readonly RotaDoDia[]): RotaDoDia[] =>
  rotas.toSorted((a, b) => GRUPOS.indexOf(grupoDaRota(a)) - GRUPOS.indexOf(grupoDaRota(b)))

/*
 * Gives each company and month a single closing id, and refuses to close a month that hasn't
 * ended.
 */
import type { Dia, Mes } from '@/data/calendario/dias'

/** Coleção `contabil_fechamentos`. */
export interface FechamentoDoContador {
  id: string
  empresaId: string
  competencia: Mes
  fechadoEm: string
  fechadoPorUid: string
  fechadoPorNome: string
}

export const idDoFechamento = (empresaId: string, competencia: Mes): string => `${empresaId}__${competencia}`

/**
 * Compares ISO text: 2024-05 is accepted from 2024-06-01 on.
 */
export const recusaDoFechamento = (competencia: Mes, hoje: Dia): string | null =>
  competencia < hoje.slice(0, 7) ? null : 'Este mês ainda não terminou: só se fecha o que já passou.'

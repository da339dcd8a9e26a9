/*
 * Works out which targets a spending limit may watch for a given expense, a target being a scope
 * plus an id, and gives each target a text key and a display name. The client is not written on
 * the expense: it comes from the posto in the month asked for.
 */
import type { Mes } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import { postosNoMes } from '../margens/movimentoDoPeriodo'
import type { DadosDosLimites, EscopoDoLimite } from './tipos'

export interface Alvo {
  escopo: EscopoDoLimite
  alvoId: string
}

type Destino = Pick<Despesa, 'postoId' | 'centroCustoId'>

/**
 * The scope is part of the key, as in posto:p1, so a setor and a posto with the same id don't mix
 * in a Map.
 */
export const chaveDoAlvo = ({ escopo, alvoId }: Alvo): string => `${escopo}:${alvoId}`

/** De quem é um gasto: do setor, do posto e do cliente que o posto tinha no mês dele. */
export function alvosDoGasto(postos: DadosDosLimites['postos']): (destino: Destino, mes: Mes) => Alvo[] {
  const noMes = postosNoMes(postos)
  return ({ postoId, centroCustoId }, mes) => {
    const alvos: Alvo[] = []
    const clienteId = noMes(postoId, mes)?.clienteId
    if (centroCustoId) alvos.push({ escopo: 'setor', alvoId: centroCustoId })
    if (postoId) alvos.push({ escopo: 'posto', alvoId: postoId })
    if (clienteId) alvos.push({ escopo: 'cliente', alvoId: clienteId })
    return alvos
  }
}

const NOMES = { cliente: 'nomeDoCliente', posto: 'nomeDoPosto', setor: 'nomeDoSetor' } as const

/**
 * Gives undefined when the names of that scope were not supplied or lack the id.
 */
export const nomeDoAlvo = (dados: Partial<DadosDosLimites>, { escopo, alvoId }: Alvo): string | undefined =>
  dados[NOMES[escopo]]?.get(alvoId)

export const nomesPorId = (registros: readonly { id: string; nome?: string }[]) =>
  new Map(registros.map(({ id, nome }) => [id, nome]))

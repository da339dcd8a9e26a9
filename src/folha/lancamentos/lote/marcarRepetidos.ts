/*
 * Marks the lines of a batch that equal another line of it or an entry already valid in the month,
 * and counts the results. Batch lines are noted first and saved entries after them, all through
 * one set of seen keys per person. Marking comes last, by key, so that the first of two equal
 * lines is marked as well as the second.
 */
import { emGavetas } from '@/data/empresa/emGavetas'
import type { Montagem } from '../../montagem'
import { chaveDaQuantia } from '../avisosDoLancamento'
import type { ContextoDoLote, PessoaDoMes } from '../lancamentoDaLinha'
import { ehDaEmpresa, valeNoMes } from '../lancamentosDoMes'
import type { CorpoDoLancamento } from '../tipos'

export type LinhaDoLote = Montagem<CorpoDoLancamento> & {
  /** Com o id vazio quando ninguém foi achado: o nome diz o que se procurou. */
  pessoa: PessoaDoMes
  repetido?: boolean
  /** A da planilha, contada de 1. */
  linha?: number
}

export interface ResultadoDoLote {
  linhas: LinhaDoLote[]
  prontos: number
  recusados: number
  /** Estão também entre os prontos. */
  repetidos: number
}

export const chaveDoLancamento = (corpo: CorpoDoLancamento) => `${corpo.funcionarioId}|${chaveDaQuantia(corpo)}`

export function marcarRepetidos(
  doLote: readonly LinhaDoLote[],
  { existentes, competencia }: Pick<ContextoDoLote, 'existentes' | 'competencia'>,
): ResultadoDoLote {
  const doMes = existentes.filter(gravado => valeNoMes(gravado, competencia))
  const comGravado = new Set(doMes.map(({ funcionarioId }) => funcionarioId))
  // Filled during the pass over the batch and read in the pass over the saved entries, so the two
  // cannot swap places. It tells which company's entries to compare for each person.
  const empresas = new Map<string, string | null | undefined>()
  const vistasDe = emGavetas(() => new Set<string>())
  const repetidas = new Set<string>()
  function anotar(corpo: CorpoDoLancamento): string {
    const chave = chaveDoLancamento(corpo)
    const vistas = vistasDe(corpo.funcionarioId)
    const antes = vistas.size
    // Adding a key that is already there leaves the size unchanged. For values 1, 1, 2 the size
    // goes 1, 1, 2, so only the key of value 1 becomes repeated.
    if (vistas.add(chave).size === antes) repetidas.add(chave)
    return chave
  }
  const chaves = doLote.map(({ corpo }) => {
    // A refused line has no corpo to compare; its key never reaches repetidas, but the entry keeps
    // the indexes aligned with doLote.
    if (!corpo) return ''
    if (comGravado.has(corpo.funcionarioId)) empresas.set(corpo.funcionarioId, corpo.empresaId)
    return anotar(corpo)
  })
  for (const gravado of doMes) if (ehDaEmpresa(gravado, empresas.get(gravado.funcionarioId))) anotar(gravado)
  // The spread comes last, so a line that already carries its own repetido keeps it.
  const linhas = doLote.map((linha, i) => ({ repetido: repetidas.has(chaves[i]!), ...linha }))
  const prontos = linhas.filter(({ corpo }) => corpo).length
  return {
    linhas,
    prontos,
    recusados: linhas.length - prontos,
    repetidos: linhas.filter(({ repetido }) => repetido).length,
  }
}

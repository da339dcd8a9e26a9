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
  const corpos = doLote.flatMap(({ corpo }) => corpo ?? [])
  const empresas = new Map(corpos.map(({ funcionarioId, empresaId }) => [funcionarioId, empresaId]))
  const naConta = existentes.filter(
    gravado => valeNoMes(gravado, competencia) && ehDaEmpresa(gravado, empresas.get(gravado.funcionarioId)),
  )
  const chaves = doLote.map(({ corpo }) => corpo && chaveDoLancamento(corpo))
  const vezes = new Map<string | null, number>()
  for (const chave of [...naConta.map(chaveDoLancamento), ...chaves]) vezes.set(chave, (vezes.get(chave) ?? 0) + 1)
  const linhas = doLote.map((linha, i) => ({ ...linha, repetido: !!linha.corpo && vezes.get(chaves[i]!) !== 1 }))
  return {
    linhas,
    prontos: corpos.length,
    recusados: linhas.length - corpos.length,
    repetidos: linhas.filter(({ repetido }) => repetido).length,
  }
}

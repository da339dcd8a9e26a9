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

const chaveDe = (corpo: CorpoDoLancamento) => `${corpo.funcionarioId}|${chaveDaQuantia(corpo)}`

export function marcarRepetidos(
  doLote: readonly LinhaDoLote[],
  { existentes, competencia }: Pick<ContextoDoLote, 'existentes' | 'competencia'>,
): ResultadoDoLote {
  const corpos = doLote.flatMap(({ corpo }) => corpo ?? [])
  const vezes = new Map<string, number>()
  const empresas = new Map(corpos.map(({ funcionarioId, empresaId }) => [funcionarioId, empresaId]))
  const naConta = existentes.filter(
    gravado => valeNoMes(gravado, competencia) && ehDaEmpresa(gravado, empresas.get(gravado.funcionarioId)),
  )
  for (const corpo of [...naConta, ...corpos]) vezes.set(chaveDe(corpo), (vezes.get(chaveDe(corpo)) ?? 0) + 1)
  const linhas = doLote.map(linha => ({ ...linha, repetido: !!linha.corpo && vezes.get(chaveDe(linha.corpo)) !== 1 }))
  return {
    linhas,
    prontos: corpos.length,
    recusados: linhas.length - corpos.length,
    repetidos: linhas.filter(({ repetido }) => repetido).length,
  }
}

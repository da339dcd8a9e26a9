import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '../tipos'
import type { Citacao } from './rastro'

export interface QuemSai {
  fichas: readonly string[]
  /** Os nomes com que entrava no sistema. */
  nomes?: readonly unknown[]
}

/**
 * O que uma sala guarda de uma pessoa onde o rastro dela não chega, ou o que espera por ela. Uma ficha que parou no meio
 * apaga-se outra vez: repetido, nada disto pode fazer dano.
 */
export interface Esquecimento {
  /** O que espera por ela não deixa apagar a ficha com o histórico: a frase diz o que fazer antes. */
  impede?(citacoes: readonly Citacao[], fichaId: string): string | undefined
  /** Antes de se apagar o primeiro registro dela. */
  antes?(contexto: Contexto, quem: QuemSai): Promise<void>
  /** Depois dos registros dela, e só quando o histórico também se apaga. */
  comOHistorico?(contexto: Contexto, ficha: Funcionario): Promise<void>
  naTransacao?(t: Transacao, orgId: string, ficha: Funcionario): Promise<void>
}

export const esquecimentos = Object.values(
  import.meta.glob<Esquecimento>('/src/*/**/servidor/esquecer.ts', { eager: true, import: 'esquecer' }),
)

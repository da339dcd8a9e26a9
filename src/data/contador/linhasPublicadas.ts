/*
 * Lays the accountant's decisions over the base used in calculations. baseComOContador selects the
 * values, turns each into a line and appends them after the base lines, marking where each line
 * came from.
 */
import { type BaseParaCalculo, type LinhaDeCalculo, linhaDaPublicacao } from '../base/linhas'
import { eChaveDeDePara } from './dePara'
import type { ValorDoContador } from './valorDoContador'
import { ehHerdado } from './vigencia'

interface Camadas {
  base?: Pick<BaseParaCalculo, 'linhas' | 'definicoes'> | null
  publicadas?: readonly (LinhaDeCalculo | null)[] | null
}

/**
 * A published line without a scope, or with a global one, is dropped: only a narrower scope may
 * stand beside the base. Base lines keep an origin they already have.
 */
const juntarLinhasPublicadas = ({ base, publicadas }: Camadas): BaseParaCalculo => ({
  linhas: [
    ...(base?.linhas ?? []).map((linha): LinhaDeCalculo => ({ ...linha, origem: linha.origem ?? 'base' })),
    ...(publicadas ?? []).flatMap((linha): LinhaDeCalculo[] =>
      linha?.escopo && linha.escopo.tipo !== 'global' ? [{ ...linha, origem: 'publicacao' }] : [],
    ),
  ],
  definicoes: base?.definicoes ?? {},
  politica: 'pendente',
})

/** Só o que o contador decidiu passa por cima da lei: o herdado é o que a equipe tinha digitado. */
export function baseComOContador(base: BaseParaCalculo, valores: readonly ValorDoContador[]): BaseParaCalculo {
  const publicadas = valores
    .filter(valor => valor.valor !== null && !ehHerdado(valor) && !eChaveDeDePara(valor.chave))
    .map(valor => linhaDaPublicacao(valor.id, valor, {}))
  // With nothing to add, the same base object returns, its own politica included.
  return publicadas.length ? juntarLinhasPublicadas({ base, publicadas }) : base
}

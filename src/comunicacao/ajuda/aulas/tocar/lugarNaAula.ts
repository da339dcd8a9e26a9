import type { Aula } from '../../tipos'

export interface LugarNaAula {
  parte: number
  /** O primeiro é 1. */
  passo: number
}

const NO_COMECO: LugarNaAula = { parte: 0, passo: 1 }

/** "#lancar-2" é o segundo passo da parte "lancar". Um endereço velho começa a aula do começo. */
export function lerLugar(parteDoEndereco: string, { partes }: Aula): LugarNaAula {
  const [, chave, passo] = /^#?(.+)-(\d+)$/.exec(parteDoEndereco) ?? []
  const parte = partes.findIndex(p => p.chave === chave)
  if (parte < 0) return NO_COMECO
  return { parte, passo: Math.min(Math.max(1, Number(passo)), partes[parte]!.passos.length) }
}

export const escreverLugar = ({ parte, passo }: LugarNaAula, { partes }: Aula): string =>
  `#${partes[parte]!.chave}-${passo}`

/** O passo vizinho, mesmo noutra parte; nulo nas pontas da aula. */
export function andar({ parte, passo }: LugarNaAula, { partes }: Aula, sentido: 1 | -1): LugarNaAula | null {
  const novo = passo + sentido
  if (novo >= 1 && novo <= partes[parte]!.passos.length) return { parte, passo: novo }
  const vizinha = partes[parte + sentido]
  return vizinha ? { parte: parte + sentido, passo: sentido > 0 ? 1 : vizinha.passos.length } : null
}

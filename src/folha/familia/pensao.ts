import { palavras } from '@/data/texto/basico'
import { lembrando } from '@/data/texto/lembrando'

const dizPensao = lembrando(texto => {
  const ditas = palavras(texto)
  // Um fundo de pensão é a poupança da própria pessoa.
  return (ditas.includes('pensao') || ditas.includes('pensoes')) && !ditas.includes('fundo')
})

/** A pensão é um desconto como os outros: só o nome, ou o motivo, diz que é ela. */
export const falaDePensao = (...textos: (string | null | undefined)[]): boolean =>
  textos.some(texto => !!texto && dizPensao(texto))

/** O que se deve a quem vive da pensão não espera por um empréstimo: ela sai primeiro do que houver. */
export function separarAPensao<D extends { descricao: string }>(descontos: readonly D[]): [pensao: D[], outros: D[]] {
  const ehPensao = ({ descricao }: D) => falaDePensao(descricao)
  return [descontos.filter(ehPensao), descontos.filter(um => !ehPensao(um))]
}

import { emLista } from '@/data/texto/basico'
import type { NaturezaDoLancamento } from '../lancamentos/naturezas'

/** O que se devolve de um mês pago sem o reabrir: refeito, ele o devolveria outra vez. */
export const DEVOLUCOES = {
  estornoIrrfAnterior: { oQue: 'o imposto', aMais: 'retido a mais' },
  estornoDescontoAnterior: { oQue: 'o desconto', aMais: 'levado a mais' },
} satisfies Partial<Record<NaturezaDoLancamento, { oQue: string; aMais: string }>>

export type Devolucao = keyof typeof DEVOLUCOES

const ehDevolucao = (natureza: NaturezaDoLancamento): natureza is Devolucao => Object.hasOwn(DEVOLUCOES, natureza)

const PARA_O_ACERTAR = 'para o acertar, '
const REABRA = 'reabra só esta pessoa'
export const REABRA_SO_ESTA_PESSOA = PARA_O_ACERTAR + REABRA
export const ACERTE_O_A_MAO = 'acerte-o à mão num mês aberto, e aperte "Não é erro"'

/** Quem já recebeu algo de volta só se reabre depois de cancelada a devolução; se ela já se pagou, nunca. */
export function comoReabrir(
  lancados: readonly { natureza: NaturezaDoLancamento; cancelaSe?: string }[],
  semReabrir: string,
  paraQue = PARA_O_ACERTAR,
): string {
  const devolucoes = lancados.flatMap(({ natureza, cancelaSe }) =>
    ehDevolucao(natureza) ? { ...DEVOLUCOES[natureza], cancelaSe } : [],
  )
  if (!devolucoes.length) return paraQue + REABRA
  const paga = devolucoes.find(({ cancelaSe }) => !cancelaSe)
  if (paga) return `${paga.oQue} deste mês já se devolveu, e ele não se reabre para esta pessoa: ${semReabrir}`
  const quais = [...new Set(devolucoes.flatMap(({ cancelaSe }) => cancelaSe ?? []))]
  const oQue = emLista([...new Set(devolucoes.map(devolucao => devolucao.oQue))])
  return `${paraQue}cancele ${emLista(quais)}, que ${quais.length > 1 ? 'devolvem' : 'devolve'} ${oQue}, e ${REABRA}`
}

/*
 * Turns the people left out of a benefit order into readable text. They are first grouped under a
 * shortened reason, largest group first; the groups then become one sentence with a few names for
 * each reason.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { faltaDeValor } from '../politica/porQueSemVale'
import { faltaDeCartao } from '../transporte/vtPorCartao'
import type { ForaDoPedido } from './tipos'

type Resumir = (motivo: string) => string | null

/** Quem ficou fora, junto pela mesma razão: "25 sem cartão". */
export function juntarPorMotivo<P extends Pick<ForaDoPedido, 'motivo'>>(fora: readonly P[], resumir: Resumir) {
  // A reason that `resumir` does not recognise keeps its own text, cut before the advice on
  // solving it. The leading colon marks this case, giving "3: motivo" instead of "3 sem cartão".
  const resumo = ({ motivo }: P) => resumir(motivo) ?? `: ${motivo.split('. Para resolver')[0]}`
  return [...agruparPor(fora, resumo)]
    .sort(([, a], [, b]) => b.length - a.length)
    .map(([razao, pessoas]) => ({ titulo: pessoas.length + (razao.startsWith(':') ? '' : ' ') + razao, pessoas }))
}

export const emPoucasPalavras: Resumir = motivo => faltaDeCartao(motivo) ?? faltaDeValor(motivo)

const RAZOES_A_VISTA = 6
const NOMES_POR_RAZAO = 3

/** As razões, com os primeiros nomes de cada uma. */
export function razoesPorExtenso(fora: readonly Pick<ForaDoPedido, 'nome' | 'motivo'>[]): string {
  const grupos = juntarPorMotivo(fora, emPoucasPalavras)
  const razoes = grupos.slice(0, RAZOES_A_VISTA).map(({ titulo, pessoas }) => {
    const nomes = pessoas.map(({ nome }) => nome)
    // A lone person is named instead of counted: "1 sem cartão" becomes "Ana — sem cartão".
    if (nomes.length === 1) return `${nomes[0]} — ${titulo.replace(/^1:? /, '')}`
    const resto = nomes.length - NOMES_POR_RAZAO
    return `${titulo} (${nomes.slice(0, NOMES_POR_RAZAO).join(', ')}${resto > 0 ? ` e mais ${resto}` : ''})`
  })
  const resto = grupos.slice(RAZOES_A_VISTA).reduce((soma, { pessoas }) => soma + pessoas.length, 0)
  return [...razoes, resto && `e mais ${resto} pessoa(s)`].filter(Boolean).join('; ')
}

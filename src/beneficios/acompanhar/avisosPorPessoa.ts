import { agruparPor } from '@/data/empresa/agruparPor'
import type { AvisoDoPedido } from '../pedidos/tipos'
import { faltaDeCartao } from '../transporte/vtPorCartao'

const ehDela = (pessoa: string, nome: string) => pessoa === nome || pessoa.startsWith(`${nome} —`)

export const avisosDaPessoa = (avisos: readonly AvisoDoPedido[], nome: string): AvisoDoPedido[] =>
  avisos.filter(({ pessoas }) => pessoas?.some(pessoa => ehDela(pessoa, nome)))

/** O que o aviso diz só desta pessoa: o texto inteiro fala de muitas. De dois com o mesmo nome, diz o de ambos. */
export function avisoSobre({ texto, pessoas = [], assunto }: AvisoDoPedido, nome: string): string {
  const dela = pessoas.filter(pessoa => ehDela(pessoa, nome)).map(pessoa => pessoa.slice(nome.length + ' — '.length))
  const detalhes = dela.filter(Boolean).join('; ')
  return detalhes ? [assunto, detalhes].filter(Boolean).join(': ') : texto
}

/** Quem ficou fora, junto pela mesma razão: "25 sem cartão". */
export function juntarPorMotivo<P extends { motivo: string }>(fora: readonly P[]) {
  const resumo = ({ motivo }: P) => faltaDeCartao(motivo) ?? `: ${motivo.split('. Para resolver')[0]}`
  return [...agruparPor(fora, resumo)]
    .sort(([, a], [, b]) => b.length - a.length)
    .map(([razao, pessoas]) => ({ titulo: pessoas.length + (razao.startsWith(':') ? '' : ' ') + razao, pessoas }))
}

/** Um aviso sobre muita gente, em poucas palavras; nulo quando o texto dele já é curto. */
export function resumoDoAviso({ chave, assunto, pessoas = [] }: AvisoDoPedido): string | null {
  if (!assunto || pessoas.length < 2) return null
  const quantas = `${assunto} (${pessoas.length})`
  if (chave !== 'fora-do-pedido') return quantas
  const detalhes = pessoas.map(pessoa => ({ motivo: pessoa.split(' — ').slice(1).join(' — ') }))
  const comuns = juntarPorMotivo(detalhes).filter(grupo => grupo.pessoas.length > 1)
  return [quantas, comuns.map(({ titulo }) => titulo).join('; ')].filter(Boolean).join(': ')
}

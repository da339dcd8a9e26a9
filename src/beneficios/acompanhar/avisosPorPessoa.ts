import { emPoucasPalavras, juntarPorMotivo } from '../pedidos/foraDoPedido'
import type { AvisoDoPedido } from '../pedidos/tipos'

const ehDela = (pessoa: string, nome: string) => pessoa === nome || pessoa.startsWith(`${nome} —`)

export const avisosDaPessoa = (avisos: readonly AvisoDoPedido[], nome: string): AvisoDoPedido[] =>
  avisos.filter(({ pessoas }) => pessoas?.some(pessoa => ehDela(pessoa, nome)))

/** O que o aviso diz só desta pessoa: o texto inteiro fala de muitas. De dois com o mesmo nome, diz o de ambos. */
export function avisoSobre({ texto, pessoas = [], assunto }: AvisoDoPedido, nome: string): string {
  const dela = pessoas.filter(pessoa => ehDela(pessoa, nome)).map(pessoa => pessoa.slice(nome.length + ' — '.length))
  const detalhes = dela.filter(Boolean).join('; ')
  return detalhes ? [assunto, detalhes].filter(Boolean).join(': ') : texto
}

/** Um aviso sobre muita gente, em poucas palavras; nulo quando o texto dele já é curto. */
export function resumoDoAviso({ chave, assunto, pessoas = [] }: AvisoDoPedido): string | null {
  if (!assunto || pessoas.length < 2) return null
  const quantas = `${assunto} (${pessoas.length})`
  if (chave !== 'fora-do-pedido') return quantas
  const detalhes = pessoas.map(pessoa => ({ motivo: pessoa.split(' — ').slice(1).join(' — ') }))
  const comuns = juntarPorMotivo(detalhes, emPoucasPalavras).filter(grupo => grupo.pessoas.length > 1)
  return [quantas, comuns.map(({ titulo }) => titulo).join('; ')].filter(Boolean).join(': ')
}

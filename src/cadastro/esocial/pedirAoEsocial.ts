/*
 * Sends an action to the eSocial server function and turns what can go wrong into a sentence for
 * the user. A failed call becomes an Error with that sentence; an answer without ok true becomes a
 * RecusaDoEsocial carrying its pendências.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Acao } from '@nuvem/servidor/funcoes/acao'
import type { EntradaDe, SaidaDe } from '@nuvem/servidor/funcoes/funcao'
import { lerFalha } from '@/sessao/erros/falha'
import { fraseDaRecusa, RecusaDoEsocial } from './pendencia'

export function mensagemDaFalhaDaChamada(falha: unknown): string {
  const { codigo, frase } = lerFalha(falha)
  // Comes first because a missing function may arrive as code 'internal' with the text 'Not
  // Found', which the last case would show as it is.
  if (codigo === 'not-found' || /not.?found/i.test(frase))
    return 'O serviço do eSocial ainda não está no ar neste ambiente. Tente de novo mais tarde ou fale com o suporte.'
  if (codigo === 'unauthenticated') return 'Sua sessão expirou. Entre no sistema de novo.'
  // A sentence written by the server is kept; only the generic 'Permission denied' is replaced.
  if (codigo === 'permission-denied')
    return frase && !/^permission/i.test(frase)
      ? frase
      : 'Seu papel não permite esta ação no eSocial (só Admin e RH; a produção, só o Admin).'
  if (codigo === 'unavailable' || codigo === 'deadline-exceeded' || /network|failed to fetch/i.test(frase))
    return 'Sem resposta do servidor agora (internet ou servidor ocupado). Nada foi perdido: tente de novo em instantes.'
  return frase && frase.toLowerCase() !== 'internal'
    ? frase
    : 'O servidor do eSocial não conseguiu responder. Tente de novo; se repetir, fale com o suporte.'
}

/** O caminho de toda ação: `pedirAoEsocial<typeof import('./servidor/gerar.acao')>({ acao: 'gerar', … })`. */
export async function pedirAoEsocial<A extends { default: Acao } = { default: Acao }>(
  pedido: { acao: string } & EntradaDe<A['default']>,
): Promise<SaidaDe<A['default']>> {
  const chamar = noServidor<typeof import('@/esocial/servidor/esocialAcao.funcao')>('esocialAcao')
  // The catch covers only the call itself, so a refusal thrown further down is not reworded as a
  // connection failure. The original error stays in cause.
  const resposta = await chamar(pedido as { acao: string }).catch(falha => {
    throw new Error(mensagemDaFalhaDaChamada(falha), { cause: falha })
  })
  if (!resposta || typeof resposta !== 'object') throw new Error('O servidor respondeu vazio. Tente de novo.')
  if (resposta.ok === true) return resposta as SaidaDe<A['default']>
  const { motivo, pendencias } = resposta
  // pendencias comes from outside, so anything but an array becomes an empty list.
  throw new RecusaDoEsocial(
    motivo || 'O servidor recusou sem dizer o motivo.',
    Array.isArray(pendencias) ? pendencias : [],
  )
}

export const mensagemDoErroDoEsocial = (erro: unknown): string =>
  erro instanceof RecusaDoEsocial ? fraseDaRecusa(erro) : mensagemDaFalhaDaChamada(erro)

/*
 * Calls the server action on remessas and words its outcome for the user: `fraseDaRemessa` for a
 * call that failed, `oQueAvisar` for an answer that came back with refusals or alerts.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import type { RespostaDaRemessa } from './servidor/acaoDaRemessa.funcao'

/**
 * The `typeof import` is only a type and is erased, so the server module is not loaded from here.
 */
export const acaoDaRemessa = noServidor<typeof import('./servidor/acaoDaRemessa.funcao')>('acaoDaRemessa', {
  prazoMs: 120_000,
})

/** A remessa é dinheiro: a recusa diz de quem é o ato. */
export function fraseDaRemessa(erro: unknown, oQue: string): string {
  const classe = classeDoErro(erro)
  if (classe === 'failed-precondition') return mensagemDeErro(erro, oQue)
  if (classe === 'permission-denied')
    return `O servidor recusou ${oQue}: este ato é de Administrador (e a remessa é dinheiro).`
  if (classe === 'not-found') return `${oQue}: o registro já não existe — alguém apagou antes.`
  if (classe === 'unavailable' || classe === 'deadline-exceeded')
    return `Sem conexão com o servidor para ${oQue}. Tente de novo.`
  const motivo = motivoDoErro(erro)
  return `Não consegui ${oQue}${motivo ? `: ${motivo}` : ''}.`
}

/** O que não se fez, e quem recebeu duas vezes. */
export function oQueAvisar({ recusas = [], alertas = [] }: RespostaDaRemessa): string[] {
  const primeiros = (textos: readonly string[]) => `${textos.slice(0, 3).join('; ')}${textos.length > 3 ? '…' : ''}`
  // Empty texts are filtered out, so an answer with nothing to tell gives an empty array. Four
  // refusals show three and "…".
  return [recusas.length ? `Não feito: ${primeiros(recusas)}` : '', primeiros(alertas)].filter(Boolean)
}

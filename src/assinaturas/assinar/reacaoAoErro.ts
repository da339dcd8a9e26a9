/*
 * Turns whatever a public request threw into one of four reactions, each with the text to show.
 * The tests run in order and the first that fits wins: dead link, expired session, network
 * trouble, and finally a plain message. A dead link or an expired session is therefore reported as
 * such even while the device is offline.
 */
import { lerFalha } from '@/sessao/erros/falha'
import { MENSAGEM_DE_LINK_INDISPONIVEL } from '../envelope/constantes'

export type ReacaoAoErro =
  | { tipo: 'link-morto' | 'sessao' | 'rede'; texto: string }
  /** Quantos segundos o servidor pediu que se esperasse. */
  | { tipo: 'mensagem'; texto: string; esperarSegundos: number | null }

export const CONFIRMACAO_VENCIDA = 'A confirmação venceu. Peça um código novo para continuar.'
const SEM_RESPOSTA = 'Não consegui falar com o servidor. Confira o sinal e tente de novo.'
const SEM_INTERNET = 'Você está sem internet. Quando o sinal voltar, tente de novo: nada do que fez se perdeu.'
const GERAL = 'Não deu certo agora. Espere um pouco e tente de novo.'

const SEM_REDE = new Set(['unavailable', 'deadline-exceeded'])
const SO_UM_CODIGO = /^[a-z-]+$/

/** O que fazer de uma falha de um pedido público: cada página só conhece estas quatro. */
export function reacaoAoErro(erro: unknown, online: boolean): ReacaoAoErro {
  const {
    codigo,
    frase,
    detalhes: { motivo, esperarSegundos },
  } = lerFalha(erro)
  if (frase === MENSAGEM_DE_LINK_INDISPONIVEL || codigo === 'not-found' || motivo === 'LINK_MORTO')
    return { tipo: 'link-morto', texto: MENSAGEM_DE_LINK_INDISPONIVEL }
  if (codigo === 'unauthenticated' || motivo === 'SESSAO') return { tipo: 'sessao', texto: CONFIRMACAO_VENCIDA }

  // A phrase that only repeats the code tells nothing: code 'internal' with message 'INTERNAL'
  // becomes 'rede', while 'internal' with a real sentence goes on to be shown.
  const semFrase = !frase || frase.toLowerCase() === codigo.toLowerCase()
  const doNavegador = erro instanceof TypeError && /fetch|network|load failed/i.test(frase)
  if (!online || SEM_REDE.has(codigo) || (codigo === 'internal' && semFrase) || doNavegador)
    return { tipo: 'rede', texto: online ? SEM_RESPOSTA : SEM_INTERNET }

  // A phrase of lowercase letters and hyphens alone, such as 'resource-exhausted', is taken for a
  // code, and GERAL replaces it.
  const seLe = frase && frase.toLowerCase() !== 'internal' && !SO_UM_CODIGO.test(frase)
  // Missing, zero, negative or non-finite waits become null; 2.1 seconds rounds up to 3, so a
  // retry does not come too early.
  const espera = Number.isFinite(esperarSegundos) && Number(esperarSegundos) > 0
  return {
    tipo: 'mensagem',
    texto: seLe ? frase : GERAL,
    esperarSegundos: espera ? Math.ceil(Number(esperarSegundos)) : null,
  }
}

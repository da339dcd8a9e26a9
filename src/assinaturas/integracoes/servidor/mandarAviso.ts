/*
 * Signs a JSON body with the webhook's own secret, POSTs it to the webhook's URL and turns the
 * outcome into a result object. A numeric status means the other side answered, whatever the code;
 * a null status comes with a text saying what stopped the delivery.
 */
import { createHmac } from 'node:crypto'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { AcoesDasIntegracoes } from '../../contratos'
import { CABECALHO_DA_ASSINATURA_DO_WEBHOOK } from '../../envelope/provas'
import { nomeDoSegredo } from './guardados'

type Resposta = AcoesDasIntegracoes['testarWebhook']['responde']

/**
 * A null status fails the first test. 200 and 299 pass, 301 and 500 do not.
 */
export const chegou = ({ status }: Pick<Resposta, 'status'>): boolean => !!status && status >= 200 && status < 300

/** A hora entra na assinatura: um aviso apanhado no caminho não serve para sempre. */
const assinarAviso = (segredo: string, corpo: string, segundos: number): string =>
  `t=${segundos},s=${createHmac('sha256', segredo).update(`${segundos}.${corpo}`).digest('hex')}`

/** Nunca lança: o que o outro sistema respondeu, ou por que não respondeu. */
export async function mandarAviso(
  { saida, cofre }: Meios,
  ambiente: string,
  { id, url }: { id: string; url: string },
  corpo: string,
): Promise<Resposta> {
  try {
    const segredo = await cofre.ler(ambiente, nomeDoSegredo(id))
    if (!segredo) return { status: null, erro: 'o segredo deste endereço se perdeu: apague-o e cadastre-o de novo' }
    // Date.now() counts milliseconds, so 1700000000999 is signed as 1700000000. The same number
    // goes in the clear as `t=` and into the hash, which lets the receiver recompute it.
    const assinatura = assinarAviso(segredo, corpo, Math.floor(Date.now() / 1000))
    const { status } = await saida.chamar(url, {
      method: 'POST',
      headers: { 'content-type': 'application/json', [CABECALHO_DA_ASSINATURA_DO_WEBHOOK]: assinatura },
      body: corpo,
    })
    // An HTTP failure returned as a status also leaves here with a null erro, so delivery is
    // judged by the status.
    return { status, erro: null }
  } catch (erro) {
    return { status: null, erro: motivoDoErro(erro) }
  }
}

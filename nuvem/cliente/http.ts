/*
 * Sends JSON by POST and turns failed exchanges into ErroDaNuvem codes that callers can branch on.
 * A typed route call serialises its body and goes through postar, which builds the headers and
 * hands over to buscar, the wrapper around fetch. Refused replies and unreadable successful ones
 * meet in erroDaResposta, which picks the error from the body or, failing that, the status.
 */
import { doTransito, ErroDaNuvem, type ErroEmTransito } from '../comum/erros'
import { CABECALHO_DO_NUMERO, CABECALHO_DO_PASSE, type RotasJson } from '../comum/rotas'

export const SEM_REDE = 'Não consegui falar com o servidor — verifique a internet e tente de novo.'

export interface Ajustes {
  token?: string
  passe?: string
  numero?: string
  sinal?: AbortSignal
  /** O pedido chega mesmo que a página se feche antes da resposta. */
  aoFechar?: boolean
}

export const cabecalhoDaConta = (token?: string): Record<string, string> =>
  token ? { authorization: `Bearer ${token}` } : {}

const ehErroEmTransito = (corpo: unknown): corpo is ErroEmTransito =>
  typeof corpo === 'object' && corpo !== null && 'code' in corpo && 'message' in corpo

/** Um intermediário (proxy, portal do wi-fi) responde em HTML: aí só o status diz alguma coisa. */
export const erroDaResposta = (status: number, corpo: unknown): ErroDaNuvem => {
  // An error the server wrote itself wins over the status, so a 429 carrying code and message
  // keeps its own.
  if (ehErroEmTransito(corpo)) return doTransito(corpo)
  if (status === 429) return new ErroDaNuvem('resource-exhausted', 'Muitos pedidos seguidos. Espere um pouco.')
  // A status below 400 gets here when a successful reply was not JSON: a 200 with an HTML page
  // becomes "unavailable", while a 404 becomes "internal".
  return status >= 500 || status < 400
    ? new ErroDaNuvem('unavailable', SEM_REDE)
    : new ErroDaNuvem('internal', `O servidor recusou o pedido (${status}).`)
}

export async function buscar(url: string, pedido: RequestInit): Promise<Response> {
  let resposta: Response
  try {
    resposta = await fetch(url, pedido)
  } catch (erro) {
    const motivo = pedido.signal?.aborted ? pedido.signal.reason : null
    if (motivo?.name === 'TimeoutError')
      throw new ErroDaNuvem('deadline-exceeded', 'O servidor demorou demais para responder. Tente de novo.')
    // A cancellation by the caller keeps its original error, so it is not mistaken for a lost
    // connection.
    if (motivo) throw erro
    throw new ErroDaNuvem('unavailable', SEM_REDE)
  }
  if (resposta.ok) return resposta
  // A body that does not parse becomes null, leaving the status to decide.
  throw erroDaResposta(resposta.status, await resposta.json().catch(() => null))
}

/** O corpo vai já em JSON. */
export async function postar<T>(
  url: string,
  corpo: string,
  { token, passe, numero, sinal, aoFechar = false }: Ajustes = {},
): Promise<T> {
  const resposta = await buscar(url, {
    method: 'POST',
    headers: {
      'content-type': 'application/json',
      ...cabecalhoDaConta(token),
      // Um link copiado com letras a mais tem de chegar para ser recusado: num cabeçalho, elas nem saíam.
      ...(passe && { [CABECALHO_DO_PASSE]: encodeURI(passe) }),
      ...(numero && { [CABECALHO_DO_NUMERO]: numero }),
    },
    body: corpo,
    signal: sinal ?? null,
    keepalive: aoFechar,
  })
  try {
    // Without await here, a parsing failure would reject outside this try and skip the catch.
    return await resposta.json()
  } catch {
    throw erroDaResposta(resposta.status, null)
  }
}

/**
 * The route key ties request and response types together at compile time only; the reply is not
 * checked at run time.
 */
export const pedir = <R extends keyof RotasJson>(
  endereco: string,
  rota: R,
  corpo: RotasJson[R]['pede'],
  token?: string,
  sinal?: AbortSignal,
): Promise<RotasJson[R]['responde']> =>
  postar(endereco + rota, JSON.stringify(corpo), {
    ...(token && { token }),
    ...(sinal && { sinal }),
  })

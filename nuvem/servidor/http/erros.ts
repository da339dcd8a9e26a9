/*
 * Turns whatever a request handler throws, or Fastify itself refuses, into the JSON reply the
 * pages understand. An ErroDaNuvem keeps its code and takes its status from a table, or 400 when
 * the code is not there. Other errors keep their own status and borrow a ready phrase if it is
 * below 500.
 */
import type { FastifyError, FastifyReply, FastifyRequest } from 'fastify'
import { type CodigoDeErro, ErroDaNuvem, paraTransito } from '../../comum/erros'

const STATUS: Partial<Record<CodigoDeErro, number>> = {
  'invalid-argument': 400,
  'failed-precondition': 412,
  unauthenticated: 401,
  'auth/invalid-credential': 401,
  'auth/user-token-expired': 401,
  'auth/id-token-expired': 401,
  'permission-denied': 403,
  'auth/requires-recent-login': 403,
  'auth/user-disabled': 403,
  'storage/unauthorized': 403,
  'not-found': 404,
  'storage/object-not-found': 404,
  'already-exists': 409,
  aborted: 409,
  'resource-exhausted': 429,
  'auth/too-many-requests': 429,
  internal: 500,
  unavailable: 503,
  'deadline-exceeded': 504,
}

/** O que o próprio servidor HTTP recusa antes de chegar a nós, nas palavras da casa. */
const DO_HTTP: Record<number, [CodigoDeErro, string]> = {
  400: ['invalid-argument', 'O pedido está malformado.'],
  413: ['invalid-argument', 'O pedido é grande demais.'],
  415: ['invalid-argument', 'O pedido está num formato que o servidor não aceita.'],
  429: ['resource-exhausted', 'Muitos pedidos seguidos. Espere um pouco e tente de novo.'],
}

export function responderErro(erro: FastifyError | Error, pedido: FastifyRequest, resposta: FastifyReply): void {
  const status = 'statusCode' in erro ? (erro.statusCode ?? 500) : 500
  // A status without its own phrase borrows the one for 400: a 404 from Fastify stays 404 but says
  // the request is malformed. From 500 up there is none, so the error is logged.
  const doHttp = DO_HTTP[status] ?? (status < 500 ? DO_HTTP[400] : undefined)
  const conhecido = erro instanceof ErroDaNuvem ? erro : doHttp ? new ErroDaNuvem(...doHttp) : null
  if (!conhecido) pedido.log.error({ erro: { message: erro.message, stack: erro.stack } }, 'pedido falhou')
  resposta
    .status(conhecido && erro === conhecido ? (STATUS[conhecido.code] ?? 400) : status)
    .header('cache-control', 'no-store')
    .send(paraTransito(conhecido))
}

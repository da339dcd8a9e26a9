import type { FastifyRequest } from 'fastify'
import { ErroDaNuvem } from '../../comum/erros'
import type { Contas } from '../contas/contas'
import type { ConteudoDoToken } from '../contas/tokens'

export async function quemPediu(contas: Contas, pedido: FastifyRequest): Promise<ConteudoDoToken> {
  const [tipo, token] = (pedido.headers.authorization ?? '').split(' ')
  if (tipo !== 'Bearer' || !token) throw new ErroDaNuvem('unauthenticated', 'Entre no sistema para continuar.')
  return contas.conferirToken(token)
}

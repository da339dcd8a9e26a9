import type { FastifyRequest } from 'fastify'
import { ErroDaNuvem } from '../../comum/erros'
import type { Contas } from '../contas/contas'
import type { ConteudoDoToken } from '../contas/tokens'
import type { Casa } from '../funcoes/funcao'
import type { Ator } from '../salas'

export async function quemPediu(contas: Contas, pedido: FastifyRequest): Promise<ConteudoDoToken> {
  const [tipo, token] = (pedido.headers.authorization ?? '').split(' ')
  if (tipo !== 'Bearer' || !token) throw new ErroDaNuvem('unauthenticated', 'Entre no sistema para continuar.')
  return contas.conferirToken(token)
}

/** Faz o trabalho com quem pediu sempre em dia, e larga a pessoa no fim. */
export async function comQuemPediu<R>(
  { contas, pessoas }: Pick<Casa, 'contas' | 'pessoas'>,
  pedido: FastifyRequest,
  ambiente: string | undefined,
  trabalho: (ator: Ator, sessao: string) => Promise<R>,
): Promise<R> {
  const quem = await quemPediu(contas, pedido)
  const pessoa = await pessoas.obter(quem, ambiente)
  try {
    return await trabalho(pessoa.ator, quem.sessao)
  } finally {
    pessoa.soltar()
  }
}

/** Antes de se abrir um pedido grande: uma conta anônima qualquer um cria. */
export async function recusarEstranho(
  { contas, pessoas }: Pick<Casa, 'contas' | 'pessoas'>,
  pedido: FastifyRequest,
): Promise<void> {
  const pessoa = await pessoas.obter(await quemPediu(contas, pedido))
  pessoa.soltar()
  if (pessoa.estranha) throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite fazer isto.')
}

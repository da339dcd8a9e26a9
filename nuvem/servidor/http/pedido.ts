import type { Readable } from 'node:stream'
import type { FastifyRequest } from 'fastify'
import { ErroDaNuvem } from '../../comum/erros'
import { MENSAGEM_DE_UM_ESTRANHO } from '../../comum/protocolo'
import type { Contas } from '../contas/contas'
import type { ConteudoDoToken } from '../contas/tokens'
import type { Meios } from '../funcoes/funcao'
import type { Ator } from '../salas'

export async function quemPediu(contas: Contas, pedido: FastifyRequest): Promise<ConteudoDoToken> {
  const [tipo, token] = (pedido.headers.authorization ?? '').split(' ')
  if (tipo !== 'Bearer' || !token) throw new ErroDaNuvem('unauthenticated', 'Entre no sistema para continuar.')
  return contas.conferirToken(token)
}

/** Faz o trabalho com quem pediu sempre em dia, e larga a pessoa no fim. */
export async function comQuemPediu<R>(
  { contas, pessoas }: Pick<Meios, 'contas' | 'pessoas'>,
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

/**
 * O pedido inteiro. Só o que passa do que um estranho teria a dizer pergunta até quanto pode ir, ou é recusado ali; e diz
 * a `guardar`, antes de cada vez que cresce, quantos bytes passa a ocupar.
 */
export async function receberCorpo(
  fluxo: Readable | undefined,
  maximo: () => Promise<number>,
  guardar: (bytes: number) => void = () => {},
): Promise<Buffer> {
  let corpo = Buffer.alloc(0)
  let tamanho = 0
  let limite = MENSAGEM_DE_UM_ESTRANHO
  try {
    for await (const parte of fluxo?.iterator({ destroyOnReturn: false }) ?? []) {
      const total = tamanho + parte.length
      if (total > limite) limite = await maximo()
      if (total > limite) throw new ErroDaNuvem('invalid-argument', 'O pedido é grande demais.')
      if (total > corpo.length) {
        const espaco = Math.min(2 * total, limite)
        if (espaco > MENSAGEM_DE_UM_ESTRANHO) guardar(espaco)
        corpo = Buffer.concat([corpo], espaco)
      }
      parte.copy(corpo, tamanho)
      tamanho = total
    }
  } catch (erro) {
    throw fluxo?.readableAborted ? new ErroDaNuvem('cancelled', 'O pedido parou no meio.') : erro
  } finally {
    // Quem ainda está mandando só lê a recusa depois de mandar tudo.
    fluxo?.resume()
  }
  return corpo.subarray(0, tamanho)
}

/** De quem é um pedido grande, antes de se receber: uma conta anônima qualquer um cria. */
export async function recusarEstranho(
  { contas, pessoas }: Pick<Meios, 'contas' | 'pessoas'>,
  pedido: FastifyRequest,
): Promise<string> {
  const pessoa = await pessoas.obter(await quemPediu(contas, pedido))
  pessoa.soltar()
  if (pessoa.estranha) throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite fazer isto.')
  return pessoa.uid
}

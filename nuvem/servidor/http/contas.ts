/*
 * Publishes the account endpoints over POST from two tables with the same keys: one gives each
 * path the zod schema of its body, the other the handler that answers it. At start-up each path in
 * the schema table is registered once. A request has its body checked first and only then reaches
 * its handler, which passes the work to contas or confirmacao. Handlers that act on the caller's
 * own account first find out who that is through quemPediu.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { z } from 'zod'
import { ErroDaNuvem } from '../../comum/erros'
import { type RotasJson, SINAIS_GUARDADOS } from '../../comum/rotas'
import type { Meios } from '../funcoes/funcao'
import { quemPediu } from './pedido'

const texto = z.string().max(2_000)
/** Os que se inventam ficam na memória, a contar os erros de cada um; nenhum endereço com conta é tão comprido. */
const endereco = z.string().max(300)

const PEDIDOS = {
  '/api/contas/entrar': z.object({
    email: endereco,
    senha: texto,
    sinais: z.array(z.string().max(100)).max(SINAIS_GUARDADOS).optional(),
  }),
  '/api/contas/anonima': z.object({}),
  '/api/contas/renovar': z.object({ renovacao: texto }),
  '/api/contas/sair': z.object({ renovacao: texto }),
  '/api/contas/reautenticar': z.object({ senha: texto }),
  '/api/contas/trocar-senha': z.object({ senha: texto }),
  '/api/contas/enviar-codigo': z.object({ voltarPara: texto }),
  '/api/contas/confirmar-codigo': z.object({ codigo: texto }),
} satisfies Partial<Record<keyof RotasJson, z.ZodType>>

type Rota = keyof typeof PEDIDOS
/**
 * Mapped over the schema table, so a path added there without a handler fails to compile, and each
 * handler must return what RotasJson promises for its path.
 */
type Atendimentos = {
  [R in Rota]: (corpo: z.infer<(typeof PEDIDOS)[R]>, pedido: FastifyRequest) => Promise<RotasJson[R]['responde']>
}

export function rotasDeContas(app: FastifyInstance, { contas, confirmacao }: Meios): void {
  const atendimentos: Atendimentos = {
    '/api/contas/entrar': ({ email, senha, sinais }, { ip }) => contas.entrar(email, senha, ip, sinais),
    '/api/contas/anonima': (_, { ip }) => contas.entrarAnonimo(ip),
    '/api/contas/renovar': ({ renovacao }) => contas.renovar(renovacao),
    '/api/contas/sair': async ({ renovacao }) => {
      // Awaited although the result is dropped, so that a failure reaches the caller instead of an
      // empty success.
      await contas.sair(renovacao)
      return {}
    },
    '/api/contas/reautenticar': async ({ senha }, pedido) =>
      contas.reautenticar(await quemPediu(contas, pedido), senha),
    '/api/contas/trocar-senha': async ({ senha }, pedido) => contas.trocarSenha(await quemPediu(contas, pedido), senha),
    '/api/contas/enviar-codigo': async ({ voltarPara }, pedido) => {
      await confirmacao.enviar((await quemPediu(contas, pedido)).uid, { voltarPara })
      return {}
    },
    '/api/contas/confirmar-codigo': ({ codigo }) => contas.confirmarCodigo(codigo),
  }

  const registrar = <R extends Rota>(rota: R): void => {
    app.post(rota, async pedido => {
      // A POST with no body counts as an empty object: enough for the anonymous login, while the
      // paths with required fields still refuse it.
      const corpo = PEDIDOS[rota].safeParse(pedido.body ?? {})
      if (!corpo.success) throw new ErroDaNuvem('invalid-argument', 'O pedido está malformado.')
      return atendimentos[rota](corpo.data as z.infer<(typeof PEDIDOS)[R]>, pedido)
    })
  }
  for (const rota of Object.keys(PEDIDOS) as Rota[]) registrar(rota)
}

/*
 * Single entry point for the actions on a company's Reinf events. A request is validated by the
 * schema, checked against the limits and sent to the matching action; its result returns with `ok:
 * true`. Refusals the user can act on become an answer with `ok: false` and a reason, while other
 * errors still reject the call.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { ehMes } from '@/data/calendario/dias'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { cuidaDaReinf } from '../direitos'
import type { ProblemaDaReinf } from '../tipos'
import { configurar, consultar, enviar, fechar, preparar, RecusaDaReinf, reenviar } from './acoes'

const daEmpresa = z.object({ empresaId: umId })
const doMes = daEmpresa.extend({ perApur: z.string().refine(ehMes) })
/**
 * Zod drops keys a variant does not declare, so a perApur sent along with `configurar` or
 * `reenviar` is ignored.
 */
const entrada = z.discriminatedUnion('acao', [
  doMes.extend({ acao: z.enum(['preparar', 'enviar', 'consultar']) }),
  doMes.extend({ acao: z.literal('fechar'), confirmado: z.boolean().optional() }),
  daEmpresa.extend({ acao: z.literal('reenviar'), idEvento: umId }),
  daEmpresa.extend({ acao: z.literal('configurar'), ambiente: z.enum(['desligado', 'falso', 'restrita', 'producao']) }),
])

export type PedidoAReinf = z.infer<typeof entrada>

export interface RespostaDaReinf {
  ok: boolean
  motivo?: string
  problemas?: ProblemaDaReinf[]
  entrou?: { tipo: string; tomador: string }[]
  /** Os tomadores que a Receita ainda tem no mês, e cujas notas já não valem. */
  aExcluir?: string[]
  enviados?: number
  aceitos?: number
  recusados?: number
}

function despachar(pedido: PedidoAReinf, contexto: Contexto): Promise<Omit<RespostaDaReinf, 'ok'>> {
  const { empresaId } = pedido
  if (pedido.acao === 'configurar') return configurar(contexto, empresaId, pedido.ambiente)
  if (pedido.acao === 'reenviar') return reenviar(contexto, empresaId, pedido.idEvento)
  // A missing confirmation counts as false.
  if (pedido.acao === 'fechar') return fechar(contexto, empresaId, pedido.perApur, !!pedido.confirmado)
  // After the returns above, three month actions remain, and they share one signature.
  return { preparar, enviar, consultar }[pedido.acao](contexto, empresaId, pedido.perApur)
}

export default funcao({
  entrada,
  quem: cuidaDaReinf,
  async executar(pedido, contexto): Promise<RespostaDaReinf> {
    // Outside the try, so a limit error rejects the call instead of becoming an `ok: false`
    // answer.
    await conferirLimites(contexto, { empresa: pedido.empresaId })
    try {
      // `ok` comes after the spread so that no action result can override it.
      return { ...(await despachar(pedido, contexto)), ok: true }
    } catch (erro) {
      // Tested apart because this refusal also carries the list of problems.
      if (erro instanceof RecusaDaReinf) return { ok: false, motivo: erro.message, problemas: erro.problemas }
      // Among the cloud errors just this code becomes an answer; permission-denied, for one, keeps
      // rejecting.
      if (erro instanceof RecusaDoEsocial || (erro instanceof ErroDaNuvem && erro.code === 'failed-precondition'))
        return { ok: false, motivo: erro.message }
      throw erro
    }
  },
})

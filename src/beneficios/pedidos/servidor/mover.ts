/*
 * Opens an order for someone allowed to act on its company, and writes a movement inside the
 * caller's transaction. The pair that `abrirPedido` returns, order and frozen lines, is also the
 * state that `gravarMovimento` takes as `antes`.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import { lancarContaDoPedido } from '../../pagar/servidor/lancarContaDoPedido'
import { PEDIDOS } from '../blocos'
import { acaoNaTela } from '../estados'
import type { EscritaDoPedido } from '../movimento'
import type { Autoria, LinhasDoPedido, PedidoBeneficio } from '../tipos'
import { gravarPedido, pedidosDoAmbiente } from './guarda'

type Quem = Pick<Contexto, 'banco' | 'ator'>

export interface PedidoAberto {
  pedido: PedidoBeneficio
  /**
   * Null while nothing has been frozen.
   */
  linhas: LinhasDoPedido | null
}

export const autoriaDe = ({ uid, nome }: Ator): Autoria => ({
  porUid: uid,
  porNome: nome,
  em: new Date().toISOString(),
})

/** O pedido de quem não tem empresa na ficha é só de quem cuida de todas. */
export async function conferirEmpresaDoPedido(quem: Quem, empresaId: string): Promise<void> {
  await conferirLimites(quem, { empresa: empresaId || 'sem empresa' })
}

export async function abrirPedido(quem: Quem, de: Banco | Transacao, pedidoId: string): Promise<PedidoAberto> {
  const guardados = pedidosDoAmbiente(de, quem.ator.orgId)
  const pedido = await guardados.pedido(pedidoId)
  if (!pedido) throw new ErroDaNuvem('not-found', 'Este pedido de benefício não existe.')
  // The company to check is in the order itself, so the order is read first; the lines are fetched
  // after the check passes.
  await conferirEmpresaDoPedido(quem, pedido.empresaId)
  return { pedido, linhas: await guardados.linhas(pedido) }
}

export const anotarNoPedido = (t: Transacao, ator: Ator, id: string, resumo: string): void =>
  anotarAcaoNaTrilha(t, ator, { colecao: PEDIDOS, docId: id, alvo: `Pedido ${id}`, resumo })

/** Por aqui passa todo movimento: o pedido, as linhas, a conta a pagar e a auditoria entram no mesmo commit. */
export async function gravarMovimento(
  t: Transacao,
  ator: Ator,
  antes: PedidoAberto,
  escrita: EscritaDoPedido,
  texto?: string,
): Promise<void> {
  // The payable comes before the order is written because it returns the order to store.
  const pedido = await lancarContaDoPedido(t, ator.orgId, { ...antes.pedido, ...escrita.patch })
  // A movement that brings no new lines keeps the earlier ones.
  const depois = { pedido, linhas: escrita.linhas ?? antes.linhas }
  await gravarPedido(t, ator.orgId, depois, antes)
  // Without `texto`, the wording comes from the last action in the trail, so the order must reach
  // this point with at least one entry.
  const feito = texto ?? acaoNaTela(depois.pedido.trilha.at(-1)!.acao).texto
  anotarNoPedido(t, ator, antes.pedido.id, `${ator.nome}: ${feito}`)
}

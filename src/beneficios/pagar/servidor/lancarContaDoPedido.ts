import type { Transacao } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { idDoComplementoDaConta } from '@/financeiro/despesa'
import { gravarDespesas, lerDespesas } from '@/financeiro/servidor/gravarDespesas'
import { contaTravada, pedidoPaga } from '../../pedidos/estados'
import { pedidosDoAmbiente } from '../../pedidos/servidor/guarda'
import type { PedidoBeneficio } from '../../pedidos/tipos'
import { assinaturaDoPedido, idDaContaDoPedido } from '../contaDoPedidoBeneficio'
import { planoDaConta } from '../planoDaConta'

const MAXIMO_DE_COMPLEMENTOS = 29

const semOEstado = (assinatura: string) => assinatura.slice(assinatura.indexOf('|'))

async function contasGuardadas(t: Transacao, ambiente: string, pedidoId: string) {
  const id = idDaContaDoPedido(pedidoId)
  const ids = [id, ...Array.from({ length: MAXIMO_DE_COMPLEMENTOS }, (_, i) => idDoComplementoDaConta(id, i + 1))]
  const lidas = await lerDespesas(t, ambiente, ids)
  return ids.flatMap(id => lidas.get(id) ?? [])
}

/** Acerta o Contas a Pagar com o pedido, no commit de quem chama, e o devolve com a `contaAPagar` a gravar. */
export async function lancarContaDoPedido(
  t: Transacao,
  ambiente: string,
  pedido: PedidoBeneficio,
  revive = pedido.trilha.at(-1)?.acao === 'aprovar',
): Promise<PedidoBeneficio> {
  const { contaAPagar: antes } = pedido
  const paga = pedidoPaga(pedido)
  if (!paga && !antes) return pedido
  const assinatura = assinaturaDoPedido(pedido)
  // Creditar e encerrar não mudam a conta: o que o financeiro fez nela, ou o mês que ele fechou, ficam como estão.
  const igual = paga && antes?.fonte && semOEstado(antes.assinatura) === semOEstado(assinatura)
  if (igual && !revive && !contaTravada(pedido)) return { ...pedido, contaAPagar: { ...antes, assinatura } }

  const { escritas, contaAPagar } = planoDaConta({
    ...{ pedido, revive, agora: agoraEmISO() },
    linhas: (paga && (await pedidosDoAmbiente(t, ambiente).linhas(pedido))?.linhas) || [],
    guardadas: await contasGuardadas(t, ambiente, pedido.id),
    fechadoAte: (await t.ler<{ fechadoAte?: string }>(`orgs/${ambiente}/config/dp`))?.fechadoAte,
  })
  const [recusa] = escritas.length ? (await gravarDespesas(t, { orgId: ambiente }, escritas)).recusas : []
  return { ...pedido, contaAPagar: { ...contaAPagar, ...(recusa && { situacao: 'erro', motivo: recusa.erro }) } }
}

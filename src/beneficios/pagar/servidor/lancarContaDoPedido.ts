import type { Transacao } from '@nuvem/servidor/banco'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import type { Despesa, EscritaDeDespesa } from '@/data/lancamentos/despesa'
import { gravarDespesas, lerDespesas } from '@/financeiro/servidor/gravarDespesas'
import { contaTravada, pedidoPaga } from '../../pedidos/estados'
import { pedidosDoAmbiente } from '../../pedidos/servidor/guarda'
import type { PedidoBeneficio } from '../../pedidos/tipos'
import { assinaturaDoPedido, idsDasContasDoPedido } from '../contaDoPedidoBeneficio'
import { planoDaConta } from '../planoDaConta'

const semOEstado = (assinatura: string) => assinatura.slice(assinatura.indexOf('|'))

async function contasGuardadas(t: Transacao, ambiente: string, pedidoId: string) {
  const ids = idsDasContasDoPedido(pedidoId)
  const lidas = await lerDespesas(t, ambiente, ids)
  return ids.flatMap(id => lidas.get(id) ?? [])
}

/** A conta que perdeu a aprovação porque o financeiro mexeu nela não a ganha de volta com o andamento do pedido. */
function herdaAAprovacao({ id, campos }: EscritaDeDespesa, guardadas: readonly Despesa[], revive: boolean): boolean {
  const atual = guardadas.find(conta => conta.id === id)
  return (campos.status ?? atual?.status) === 'Pendente' && (revive || !atual || !!atual.aprovadoPor)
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

  const guardadas = await contasGuardadas(t, ambiente, pedido.id)
  const dp = await t.ler<ParametrosDoDp>(`orgs/${ambiente}/config/dp`)
  const { escritas, contaAPagar } = planoDaConta({
    pedido,
    revive,
    agora: agoraEmISO(),
    linhas: (paga && (await pedidosDoAmbiente(t, ambiente).linhas(pedido))?.linhas) || [],
    guardadas,
    fechadoAte: dp?.fechadoAte,
  })
  const [recusa] = escritas.length ? (await gravarDespesas(t, { orgId: ambiente }, escritas)).recusas : []
  if (paga && !recusa && dp?.compras?.pagamentoDoBeneficio === 'ja-aprovado')
    for (const { id } of escritas.filter(escrita => herdaAAprovacao(escrita, guardadas, revive)))
      t.atualizar(`orgs/${ambiente}/despesas/${id}`, {
        aprovadoPor: pedido.aprovadoPorNome,
        aprovadoPorUid: pedido.aprovadoPorUid,
        aprovadoEm: hoje(),
      })
  return { ...pedido, contaAPagar: { ...contaAPagar, ...(recusa && { situacao: 'erro', motivo: recusa.erro }) } }
}

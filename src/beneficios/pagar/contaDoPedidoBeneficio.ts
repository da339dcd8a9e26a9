import type { Dia, Mes } from '@/data/calendario/dias'
import { type Despesa, idDoComplementoDaConta, idSemComplemento, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { CATEGORIAS_COM_VALE } from '@/folha/contas/categoriasDaFolha'
import { nadaACarregar, pedidoPaga } from '../pedidos/estados'
import type { CabecalhoDoPedido, PedidoBeneficio } from '../pedidos/tipos'
import { veredictoDaContaEmDobro } from './veredictoDaConta'

type Confirmacoes = ReadonlyMap<string, boolean>
type Vale = 'vt' | 'vr' | 'va'

/** De cada pessoa, a parte do mês (de 0 a 1) que um pedido de compra já paga. */
export type CoberturaDosPedidos = Record<Vale, Map<string, number>> & { pedidos: string[] }

export const ATOR_DO_PEDIDO_DE_BENEFICIO = 'Sistema — pedido de benefício'

export const idDaContaDoPedido = (pedidoId: string): string => `beneficio_${pedidoId}`

const MAXIMO_DE_COMPLEMENTOS = 29

/** A conta e os complementos que ela pode ter. Procuram-se pelo id: num mês fechado, o complemento pesa no seguinte. */
export function idsDasContasDoPedido(pedidoId: string): string[] {
  const id = idDaContaDoPedido(pedidoId)
  return [id, ...Array.from({ length: MAXIMO_DE_COMPLEMENTOS }, (_, i) => idDoComplementoDaConta(id, i + 1))]
}

export const assinaturaDoPedido = ({ estado, linhasVersao, totais, envio, datas, formaPagamento }: CabecalhoDoPedido) =>
  [
    estado,
    ...[linhasVersao, totais.totalCentavos, totais.taxaCentavos].map(numero => Math.round(numero || 0)),
    envio?.vencimento || datas?.pagarAte,
    envio?.formaPagamento || formaPagamento,
    envio?.numeroOperadora,
  ].join('|')

/** Se é pelo pedido, e não pela folha, que o vale destas pessoas chega ao Contas a Pagar. */
export function pedidoTemConta(pedido: CabecalhoDoPedido, confirmacoes?: Confirmacoes): boolean {
  const conta = pedido.contaAPagar?.assinatura === assinaturaDoPedido(pedido) ? pedido.contaAPagar : undefined
  return (
    confirmacoes?.get(pedido.id) ?? conta?.fonte ?? (pedidoPaga(pedido) && (!conta || conta.situacao === 'lancada'))
  )
}

/** `contaDe` dá `undefined` para a conta que não se leu, e `null` para a que se procurou e não existe. */
export function confirmacaoPelasContas(
  pedidos: readonly CabecalhoDoPedido[],
  contaDe: (pedidoId: string) => Despesa | null | undefined,
): Map<string, boolean> {
  const confirmacoes = new Map<string, boolean>()
  for (const pedido of pedidos) {
    const conta = contaDe(pedido.id)
    if (conta && conta.status !== 'Cancelada') confirmacoes.set(pedido.id, true)
    // O pedido que o saldo dos cartões cobriu não tem conta, e é ele que dá o vale: a folha lançá-lo seria pagá-lo outra vez.
    else if (conta !== undefined && pedidoTemConta(pedido) && !nadaACarregar(pedido)) confirmacoes.set(pedido.id, false)
  }
  return confirmacoes
}

function coberturaDoVale(pedidos: readonly PedidoBeneficio[]): Map<string, number> {
  const partes = new Map<string, Map<string, number>>()
  for (const { beneficio, operadora, pessoasIds, integral, calculados, direito } of pedidos)
    for (const id of pessoasIds) {
      const mesInteiro = Math.round(integral?.[id] ?? 0)
      if (mesInteiro <= 0) continue
      // Só no transporte duas operadoras se somam.
      const lugar = beneficio === 'VT' ? operadora : ''
      const daPessoa = partes.get(id) ?? new Map<string, number>()
      const antes = daPessoa.get(lugar) ?? 0
      const parte = (calculados[id] ?? 0) / mesInteiro
      // Pela régua do direito, cada pedido só compra o que os outros não compraram; sem ela, podem ser os mesmos dias.
      partes.set(id, daPessoa.set(lugar, direito?.[id] ? antes + parte : Math.max(antes, parte)))
    }
  const somar = (lugares: Map<string, number>) => [...lugares.values()].reduce((soma, parte) => soma + parte, 0)
  return new Map([...partes].map(([id, lugares]) => [id, Math.min(1, somar(lugares))]))
}

export function coberturaDosPedidos(
  pedidos: readonly PedidoBeneficio[],
  competencia: Mes,
  confirmacoes?: Confirmacoes,
): CoberturaDosPedidos {
  const fontes = pedidos.filter(p => p.competencia.startsWith(competencia) && pedidoTemConta(p, confirmacoes))
  const de = (vale: PedidoBeneficio['beneficio']) => coberturaDoVale(fontes.filter(p => p.beneficio === vale))
  return { vt: de('VT'), vr: de('VR'), va: de('VA'), pedidos: [...new Set(fontes.map(({ id }) => id))].sort() }
}

export interface PlanoDeCancelamentoDaFolha {
  cancelar: { id: string; motivo: string }[]
  travadas: { id: string; valorCentavos: number; motivo: string }[]
}

const PASSOU_AO_PEDIDO =
  'o benefício destas pessoas passou a ser pago pelo pedido de compra (valor bruto, à operadora).'

export function contasDaFolhaACancelar(
  despesas: readonly Despesa[],
  { manter, hoje, fechadoAte }: { manter: ReadonlySet<string>; hoje: Dia; fechadoAte?: string | null },
): PlanoDeCancelamentoDaFolha {
  const plano: PlanoDeCancelamentoDaFolha = { cancelar: [], travadas: [] }
  for (const despesa of despesas) {
    const { id, origem, status, categoriaId, valorCentavos } = despesa
    if (origem !== ORIGEM_DA_PONTE || status === 'Cancelada') continue
    if (manter.has(idSemComplemento(id)) || !CATEGORIAS_COM_VALE.has(categoriaId)) continue
    const { podeApagar, motivo } = veredictoDaContaEmDobro(despesa, hoje, fechadoAte)
    if (podeApagar) plano.cancelar.push({ id, motivo: PASSOU_AO_PEDIDO })
    else plano.travadas.push({ id, valorCentavos, motivo: motivo ?? 'já saiu dinheiro' })
  }
  return plano
}

import { mesBr } from '@/data/calendario/textos'
import { conciliarDespesaEsperada, contasFixas, porQueNaoDesce } from '@/data/lancamentos/conciliarDespesaEsperada'
import {
  type Despesa,
  type EscritaDeDespesa,
  ORIGEM_DO_PEDIDO_DE_BENEFICIO,
  type PedidoNaConta,
} from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { repartirProporcional } from '@/data/texto/numeros'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { pedidoPaga, ROTULOS_DOS_BENEFICIOS } from '../pedidos/estados'
import { FORMAS_DE_PAGAMENTO } from '../pedidos/prazos'
import { type LinhaDoPedido, type PedidoBeneficio, SEM_POSTO } from '../pedidos/tipos'
import { valorComprado } from '../pedidos/valorDaLinha'
import { ATOR_DO_PEDIDO_DE_BENEFICIO, assinaturaDoPedido, idDaContaDoPedido } from './contaDoPedidoBeneficio'

export interface ContaAConciliar {
  pedido: PedidoBeneficio
  linhas: readonly LinhaDoPedido[]
  /** A conta do pedido e os complementos dela, em ordem. */
  guardadas: readonly Despesa[]
  fechadoAte?: string | null
  agora: string
  /** Só a aprovação, ou quem pede com todas as letras, traz de volta a conta que alguém cancelou à mão. */
  revive: boolean
}

const somar = <T>(itens: readonly T[], de: (item: T) => number | undefined) =>
  itens.reduce((soma, item) => soma + (de(item) ?? 0), 0)

/** A compra é do posto da pessoa; o acerto, do posto que o causou; a taxa acompanha a carga. */
function parteQueFalta({ pedido, linhas }: ContaAConciliar, fixas: readonly Despesa[]): PedidoNaConta {
  const { competencia, beneficio, totais, acertos } = pedido
  const postos = new Map<string, number>()
  const por = (postoId: string, centavos: number) => postos.set(postoId, (postos.get(postoId) ?? 0) + centavos)
  for (const linha of linhas) por(linha.postoId || SEM_POSTO, valorComprado(linha))
  for (const { porPosto } of acertos) for (const [postoId, centavos] of Object.entries(porPosto)) por(postoId, centavos)
  const pesos = Object.fromEntries([...postos].filter(([, centavos]) => centavos > 0))
  for (const [postoId, taxa] of Object.entries(repartirProporcional(totais.taxaCentavos, pesos) ?? {}))
    por(postoId, taxa)
  for (const { postoId, centavos } of fixas.flatMap(conta => conta.beneficioPedido?.rateio ?? []))
    por(postoId, -centavos)
  const falta = totais.totalCentavos + totais.taxaCentavos - somar(fixas, conta => conta.valorCentavos)
  por(SEM_POSTO, falta - somar([...postos.values()], centavos => centavos))
  const taxaCentavos = totais.taxaCentavos - somar(fixas, conta => conta.beneficioPedido?.taxaCentavos)
  return {
    competencia,
    beneficio,
    taxaCentavos,
    carregarCentavos: falta - taxaCentavos,
    rateio: [...postos].flatMap(([postoId, centavos]) => (centavos ? { postoId, centavos } : [])),
  }
}

function camposDaConta({ id, competencia, beneficio, empresaId, operadoraNome, ...pedido }: PedidoBeneficio) {
  const { envio, datas, formaPagamento, totais } = pedido
  const naOperadora = envio ? ` Número na operadora: ${envio.numeroOperadora}.` : ''
  return {
    descricao: `${ROTULOS_DOS_BENEFICIOS[beneficio]} — ${operadoraNome} (${mesBr(competencia)})`,
    categoriaId: beneficio === 'VT' ? CATEGORIAS_DA_PONTE.vt : CATEGORIAS_DA_PONTE.vr,
    ...(empresaId && { empresaId }),
    dataCompetencia: `${competencia}-01`,
    dataVencimento: envio?.vencimento || datas?.pagarAte || `${competencia}-01`,
    status: 'Pendente',
    origem: ORIGEM_DO_PEDIDO_DE_BENEFICIO,
    pessoas: totais.pessoas,
    observacao: `Pedido ${id}. Pagamento: ${FORMAS_DE_PAGAMENTO[envio?.formaPagamento || formaPagamento]}.${naOperadora}`,
  } satisfies EscritaDeDespesa['campos']
}

const viva = ({ status }: Despesa) => status !== 'Cancelada'

/** O que gravar no Contas a Pagar para ele dizer o mesmo que o pedido, e como a conta fica. */
export function planoDaConta(entrada: ContaAConciliar) {
  const { pedido, guardadas, fechadoAte, agora, revive } = entrada
  const [base = null, ...complementos] = guardadas
  const devido = pedidoPaga(pedido) ? pedido.totais.totalCentavos + pedido.totais.taxaCentavos : 0
  const como = (situacao: string, fonte: boolean, motivo: string | null, escritas: EscritaDeDespesa[] = []) => ({
    escritas,
    contaAPagar: { assinatura: assinaturaDoPedido(pedido), situacao, fonte, motivo },
  })
  if (devido && !revive && base && !viva(base) && base.canceladaPor !== ATOR_DO_PEDIDO_DE_BENEFICIO)
    return como(
      'bloqueada',
      false,
      `A conta foi cancelada à mão no Contas a Pagar (${base.canceladaPor || 'sem nome'}).`,
    )

  const fixas = contasFixas(guardadas, fechadoAte)
  const fixo = somar(fixas, conta => conta.valorCentavos)
  const { travada, escritas } = conciliarDespesaEsperada({
    id: idDaContaDoPedido(pedido.id),
    base,
    complementos,
    fechadoAte,
    agora,
    carimbo: null,
    // Ainda que o que já não muda passe do devido, o complemento que não se pagou tem de cair.
    esperada: {
      ...camposDaConta(pedido),
      valorCentavos: Math.max(devido, fixo),
      beneficioPedido: parteQueFalta(entrada, fixas),
    },
    autor: ATOR_DO_PEDIDO_DE_BENEFICIO,
    motivoDoCancelamento: 'o pedido de benefício não deve mais este valor.',
  })
  if (travada) return como('bloqueada', guardadas.some(viva), travada.motivo)
  if (fixo > devido) {
    const agoraDeve = devido ? `o pedido agora dá ${formatarCentavos(devido)}` : 'o pedido não está mais aprovado'
    const acerto = `${agoraDeve}. O acerto é com o financeiro e a operadora.`
    return como('bloqueada', true, porQueNaoDesce(fixas, fechadoAte, acerto), escritas)
  }
  // O pedido que o saldo dos cartões zerou não gera conta, e ainda assim é ele que paga o vale do mês.
  if (pedidoPaga(pedido)) return como(devido ? 'lancada' : 'sem-valor', true, null, escritas)
  return como('cancelada', false, null, escritas)
}

/*
 * Compares benefit orders with the payroll's expense lines, and orders with each other, to report
 * a benefit that may reach accounts payable twice or not at all. Both exported functions start
 * from pedidosComConta, which keeps the orders whose own account pays the benefit. One then
 * matches those orders against payroll lines by month, category and company. The other groups them
 * by person and weighs what was bought against the month's entitlement. Nothing is written: the
 * results are records with a ready-made Portuguese text.
 */
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type Despesa, mesDaFolha, ORIGEM_DA_PONTE, ORIGEM_DO_PEDIDO_DE_BENEFICIO } from '@/data/lancamentos/despesa'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { ROTULOS_DOS_BENEFICIOS } from '../pedidos/estados'
import type { CabecalhoDoPedido, DireitoNoPedido, PedidoBeneficio } from '../pedidos/tipos'
import {
  ATOR_DO_PEDIDO_DE_BENEFICIO,
  confirmacaoPelasContas,
  idDaContaDoPedido,
  pedidoTemConta,
} from './contaDoPedidoBeneficio'

export interface ConflitoFolhaPedido {
  tipo: 'duas-fontes' | 'nenhuma-fonte'
  competencia: Mes
  empresaId: string | null
  pedidoId: string
  texto: string
}

export interface CompraEmDobro {
  competencia: Mes
  beneficio: CabecalhoDoPedido['beneficio']
  pedidos: string[]
  pessoas: number
  texto: string
}

/**
 * An order whose expense is absent from the list yields undefined, which counts as not read, so
 * the order's own data decides. Only an expense that is present and cancelled can turn the answer
 * to false.
 */
function pedidosComConta<P extends CabecalhoDoPedido>(pedidos: readonly P[], despesas: readonly Despesa[]): P[] {
  const contas = new Map(despesas.filter(d => d.origem === ORIGEM_DO_PEDIDO_DE_BENEFICIO).map(d => [d.id, d]))
  const confirmacoes = confirmacaoPelasContas(pedidos, id => contas.get(idDaContaDoPedido(id)))
  return pedidos.filter(pedido => pedidoTemConta(pedido, confirmacoes))
}

/**
 * A payroll line cancelled because an order took over still proves that the payroll relied on that
 * order, so the missing-source check keeps it.
 */
const canceladaPeloPedido = ({ status, canceladaPor, canceladaPelaCobertura }: Despesa): boolean =>
  status === 'Cancelada' && (canceladaPor === ATOR_DO_PEDIDO_DE_BENEFICIO || canceladaPelaCobertura === true)

type DaEmpresa = { empresaId?: string | null }
/**
 * A missing company on either side matches any company; only two different filled-in ids keep a
 * line and an order apart.
 */
const daMesmaEmpresa = (linha: DaEmpresa, pedido: DaEmpresa): boolean =>
  !linha.empresaId || !pedido.empresaId || linha.empresaId === pedido.empresaId

const { vt, vr } = CATEGORIAS_DA_PONTE
const relance = (mes: Mes) => `Relance a folha de ${mesBr(mes)} na Pré-Folha.`

/** Onde o vale de um mês chegou ao Contas a Pagar pela folha e pelo pedido, ou por nenhum dos dois. */
export function conflitosFolhaPedido(
  despesas: readonly Despesa[],
  pedidos: readonly CabecalhoDoPedido[],
  { desde = '' }: { desde?: Mes } = {},
): ConflitoFolhaPedido[] {
  // Months compare as text, so the default empty string lets every month through.
  const fontes = pedidosComConta(pedidos, despesas).filter(({ competencia }) => competencia >= desde)
  const daFolha = despesas.filter(d => d.origem === ORIGEM_DA_PONTE && mesDaFolha(d) >= desde)
  const doMes = agruparPor(daFolha, mesDaFolha)
  const emDobro = fontes.flatMap(({ id, competencia, beneficio, empresaId }): ConflitoFolhaPedido[] => {
    // A line counts as a second source only if it is live, in the order's category and does not
    // list the order in pedidosConsiderados. Every benefit other than VT, VA included, is looked
    // up under the vr category.
    const linhas = doMes
      .get(competencia)
      ?.filter(d => d.status !== 'Cancelada' && d.categoriaId === (beneficio === 'VT' ? vt : vr))
      .filter(d => daMesmaEmpresa(d, { empresaId }) && !d.pedidosConsiderados?.includes(id))
    if (!linhas?.length) return []
    const texto = `A folha de ${mesBr(competencia)} foi lançada sem levar em conta o pedido de benefício ${id}, que já tem conta a pagar: o vale dessas pessoas pode estar no Contas a Pagar DUAS vezes (${linhas.length} linha(s) da folha). ${relance(competencia)}`
    return [{ tipo: 'duas-fontes', competencia, empresaId: empresaId || null, pedidoId: id, texto }]
  })
  const comConta = new Set(fontes.map(({ id }) => id))
  // Os de uma empresa que a pessoa não alcança não vieram: deles não se sabe se têm conta.
  const lidos = mapaPorId(pedidos)
  // Keyed by month and order, so ten payroll lines citing the same order give one conflict,
  // carrying the company of the first line that got through.
  const sumidos = new Map<string, ConflitoFolhaPedido>()
  // Também as do salário: o pedido que pagava o vale de todos não deixou linha de vale na folha.
  for (const linha of daFolha.filter(d => d.status !== 'Cancelada' || canceladaPeloPedido(d)))
    for (const pedidoId of linha.pedidosConsiderados ?? []) {
      const competencia = mesDaFolha(linha)
      const chave = `${competencia} ${pedidoId}`
      const pedido = lidos.get(pedidoId)
      // An order that was not read is skipped rather than reported, because its absence from the
      // list says nothing about its account.
      if (!pedido || !daMesmaEmpresa(linha, pedido) || comConta.has(pedidoId) || sumidos.has(chave)) continue
      const texto = `A folha de ${mesBr(competencia)} deixou de lançar o vale de quem estava no pedido de benefício ${pedidoId} — e esse pedido não tem mais conta a pagar (cancelado, reaberto ou com a conta cancelada): o vale dessas pessoas pode ter SUMIDO do Contas a Pagar. ${relance(competencia)}`
      sumidos.set(chave, { tipo: 'nenhuma-fonte', competencia, empresaId: linha.empresaId ?? null, pedidoId, texto })
    }
  return [...emDobro, ...sumidos.values()]
}

/**
 * Number.isFinite does not convert, so one missing, NaN or text value among the four makes the
 * entitlement unreadable.
 */
const legivel = (d: DireitoNoPedido | undefined): d is DireitoNoPedido =>
  !!d && [d.dias, d.centavos, d.direitoDias, d.direitoCentavos].every(Number.isFinite)

/**
 * Needs at least one order. If any order lacks a readable entitlement for this person, the sums
 * cannot be compared and the result is 'dobro'. Otherwise 'acima' means the orders together exceed
 * the entitlement and none was released; null means nothing to report.
 */
function julgar(pessoaId: string, pedidos: readonly PedidoBeneficio[]): 'dobro' | 'acima' | null {
  const direitos = pedidos.map(({ direito }) => direito?.[pessoaId])
  if (!direitos.every(legivel)) return 'dobro'
  // VT is always measured in days; other benefits use days if any order has an entitlement in
  // days, otherwise centavos.
  const emDias = pedidos[0]!.beneficio === 'VT' || direitos.some(({ direitoDias }) => direitoDias > 0)
  const comprado = direitos.reduce((soma, d) => soma + (emDias ? d.dias : d.centavos), 0)
  // The entitlement belongs to the month, so the largest is taken, not the sum. Two VT orders of
  // 12 and 10 days against 22 give 22 > 22, no finding; 12 and 11 give 23 > 22, 'acima'.
  const direito = Math.max(...direitos.map(d => (emDias ? d.direitoDias : d.direitoCentavos)))
  return comprado > direito && !direitos.some(({ liberado }) => liberado) ? 'acima' : null
}

function compraEmDobro(pedidos: readonly PedidoBeneficio[], pessoas: number, dobro: number): CompraEmDobro {
  const { competencia, beneficio } = pedidos[0]!
  const vale = ROTULOS_DOS_BENEFICIOS[beneficio]
  const mes = mesBr(competencia)
  const nomes = pedidos.map(({ operadoraNome, operadora, id }) => operadoraNome || operadora || id).join(' e ')
  // A dobro of zero picks the over-entitlement text. With 5 people and dobro 2, the first text
  // adds that 2 of them are the unreadable cases; with 5 and 5 that part is left out.
  const texto = dobro
    ? `${pessoas} pessoa(s) estão em ${pedidos.length} pedidos de ${vale} de ${mes} com conta a pagar (${nomes})${dobro < pessoas ? `, ${dobro} delas` : ''} num pedido conferido antes da régua do direito do mês: o mesmo vale pode ter sido comprado duas vezes.`
    : `${pessoas} pessoa(s) com mais ${vale} comprado em ${mes} do que o direito do mês, sem liberação (${nomes}): a soma dos pedidos passou do direito.`
  return { competencia, beneficio, pedidos: pedidos.map(({ id }) => id), pessoas, texto }
}

export function comprasEmDobroNosPedidos(
  pedidos: readonly PedidoBeneficio[],
  despesas: readonly Despesa[] = [],
): CompraEmDobro[] {
  // Sorting by id gives the same set of orders the same joined key further down. The sort works on
  // the new array made by filter, so the caller's list keeps its order.
  const fontes = pedidosComConta(pedidos, despesas).sort((a, b) => (a.id < b.id ? -1 : 1))
  const compras = agruparPor(
    fontes.flatMap(pedido => [...new Set(pedido.pessoasIds)].map(pessoaId => ({ pedido, pessoaId }))),
    ({ pedido: p, pessoaId }) => [p.competencia, p.beneficio, p.beneficio === 'VT' && p.operadora, pessoaId].join(' '),
  )
  // Each group is one person, month and benefit, plus the operator for VT, so VT from two
  // operators is never compared. The Set above keeps a person repeated within one order from
  // looking like two purchases.
  const apontadas = [...compras.values()].flatMap(daPessoa => {
    const seus = daPessoa.map(({ pedido }) => pedido)
    const como = seus.length > 1 && julgar(daPessoa[0]!.pessoaId, seus)
    return como ? { seus, como } : []
  })
  // People who share exactly the same orders are merged into one finding.
  return [...agruparPor(apontadas, ({ seus }) => seus.map(({ id }) => id).join(' ')).values()].map(pessoas =>
    compraEmDobro(pessoas[0]!.seus, pessoas.length, pessoas.filter(({ como }) => como === 'dobro').length),
  )
}

import { somarDias } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa, LancamentoDaDespesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { cotacaoVencedora, descricaoDaCompra } from './compras'
import type { Chegada, Compra, EntradaEstornada, ItemDaCompra, RecebimentoDaCompra } from './tipos'

// 0,1 + 0,7 dá 0,7999…, e o pedido de 0,8 nunca se concluiria.
const semResto = (quantidade: number) => Math.round(quantidade * 1e6) / 1e6

export const faltaReceber = ({ quantidade, quantidadeRecebida = 0 }: ItemDaCompra): number =>
  Math.max(0, semResto(quantidade - quantidadeRecebida))

/** Só entra o que ainda faltava. */
export function receberCompra(pedidos: readonly ItemDaCompra[], chegadas: readonly Chegada[]) {
  const chegou = new Map(chegadas.map(({ itemId, quantidade }) => [itemId, Math.max(0, quantidade)]))
  const avisos: string[] = []
  let [valorRecebidoCentavos, aceitos] = [0, 0]
  const itens = pedidos.map(item => {
    const chegaram = chegou.get(item.id)
    const faltavam = faltaReceber(item)
    if (!chegaram) return item
    if (chegaram > faltavam)
      avisos.push(
        `"${item.descricao}": chegaram ${quantidadeEmTexto(chegaram)}, mas só faltavam ${quantidadeEmTexto(faltavam)}. Registrei o que cabia no pedido.`,
      )
    const aceito = Math.min(chegaram, faltavam)
    aceitos += aceito
    valorRecebidoCentavos += aceito * (item.precoUnitarioCentavos ?? 0)
    return { ...item, quantidadeRecebida: semResto((item.quantidadeRecebida ?? 0) + aceito) }
  })
  const pendentes = itens
    .map(item => ({ itemId: item.id, descricao: item.descricao, faltam: faltaReceber(item) }))
    .filter(({ faltam }) => faltam > 0)
  const estado = pendentes.length ? ('recebido-parcial' as const) : ('concluido' as const)
  return { itens, avisos, aceitos, valorRecebidoCentavos, pendentes, estado, percentual: percentualRecebido(itens) }
}

export function percentualRecebido(itens: readonly ItemDaCompra[]): number {
  const pedido = itens.reduce((soma, { quantidade }) => soma + quantidade, 0)
  const recebido = itens.reduce((soma, { quantidadeRecebida = 0 }) => soma + quantidadeRecebida, 0)
  return pedido ? Math.round((recebido / pedido) * 100) : 0
}

const valorDoQueChegou = (itens: readonly ItemDaCompra[]): number =>
  Math.round(
    somaDe(
      itens,
      ({ quantidadeRecebida = 0, precoUnitarioCentavos = 0 }) => quantidadeRecebida * precoUnitarioCentavos,
    ),
  )

/** Deve-se o que foi cotado, e não a soma dos preços arredondados: nenhuma entrega passa dele, e a última o completa. */
export function valorDaEntrega(compra: Compra, entrega: ReturnType<typeof receberCompra>): number {
  const { recebimentos } = compra
  const cobrados = recebimentos.filter(({ entradaEstornada }) => !entradaEstornada?.contaCancelada)
  const cobradoCentavos = somaDe(cobrados, ({ valorCentavos }) => valorCentavos)
  const pelosPrecosDoPedido = somaDe(cobrados, um => um.estimadoCentavos ?? um.valorCentavos)
  // O que voltou a faltar por um estorno já tem a sua conta: chegado outra vez, não se cobra de novo.
  const pelosItens = recebimentos.some(({ entradaEstornada }) => entradaEstornada)
    ? Math.max(0, valorDoQueChegou(entrega.itens) - pelosPrecosDoPedido)
    : Math.round(entrega.valorRecebidoCentavos)
  const vencedora = cotacaoVencedora(compra)
  if (!vencedora) return pelosItens
  const resta = vencedora.valorTotalCentavos - cobradoCentavos
  return Math.max(0, entrega.estado === 'concluido' ? resta : Math.min(pelosItens, resta))
}

/** A entrega conta de 0. É o id da conta e o da entrada no estoque: a mesma entrega não vira duas de cada. */
export const PREFIXO_DAS_ENTREGAS = 'compra_'
export const idDaEntrega = (compraId: string, entrega: number): string =>
  `${PREFIXO_DAS_ENTREGAS}${compraId}_${entrega}`

/** A entrega cuja entrada no estoque se desfez; nula, se não é deste pedido, ou ele já o sabe. */
export function entregaEstornada(
  { id, recebimentos }: Compra,
  { estornaDocumentoId }: { estornaDocumentoId?: string | null },
): number | null {
  const entrega = recebimentos.findIndex((_, i) => idDaEntrega(id, i) === estornaDocumentoId)
  return recebimentos[entrega] && !recebimentos[entrega].entradaEstornada ? entrega : null
}

/** A compra de que a conta é; vazio, se não é de nenhuma. */
export const compraDaConta = (despesaId: string): string => /^compra_(.+)_\d+$/.exec(despesaId)?.[1] ?? ''

export const contaCancelada = (conta: Pick<Despesa, 'status'> | null): boolean => !conta || conta.status === 'Cancelada'

export function despesaDaCompra(compra: Compra, recebimento: RecebimentoDaCompra): LancamentoDaDespesa {
  const { em, notaFiscal = '', valorCentavos, parcial = compra.estado !== 'concluido' } = recebimento
  const { categoriaId = '', postoId = '', centroCustoId = '', empresaId = '' } = compra
  const { fornecedorId = '', fornecedorNome = 'Fornecedor', prazoPagamentoDias = 0 } = cotacaoVencedora(compra) ?? {}
  const dataVencimento = somarDias(em, Math.max(0, prazoPagamentoDias))
  const origem = `Recebimento ${parcial ? 'parcial ' : ''}do pedido ${compra.numero ?? ''}`.trim()
  return {
    descricao: descricaoDaCompra(compra),
    fornecedorId,
    fornecedorNome,
    referencia: notaFiscal,
    categoriaId,
    postoId,
    centroCustoId,
    empresaId,
    dataCompetencia: em,
    dataVencimento,
    previstoPara: dataVencimento,
    valorCentavos: Math.max(0, Math.round(valorCentavos)),
    observacao: `${origem}. Lançada automaticamente pela compra.`,
  }
}

export const esperaLancamento = ({ despesaId, valorCentavos }: RecebimentoDaCompra): boolean =>
  !despesaId && valorCentavos > 0

export const comAsEntregas = (recebimentos: RecebimentoDaCompra[]) => ({
  recebimentos,
  temEntregaPorLancar: recebimentos.some(esperaLancamento),
})

const ficaram = ({ linhas, entradaEstornada }: RecebimentoDaCompra): Chegada[] =>
  linhas.filter(({ itemId }) => !entradaEstornada?.itensIds.includes(itemId))

/** Nada se apaga: as entregas contam-se de novo, sem os itens que saíram do estoque. */
export function comAEntradaEstornada(
  { itens: pedidos, estado, recebimentos: antes }: Compra,
  entrega: number,
  estorno: Omit<EntradaEstornada, 'entregasAteAi'>,
): Partial<Compra> {
  const entradaEstornada = { ...estorno, entregasAteAi: antes.length }
  const estornado = { ...antes[entrega]!, entradaEstornada }
  // Sem conta lançada, e sem nada que tenha ficado, não há o que cobrar.
  const semCobranca = esperaLancamento(estornado) && !ficaram(estornado).length
  const recebimentos = antes.with(entrega, {
    ...estornado,
    ...(semCobranca && { valorCentavos: 0, despesaPendente: false }),
  })
  const itens = recebimentos.reduce<ItemDaCompra[]>(
    (contados, recebimento) => receberCompra(contados, ficaram(recebimento)).itens,
    pedidos.map(item => ({ ...item, quantidadeRecebida: 0 })),
  )
  const chegouAlgum = itens.some(({ quantidadeRecebida }) => quantidadeRecebida)
  return {
    itens,
    ...comAsEntregas(recebimentos),
    ...(estado !== 'cancelado' && { estado: chegouAlgum ? 'recebido-parcial' : 'pedido' }),
  }
}

/**
 * Do que se estornou em cada entrega que tem conta, o que ainda não voltou a chegar. O mesmo material não responde por duas: a que
 * se estornou antes recebe-o primeiro.
 */
export function faltasDosEstornos({ itens, recebimentos }: Pick<Compra, 'itens' | 'recebimentos'>) {
  const respondidos = new Map<string, number>()
  return recebimentos.flatMap(({ despesaId, linhas, valorCentavos, entradaEstornada }, entrega) => {
    if (!despesaId || !entradaEstornada || entradaEstornada.contaCancelada) return []
    const { itensIds, entregasAteAi = entrega + 1 } = entradaEstornada
    const depois = recebimentos.slice(entregasAteAi).flatMap(ficaram)
    const quantos = (umas: readonly Chegada[], id: string) =>
      somaDe(umas, ({ itemId, quantidade }) => (itemId === id ? quantidade : 0))
    const estornados = itens.flatMap(item => {
      const { id, quantidade, precoUnitarioCentavos = 0 } = item
      const saiu = itensIds.includes(id) ? Math.min(quantos(linhas, id), quantidade) : 0
      if (!saiu) return []
      const livres = Math.max(0, quantos(depois, id) - (respondidos.get(id) ?? 0))
      const falta = Math.min(Math.max(0, saiu - livres), faltaReceber(item))
      respondidos.set(id, (respondidos.get(id) ?? 0) + saiu - falta)
      return { saiu, falta, preco: precoUnitarioCentavos }
    })
    // Pela parte da conta, que o financeiro pode ter acertado pela nota.
    const daEntrega = somaDe(itens, ({ id, precoUnitarioCentavos = 0 }) => quantos(linhas, id) * precoUnitarioCentavos)
    const doQueFalta = somaDe(estornados, ({ falta, preco }) => falta * preco)
    return {
      despesaId,
      itensIds,
      valorCentavos,
      estornados: semResto(somaDe(estornados, ({ saiu }) => saiu)),
      faltam: semResto(somaDe(estornados, ({ falta }) => falta)),
      faltamCentavos: daEntrega ? Math.round((valorCentavos * doQueFalta) / daEntrega) : 0,
    }
  })
}

const MENOR_CORRECAO = 0.9

/** Nulo quando a entrada dessa entrega não se estornou, ou já o diz. */
export function comAContaDoEstornado(
  { recebimentos }: Compra,
  despesaId: string,
  cancelada: boolean,
): Pick<Compra, 'recebimentos'> | null {
  const entrega = recebimentos.findIndex(recebimento => recebimento.despesaId === despesaId)
  const { entradaEstornada } = recebimentos[entrega] ?? {}
  if (!entradaEstornada || !!entradaEstornada.contaCancelada === cancelada) return null
  const estornado = { ...recebimentos[entrega]!, entradaEstornada: { ...entradaEstornada, contaCancelada: cancelada } }
  return { recebimentos: recebimentos.with(entrega, estornado) }
}

/**
 * A conta segue a nota do fornecedor, e a entrega segue a conta: a próxima conta só o que sobra. Uma queda grande não é correção:
 * dividiu-se a conta em parcelas, ou devolveu-se material, e a próxima não o cobra outra vez.
 */
export function comOValorDaConta(
  compra: Compra,
  despesaId: string,
  conta: Despesa | null,
): Pick<Compra, 'recebimentos'> | null {
  const { recebimentos } = compra
  const entrega = recebimentos.findIndex(recebimento => recebimento.despesaId === despesaId)
  const recebimento = recebimentos[entrega]
  if (!recebimento || !conta || contaCancelada(conta)) return null
  const { valorCentavos } = conta
  const antes = recebimento.valorCentavos
  // Mais que o dobro do pedido foi um engano ao digitar: o que vier depois é que é a correção.
  const eraEngano = antes > 2 * (cotacaoVencedora(compra)?.valorTotalCentavos ?? Number.POSITIVE_INFINITY)
  if (valorCentavos === antes || (valorCentavos < antes * MENOR_CORRECAO && !eraEngano)) return null
  return { recebimentos: recebimentos.with(entrega, { estimadoCentavos: antes, ...recebimento, valorCentavos }) }
}

/**
 * A conta se cancelou por o material não ter chegado, e ele chegou depois, com outra conta: restaurada a primeira, pagava-se
 * duas vezes. Nula enquanto nada disso aconteceu.
 */
export function entregaQueJaOCobra({ recebimentos }: Compra, despesaId: string): RecebimentoDaCompra | null {
  const entrega = recebimentos.findIndex(recebimento => recebimento.despesaId === despesaId)
  const { contaCancelada, itensIds = [], entregasAteAi = entrega + 1 } = recebimentos[entrega]?.entradaEstornada ?? {}
  const chegouDeNovo = ({ linhas, valorCentavos }: RecebimentoDaCompra) =>
    valorCentavos > 0 && linhas.some(({ itemId }) => itensIds.includes(itemId))
  return (contaCancelada && recebimentos.slice(entregasAteAi).find(chegouDeNovo)) || null
}

export function textoDaDespesaDaEntrega({ despesaId, valorCentavos }: RecebimentoDaCompra): string {
  const valor = formatarCentavos(valorCentavos)
  if (despesaId) return `Despesa de ${valor} lançada no contas a pagar.`
  return valorCentavos > 0 ? `A despesa de ${valor} fica para o Financeiro lançar.` : ''
}

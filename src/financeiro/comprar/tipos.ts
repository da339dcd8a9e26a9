import type { Dia } from '@/data/calendario/dias'

export const SITUACOES_DA_COMPRA = [
  'requisicao',
  'cotacao',
  'aguardando-aprovacao',
  'aprovado',
  'reprovado',
  'pedido',
  'recebido-parcial',
  'concluido',
  'cancelado',
] as const

export type SituacaoDaCompra = (typeof SITUACOES_DA_COMPRA)[number]

export interface ItemDaCompra {
  id: string
  descricao: string
  quantidade: number
  unidade?: string
  /** Só existe depois de escolhida a cotação. */
  precoUnitarioCentavos?: number
  quantidadeRecebida?: number
  /** O item do almoxarifado em que a entrega entra. */
  almoxItemId?: string
  almoxTamanho?: string
  /** Só dos pedidos de quando o material ficava na coleção `estoque`. */
  estoqueId?: string
}

export interface CotacaoDaCompra {
  id: string
  fornecedorId?: string
  fornecedorNome: string
  valorTotalCentavos: number
  prazoEntregaDias?: number
  /** Zero é à vista. */
  prazoPagamentoDias?: number
  /** O orçamento que o fornecedor mandou. */
  anexoUrl?: string
}

export interface Chegada {
  itemId: string
  quantidade: number
  /** O desta entrega, quando o pedido não diz um que o item do almoxarifado tenha. */
  tamanho?: string
}

/** A entrada no estoque desfeita pelo almoxarifado. */
export interface EntradaEstornada {
  em: Dia
  /** Os itens do pedido que voltaram a faltar. */
  itensIds: string[]
  /** Quantas entregas o pedido tinha: as seguintes podem ser o mesmo material, que afinal chegou. */
  entregasAteAi?: number
  /** O financeiro cancelou a conta desta entrega: o que chegar outra vez volta a dever-se. */
  contaCancelada?: boolean
}

export interface RecebimentoDaCompra {
  em: Dia
  notaFiscal?: string
  /** Como foi digitado, mesmo o que passou do pedido. */
  linhas: Chegada[]
  valorCentavos: number
  /** O que se calculou pelo pedido, se a conta depois se corrigiu. */
  estimadoCentavos?: number
  parcial?: boolean
  despesaId?: string
  /** Espera o Financeiro lançar a conta. */
  despesaPendente?: boolean
  entradaEstornada?: EntradaEstornada
}

/** O que quem pede escreve. */
export interface RequisicaoDeCompra {
  itens: ItemDaCompra[]
  solicitanteNome?: string
  justificativa?: string
  postoId?: string
  centroCustoId?: string
  categoriaId?: string
  urgente?: boolean
  /** Sai impressa na ordem de compra. */
  observacao?: string
}

/** Coleção `compras`. Só o servidor a grava. */
export interface Compra extends RequisicaoDeCompra {
  id: string
  numero?: string
  estado: SituacaoDaCompra
  empresaId?: string
  /** O do posto a que se destina, para quem não recebe esse posto. */
  postoNome?: string
  cotacoes: CotacaoDaCompra[]
  cotacaoVencedoraId?: string
  recebimentos: RecebimentoDaCompra[]
  /** Por ele se acham, entre os encerrados, os que ainda esperam o Financeiro. */
  temEntregaPorLancar?: boolean
  criadoPorUid?: string
  criadoPorNome?: string
  motivoReprovacao?: string
  reprovadoPor?: string
  aprovacao1?: { porNome: string; porUid: string; em: string } | null
  aprovadoPor?: string | null
  aprovadoPorUid?: string | null
  aprovadoEm?: Dia | null
  aprovacaoAutomatica?: boolean
}

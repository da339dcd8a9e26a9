/*
 * Narrows a list of purchases by stage, urgency, post, supplier and free text, all of which must
 * match, and keeps the order received. An empty string or false turns its criterion off, so
 * SEM_FILTRO limits by stage alone.
 */
import { normalizarTexto } from '@/data/texto/basico'
import { cotacaoVencedora } from './compras'
import { type Compra, type CotacaoDaCompra, SITUACOES_DA_COMPRA, type SituacaoDaCompra } from './tipos'

/**
 * A refused purchase is in neither abertos nor concluidos. The keys also define the values that
 * etapa accepts.
 */
export const ESTADOS_DA_ETAPA = {
  abertos: ['requisicao', 'cotacao', 'aguardando-aprovacao', 'aprovado', 'pedido', 'recebido-parcial'],
  concluidos: ['concluido', 'cancelado'],
  todos: SITUACOES_DA_COMPRA,
} satisfies Record<string, readonly SituacaoDaCompra[]>

export interface FiltroDeCompras {
  etapa: keyof typeof ESTADOS_DA_ETAPA
  urgente: boolean
  postoId: string
  fornecedorId: string
  busca: string
}

export const SEM_FILTRO: FiltroDeCompras = {
  etapa: 'abertos',
  urgente: false,
  postoId: '',
  fornecedorId: '',
  busca: '',
}

/** O que venceu; antes da escolha, todos os que cotaram. */
function fornecedoresDaCompra(compra: Compra): CotacaoDaCompra[] {
  // Once there is a winner, filtering by a supplier that lost no longer finds the purchase, though
  // the text search still does.
  const vencedora = cotacaoVencedora(compra)
  return vencedora ? [vencedora] : compra.cotacoes
}

/**
 * Missing fields are harmless: join turns undefined into empty text.
 */
const textoDaCompra = (compra: Compra, posto: string | undefined) =>
  normalizarTexto(
    [
      compra.numero,
      compra.solicitanteNome,
      compra.justificativa,
      posto,
      ...compra.itens.map(({ descricao }) => descricao),
      ...compra.cotacoes.map(({ fornecedorNome }) => fornecedorNome),
      ...compra.recebimentos.map(({ notaFiscal }) => notaFiscal),
    ].join(' '),
  )

export function filtrarCompras(
  compras: readonly Compra[],
  { etapa, urgente, postoId, fornecedorId, busca }: FiltroDeCompras,
  nomeDoPosto: (compra: Compra) => string | undefined,
): Compra[] {
  const estados: readonly SituacaoDaCompra[] = ESTADOS_DA_ETAPA[etapa]
  const procurado = normalizarTexto(busca.trim())
  // The searchable text comes last, so it is only built for purchases that passed the other
  // criteria.
  return compras.filter(
    compra =>
      estados.includes(compra.estado) &&
      (!urgente || compra.urgente) &&
      (!postoId || compra.postoId === postoId) &&
      (!fornecedorId || fornecedoresDaCompra(compra).some(cotacao => cotacao.fornecedorId === fornecedorId)) &&
      (!procurado || textoDaCompra(compra, nomeDoPosto(compra)).includes(procurado)),
  )
}

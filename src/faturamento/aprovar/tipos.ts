/*
 * Holds the vocabulary of the approval flow: the actions that can need a second person, the
 * request as it is drafted, and the request as it is stored with its author and decision.
 */
import type { Instante } from '@nuvem/comum/valores'
import type { Mes } from '@/data/calendario/dias'

/**
 * The union below is derived from this list, so a new action added here makes the compiler ask for
 * its label and its limit too.
 */
export const ACOES_COM_ALCADA = [
  'cancelar-fatura',
  'nota-de-credito',
  'desconto',
  'cancelar-nfse',
  'liberar-triagem',
] as const

export type AcaoComAlcada = (typeof ACOES_COM_ALCADA)[number]

export const ROTULOS_DA_ACAO: Readonly<Record<AcaoComAlcada, string>> = {
  'cancelar-fatura': 'Cancelar ou excluir fatura',
  'nota-de-credito': 'Nota de crédito',
  desconto: 'Desconto na baixa',
  'cancelar-nfse': 'Cancelar NFS-e',
  'liberar-triagem': 'Liberar fatura da triagem',
}

/** Acima de quantos centavos cada ação precisa de outra pessoa: zero, sempre; nulo, nunca. */
export type AlcadaDoFaturamento = Record<AcaoComAlcada, number | null>

export interface NovoPedidoDoFaturamento {
  acao: AcaoComAlcada
  alvoId: string
  faturaId?: string | null
  valorCentavos: number
  brutoCentavos?: number | null
  competencia?: Mes | null
  clienteId?: string | null
  empresaId?: string | null
  descricao: string
  motivo: string
  dados?: Record<string, unknown> | null
}

/** Coleção `faturamento_aprovacoes`: um por ação e alvo. */
export interface PedidoDeAprovacaoDoFaturamento extends NovoPedidoDoFaturamento {
  id: string
  porUid: string
  porNome: string
  criadoEm?: Instante
  /**
   * A request starts as pendente. pedeOuDecide accepts moves to aprovado, recusado or retirado,
   * and returns false for a write that ends as executado.
   */
  status: 'pendente' | 'aprovado' | 'recusado' | 'retirado' | 'executado'
  decididoPorUid: string | null
  decididoPorNome: string | null
  decididoEm: Instante | null
  motivoDecisao: string | null
  executadoEm?: Instante
}

export interface Quem {
  uid: string
  nome: string
}

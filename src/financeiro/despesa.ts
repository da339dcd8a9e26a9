import type { Dia, Mes } from '@/data/calendario/dias'

/** Sem posto nem centro de custo, é da estrutura. */
export interface ParteDoRateio {
  categoriaId: string | null
  postoId: string | null
  centroCustoId: string | null
  centavos: number
}

export interface PedidoNaConta {
  competencia: Mes
  beneficio: string
  carregarCentavos: number
  taxaCentavos: number
  rateio?: { postoId: string; centavos: number }[]
}

/** Coleção `despesas`: uma conta a pagar. Só o servidor a grava. */
export interface Despesa {
  id: string
  descricao?: string
  categoriaId?: string
  postoId?: string
  centroCustoId?: string
  empresaId?: string
  valorCentavos: number
  dataCompetencia?: Dia
  dataVencimento?: Dia
  previstoPara?: Dia
  observacao?: string
  status: 'Pendente' | 'Pago' | 'Cancelada'
  dataPagamento?: Dia
  valorPagoCentavos?: number
  jurosCentavos?: number
  multaCentavos?: number
  descontoCentavos?: number
  pagamentos?: { em: Dia; valorCentavos: number; encargosCentavos?: number }[]
  rateio?: ParteDoRateio[]
  /** A conta de um pedido de benefício tem o seu próprio rateio, por posto. */
  beneficioPedido?: PedidoNaConta
  conciliacao?: object
  remessa?: { arquivo: string; canceladaEm?: Dia }
  aprovacao1?: object | null
  aprovadoPor?: string | null
  aprovadoPorUid?: string | null
  aprovadoEm?: Dia | null
  criadoPorUid?: string
  canceladaEm?: string | null
  canceladaPor?: string | null
  origem?: string
  competenciaFolha?: Mes
  versaoPonte?: number
  pessoas?: number
  canceladaPelaCobertura?: boolean
  /** Paga férias ou 13º que a provisão mensal já levou ao resultado: não é gasto de novo. */
  usoDaProvisao?: boolean
  /** Os pedidos de compra de benefício que a folha levou em conta ao lançar este vale. */
  pedidosConsiderados?: string[]
}

export interface EscritaDeDespesa {
  op: 'criar' | 'mudar'
  id: string
  campos: Partial<
    Omit<
      Despesa,
      | 'id'
      | 'status'
      | 'dataPagamento'
      | 'valorPagoCentavos'
      | 'pagamentos'
      | 'conciliacao'
      | 'remessa'
      | 'criadoPorUid'
      | `aprova${string}`
    > & { status: 'Pendente' | 'Cancelada' }
  >
}

export type OperacaoEmDespesa = EscritaDeDespesa | { op: 'apagar'; id: string }

export interface RespostaDasDespesas {
  ids: string[]
  recusas: { id: string; erro: string }[]
}

export const DESPESAS_POR_CHAMADA = 400

export const ORIGEM_DA_PONTE = 'folha'
export const ORIGEM_DO_PEDIDO_DE_BENEFICIO = 'pedido-de-beneficio'

export const jaSaiuDinheiro = ({ status, pagamentos, valorPagoCentavos = 0, conciliacao }: Despesa): boolean =>
  status === 'Pago' || !!pagamentos?.length || valorPagoCentavos > 0 || !!conciliacao

export const estaEmRemessa = ({ remessa }: Despesa): boolean => !!remessa && !remessa.canceladaEm

/** O valor de uma conta paga, ou que o banco está para pagar, não se muda mais. */
export const valorEstaPreso = (despesa: Despesa): boolean => jaSaiuDinheiro(despesa) || estaEmRemessa(despesa)

export const idDoComplementoDaConta = (id: string, n: number): string => `${id}_compl${n}`

export const idSemComplemento = (id: string): string => id.replace(/_compl\d+$/, '')

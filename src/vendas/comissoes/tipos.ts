import type { Dia, Mes } from '@/data/calendario/dias'
import type { ItemDeComissaoNaConta } from '@/data/lancamentos/despesa'

export const BASES_DA_COMISSAO = {
  faturado: 'O que foi faturado no mês',
  recebido: 'O que o cliente pagou no mês',
  assinatura: 'A primeira mensalidade do contrato',
} as const

export const AO_DESLIGAR = {
  encerra: 'Para no dia em que sai',
  continua: 'Continua até o fim do prazo',
} as const

export type BaseDaComissao = keyof typeof BASES_DA_COMISSAO

export interface ValoresDaRegra {
  ativo: boolean
  base: BaseDaComissao
  percentualPct: number
  /** Contados do primeiro mês do contrato; zero não tem fim. */
  prazoMeses: number
  aoDesligar: keyof typeof AO_DESLIGAR
  diaDePagamento: number
  /** Nulo: sem teto. */
  tetoNoMesCentavos: number | null
  /** O que o cliente retém na fonte também conta na base. */
  retencaoEntraNaBase: boolean
}

/** Coleção `comissoes_regras`: a regra de quem vende ou, com `contratoId`, a negociada para um contrato. */
export interface RegraDeComissao extends ValoresDaRegra {
  id: string
  vendedorId: string
  vendedorNome: string
  contratoId?: string
  desligadoEm: Dia | null
  criadoEm?: unknown
}

export type RegraEfetiva = Omit<RegraDeComissao, 'contratoId' | 'criadoEm'>

export interface ItemDeComissao extends ItemDeComissaoNaConta {
  /** De onde vem, como a tabela o diz. */
  texto: string
}

export interface ApuracaoDoVendedor {
  vendedorId: string
  vendedorNome: string
  /** Quando todos os contratos são da mesma. */
  empresaId?: string
  /** Negativo quando os estornos passam do resto. */
  totalCentavos: number
  itens: ItemDeComissao[]
  despesaId: string
}

/** O mês como a tela o mostra. */
export interface ComissaoDoMes extends ApuracaoDoVendedor {
  lancada: boolean
  /** O que está no Contas a Pagar, quando já não é o que se apura. */
  lancadoCentavos?: number
  /** Por que o lançamento não muda mais. */
  presa?: string
}

/** De um mês que passou, e que ninguém lançou. */
export interface ComissaoPorLancar extends Pick<ApuracaoDoVendedor, 'vendedorNome' | 'totalCentavos'> {
  mes: Mes
  itens: ItemDeComissaoNaConta[]
}

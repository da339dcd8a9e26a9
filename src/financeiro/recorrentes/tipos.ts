import type { Dia, Mes } from '@/data/calendario/dias'

/** Coleção `contas_fixas`: o modelo de uma conta que se repete. */
export interface ContaFixa {
  id: string
  descricao: string
  fornecedorId?: string
  fornecedorNome?: string
  /** Só de quem não está no cadastro. */
  fornecedorDocumento?: string
  categoriaId?: string
  postoId?: string
  centroCustoId?: string
  empresaId?: string
  valorCentavos: number
  diaVencimento: number
  periodicidadeMeses?: number
  vigenciaInicio: Mes
  /** Vazio: sem fim. */
  vigenciaFim?: Mes
  valorEstimado?: boolean
  ativo?: boolean
  observacao?: string
  /** Quem disse por último quanto se paga, e a quem. */
  criadoPorUid?: string
  reajustadoEm?: Dia
  reajustePct?: number | null
  reajusteDeltaCentavos?: number
}

import type { Cascata, EncargosSociais, Insumo } from '@/folha/parametros/formacaoDoPreco'

export const PLANILHAS_DE_CUSTO = 'planilhas_custo'

export type StatusDaPlanilha = 'Rascunho' | 'Enviada' | 'Aprovada' | 'Perdida'

export type InsumoDaPlanilha = Insumo

export interface FuncaoDaPlanilha {
  id?: string
  funcao: string
  turno?: string
  /** O nome da escala, como "12x36". */
  cargaHoraria?: string
  quantidade: number
  salarioCentavos?: number
  /** Por pessoa. */
  adicionalCentavos?: number
}

/** Coleção `planilhas_custo`: a formação do preço de um posto. */
export interface PlanilhaDeCusto {
  id: string
  titulo: string
  status: StatusDaPlanilha
  empresaId?: string
  clienteId?: string
  clienteNome?: string
  postoId?: string | null
  funcoes?: FuncaoDaPlanilha[]
  encargos?: EncargosSociais
  simplesNacional?: boolean
  /** "IV" quando ausente. */
  anexoSimples?: string
  insumos?: InsumoDaPlanilha[]
  cascata?: Cascata
  taxaUnicaPct?: number | null
  tributoPct?: number
  kitsUniformePorAno?: number
  observacao?: string
  /** O preço do mês, calculado a cada gravação. */
  totalCentavos?: number
  criadoEm?: string
  atualizadoEm?: string
}

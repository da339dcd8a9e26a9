export const PLANILHAS_DE_CUSTO = 'planilhas_custo'

/** Vale por mês, ou por dia vezes os dias. */
export interface InsumoDaPlanilha {
  nome: string
  por?: 'pessoa' | 'posto'
  quantidade?: number
  mensalCentavos?: number
  valorDiaCentavos?: number
  dias?: number
}

/** Coleção `planilhas_custo`: a formação do preço de um posto. */
export interface PlanilhaDeCusto {
  id: string
  titulo: string
  status: 'Rascunho' | 'Enviada' | 'Aprovada' | 'Perdida'
  empresaId?: string
  clienteId?: string
  postoId?: string | null
  funcoes?: { funcao: string; quantidade: number }[]
  insumos?: InsumoDaPlanilha[]
}

import type { Dia, Mes } from '@/data/calendario/dias'

export const EXPORTACOES = 'contabil_exportacoes'

export const ORIGENS_DO_LANCAMENTO = { fatura: 'Fatura', nota_credito: 'Nota de crédito', despesa: 'Conta a pagar' }

export interface PartidaExportada {
  conta: string
  ccus: string
  valor: number
  dc: 'D' | 'C'
  documento: string
  historico: string
}

export interface LancamentoExportado {
  num: string
  data: Dia
  valor: number
  ind: string
  partidas: PartidaExportada[]
  origem: {
    tipo: keyof typeof ORIGENS_DO_LANCAMENTO
    id: string
    categoria?: string
    posto?: string
    contrato?: string
  }
  /** O `num` do lançamento, de um lote anterior, que este desfaz. */
  estornoDe?: string
  /** O documento de origem: a mesma em todos os lotes. */
  base: string
}

export interface CabecalhoDoLote {
  cnpj: string
  competencia: Mes
  planoDeContas: string
  /** Na hora do negócio: os dez primeiros caracteres são o dia que vai no arquivo. */
  geradoEm: string
  numero: number
  empresaNome: string
}

export type MotivoDeFicarFora = 'semEmpresa' | 'canceladas' | 'previstas' | 'semCompetencia' | 'folha'
export type ForaDoLote = Partial<Record<MotivoDeFicarFora, number>>

/** Coleção `contabil_exportacoes`. Nunca muda. */
export interface LoteDeExportacao {
  id: string
  numero: number
  competencia: Mes
  empresaId: string
  geradoEm: string
  geradoPorNome: string
  cabecalho: CabecalhoDoLote
  lancamentos?: LancamentoExportado[]
  hash: string
  resumo: { novos: number; corrigidos: number; estornados: number }
  foraDoLote?: ForaDoLote
  foraSempre?: string
  /** Os contadores de cujas contas este lote se serviu. */
  contasDe?: string[]
}

import type { Dia, Mes } from '@/data/calendario/dias'
import type { Fatura } from '@/faturamento/tipos'

/** Na ordem em que a DRE os mostra. */
export const NOMES_DOS_TRIBUTOS = {
  iss: 'ISS',
  'pis-cofins': 'PIS e COFINS',
  cbs: 'CBS',
  das: 'Simples Nacional (DAS)',
  irpj: 'IRPJ',
  csll: 'CSLL',
} as const

export type TipoDeTributo = keyof typeof NOMES_DOS_TRIBUTOS

export interface GuiaProjetada {
  id: string
  tipo: TipoDeTributo
  /** A do trimestre é o último mês dele. */
  competencia: Mes
  descricao: string
  devidoCentavos: number
  /** Nunca mais do que o devido. */
  retidoCentavos: number
  vencimento: Dia
  explicacao: string
  municipioIbge?: string
  diaAConfirmar?: true
}

export interface ProjecaoDosTributos {
  guias: GuiaProjetada[]
  avisos: string[]
  totalDevidoCentavos: number
  totalAPagarCentavos: number
}

export type IssPorMunicipio = (fatura: Fatura) => { ibge: string; nome: string; issPct: number | null } | null

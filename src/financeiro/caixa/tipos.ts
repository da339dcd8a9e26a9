import type { Dia } from '@/data/calendario/dias'

export const ROTULOS_DO_CAIXA = {
  abertura: 'Abertura',
  pagamento: 'Pagamento',
  recebimento: 'Recebimento',
  suprimento: 'Suprimento',
  sangria: 'Sangria',
  acerto: 'Acerto',
  contagem: 'Contagem',
  aprovacao: 'Aprovação',
} as const

export type TipoDeMovimento = keyof typeof ROTULOS_DO_CAIXA

export const saiDaGaveta = (tipo: TipoDeMovimento): boolean => tipo === 'sangria' || tipo === 'pagamento'

/** Coleção `caixa_movimentos`. Nada se muda nem se apaga: corrigir é lançar outro. */
export interface MovimentoDeCaixa {
  id: string
  contaId: string
  empresaId?: string
  tipo: TipoDeMovimento
  /** Quando foi lançado; `dia` é o dia a que pertence. */
  em: string
  dia: Dia
  valorCentavos: number
  /** Quem está com o dinheiro; numa aprovação, quem aprova. */
  responsavel: string
  /** Quem lançou. */
  responsavelUid?: string
  motivo?: string
  sentido?: 'sobra' | 'falta'
  contraContaId?: string
  transferenciaId?: string
  despesaId?: string
  faturaId?: string
  categoriaId?: string
  postoId?: string
  centroCustoId?: string
  /** O movimento que esta aprovação aprova. */
  refId?: string
  criadoPor?: string
  contadoCentavos?: number
  esperadoCentavos?: number
  /** O limite que valia ao lançar: mudá-lo depois não rejulga a diferença. */
  limiteAprovacaoCentavos?: number
  criadoEm?: string
}

export interface LinhaDoCaixa {
  movimento: MovimentoDeCaixa
  efeitoCentavos: number
  saldoDepoisCentavos: number
  pendente: boolean
  /** Antes da aprovação, um lançamento mais novo trouxe a mesma diferença. */
  substituida?: boolean
  aprovadoPor?: string
  diferencaCentavos?: number
  aviso?: string
}

export interface ContagemDoCaixa {
  em: string
  dia: Dia
  responsavel: string
  esperadoCentavos: number
  contadoCentavos: number
  diferencaCentavos: number
  pendente: boolean
  aprovadoPor?: string
}

export interface EstadoDoCaixa {
  contaId: string
  saldoCentavos: number
  aberto: boolean
  aberturaEm: string | null
  linhas: LinhaDoCaixa[]
  ultimaContagem: ContagemDoCaixa | null
  pendentes: LinhaDoCaixa[]
  faltasCentavos: number
  sobrasCentavos: number
  acimaDoTeto: boolean
  avisos: string[]
}

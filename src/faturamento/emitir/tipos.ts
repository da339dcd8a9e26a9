import type { Dia, Mes } from '@/data/calendario/dias'
import type { ValorDoMes } from '../contratos/valorDoMes'
import type { AchadoDaAuditoria, Fatura, RetencoesDaFatura } from '../tipos'
import type { AchadoDaSaida } from './conferirASaida'

/** Uma fonte, num mês, que ainda não tem fatura emitida. */
export interface ItemAFaturar {
  /** A mesma de uma leitura para a outra. */
  chave: string
  /** "avulsa" é a prevista adicional, ou sem contrato. */
  origem: 'contrato' | 'medicao' | 'avulsa' | 'evento'
  clienteId?: string
  contratoId?: string
  empresaId?: string
  medicaoId?: string
  /** A prevista que a emissão aproveita ou, numa medição, substitui. */
  faturaPrevistaId?: string
  postoIds: string[]
  descricao: string
  competencia: Mes
  previstoCentavos: number
  glosaCentavos: number
  reajusteAplicado?: ValorDoMes['reajusteAplicado']
  brutoCentavos: number
  /** Do mês em que o contrato começa, ou acaba. */
  dias?: number | undefined
  retencoes: RetencoesDaFatura | null
  retidoCentavos: number
  liquidoCentavos: number
  dataPrevista: Dia
  dataVencimento: Dia
  envioAte: Dia
  limiteDoCliente: Dia
  situacao: 'no_prazo' | 'atrasado' | 'bloqueado'
  /** O que impede a emissão. */
  motivos: string[]
  alertas: string[]
  /** O cliente pagou-a antes de ela sair: nada vence. */
  jaPaga?: boolean
  /** O que, em `motivos` e `alertas`, se perguntaria também se ela saísse de outra maneira. */
  saida?: readonly AchadoDaSaida[]
}

export interface TotaisDaCompetencia {
  competencia: Mes
  /** De todas as fontes do mês, faturadas ou não. */
  previstoCentavos: number
  aFaturarCentavos: number
  atrasadoCentavos: number
  bloqueadoCentavos: number
  glosaCentavos: number
  fontes: number
  faturadoCentavos: number
  faturadoEventosCentavos: number
  realizacaoPct: number | null
}

export interface ResultadoDoAFaturar {
  itens: ItemAFaturar[]
  porCompetencia: TotaisDaCompetencia[]
  limiteMeses: number
  desde: Dia
  ate: Dia
}

export type PedidoDeEmissao = {
  justificativa?: string
  /** No lugar do combinado; a avulsa traz o dela no corpo. */
  dataVencimento?: Dia
} & (
  | { tipo: 'contrato'; contratoId: string; competencia: Mes }
  | { tipo: 'medicao'; medicaoId: string; corpo?: Omit<Fatura, 'id'> }
  | { tipo: 'prevista'; faturaId: string }
  | ({ tipo: 'avulsa'; corpo: Omit<Fatura, 'id'>; idempotencia: string } & Pick<Fatura, 'adicional' | 'cobraOMes'>)
)

export interface ResultadoDaEmissao {
  chave: string
  estado: 'criada' | 'emitida' | 'ja-estava' | 'pulada' | 'falhou' | 'em-triagem' | 'precisa-aprovacao'
  texto: string
  faturaId: string | null
  numero: string | null
  achados: AchadoDaAuditoria[]
}

import type { Mes } from '@/data/calendario/dias'
import type { Beneficio } from '../compraDeBeneficio'
import type { FichaDaLinha, PedidoBeneficio } from '../pedidos/tipos'
import type { IntegracaoVt, TarifaVt } from '../tipos'

export const APURACOES = 'beneficios_apuracoes'
export const LOTES_DAS_APURACOES = 'beneficios_apuracoes_lotes'
export const EXTRATOS = 'beneficios_extratos'

/** Centavos por id de posto. */
export type PorPosto = Record<string, number>

/** Pessoa, e dela a chave da conta. */
export type PorPessoaEConta<T> = Map<string, Map<string, T>>

/** O transporte como estava quando as linhas foram congeladas. */
export interface VtDoPedido {
  postoId: string | null
  ficha: FichaDaLinha | null
  tabela: TarifaVt[] | null
  integracoes: IntegracaoVt[] | null
}

export interface CompradoDaConta extends VtDoPedido {
  chave: string
  beneficio: Beneficio
  operadora: string | null
  centavos: number
  dias: number
  valorDiaCentavos: number
  pedidos: string[]
  /** Comprado fora do sistema: vale o que a escala previa. */
  pelaEscala?: true
}

export interface CompradoNosPedidos {
  porPessoa: PorPessoaEConta<CompradoDaConta>
  pedidos: PedidoBeneficio[]
  semLinhas: PedidoBeneficio[]
  naoPagam: PedidoBeneficio[]
}

export interface ContaDoMes {
  previstoCentavos: number
  diasPrevistos: number
  valorDiaCentavos: number
  realizadoCentavos: number
  diasRealizados: number
  diferencaCentavos: number
  realizadoPorPosto: PorPosto
  diferencaPorPosto: PorPosto
  semPonto?: true
  /** O desconto do empregado sobre o realizado que a folha do mês não fez. */
  descontoDiferencaCentavos?: number
  pelaEscala?: true
}

/** Saldo positivo, a empresa deve; negativo, sobrou no cartão. */
export interface ContaApurada extends ContaDoMes {
  saldoAnteriorCentavos: number
  acertosCentavos: number
  saldoCentavos: number
  saldoPorPosto: PorPosto
  saldoDescontoCentavos: number
  /** Sem compra no mês: só leva o saldo adiante. */
  soSaldo?: true
}

export interface ExplicacoesDoMes {
  porQue: Record<string, string[]>
  foraDaConta: string[]
  avisos: string[]
}

export interface MesDaPessoaNaConta extends ExplicacoesDoMes {
  funcionarioId: string
  nome: string
  contas: Record<string, ContaDoMes>
}

export interface PessoaApurada {
  nome: string
  contas: Record<string, ContaApurada>
}

export interface TotaisDaApuracao {
  pessoas: number
  previstoCentavos: number
  realizadoCentavos: number
  diferencaCentavos: number
  descontoDiferencaCentavos: number
  saldoCentavos: number
  semPonto: number
}

/** Coleção `beneficios_apuracoes`: um mês de uma empresa. Grava-se por último, e é ela que faz valer os lotes. */
export interface ApuracaoBeneficio {
  id: string
  competencia: Mes
  empresaId: string
  empresaNome: string
  versao: number
  /** Distingue duas gravações, ainda que da mesma versão. */
  gravacao: string
  motivo: string
  apuradoPorNome: string
  apuradoEm: string
  anterior: { id: string; competencia: Mes; versao: number } | null
  /** A versão das linhas de cada pedido contado. */
  pedidos: Record<string, number>
  acertosConsiderados?: Record<string, string>
  totais: TotaisDaApuracao
  porPosto: Record<string, Partial<Record<Beneficio, { previstoCentavos: number; realizadoCentavos: number }>>>
  baseLida: string
  lotes: number
  pessoasNosLotes: number
  /** O que a apuração daria hoje a mais, ou a menos: só a rotina da manhã o diz, e apurar de novo o tira. */
  mudouDepois?: { pessoas: number; centavos: number } | null
}

/** Coleção `beneficios_apuracoes_lotes`. */
export interface LoteDaApuracao {
  id: string
  versaoId: string
  empresaId: string
  indice: number
  pessoasIds: string[]
  pessoas: Record<string, PessoaApurada>
}

/** Coleção `beneficios_extratos`: a página de uma pessoa na apuração de um mês. */
export interface ExtratoDaApuracao extends PessoaApurada, Partial<ExplicacoesDoMes> {
  id: string
  funcionarioId: string
  apuracaoId: string
  competencia: Mes
  empresaId: string
  versao: number
  gravacao: string
}

/** A apuração com as pessoas dos seus lotes. */
export type Retrato = ApuracaoBeneficio & Pick<LoteDaApuracao, 'pessoas'>

export type ApuracaoComPessoas = Pick<Retrato, 'id' | 'competencia' | 'empresaId' | 'versao' | 'pessoas'>

export interface MovimentoDaConta {
  competencia: Mes
  tipo: 'retrato' | 'acerto' | 'diferenca'
  centavos: number
  porPosto: PorPosto
  origem: string
  texto: string
  /** O acerto de um pedido que ainda não paga. */
  reservado?: true
  saldoDepois: number
}

export interface ExtratoDaConta {
  funcionarioId: string
  chave: string
  movimentos: MovimentoDaConta[]
  saldo: number
  saldoPorPosto: PorPosto
  saldoDescontoCentavos: number
  apuradoAte: Mes | null
  fonte: { competencia: Mes; versao: number; porNome: string; em: string } | null
}

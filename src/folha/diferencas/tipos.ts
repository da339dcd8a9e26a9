import type { Dia, Mes } from '@/data/calendario/dias'
import type { NaturezaDoLancamento } from '../lancamentos/naturezas'
import type { OpcaoDaComplementar, RegraDoAfastamento } from '../parametros/mesJaPago'

export interface PropostaDeDiferenca {
  natureza: NaturezaDoLancamento
  valorCentavos: number
  motivo: string
  causa?: 'afastamento'
}

/** Uma razão para se dever algo que a conta do mês, refeita, não diz. */
export interface CausaApurada {
  natureza: NaturezaDoLancamento
  centavos: number
  porque: string
  /** Como se diz o que, ao contrário, a folha deixou de descontar. */
  porDescontar?: { rotulo: string; descontado: number }
}

/** O que se reabre para acertar de uma vez o que a mesma tabela da lei mudou a muitos. */
export type DeTodos = 'folha' | 'decimo'

export interface OutraDiferenca {
  rotulo: string
  de: number
  para: number
  /** Nenhum lançamento nem complementar a acerta: espera que alguém decida. */
  porDecidir?: true
  deTodos?: DeTodos
}

export interface DiferencasDaPessoa {
  funcionarioId: string
  funcionarioNome: string
  /** A linha paga não guardou o salário: a conta foi refeita com o de hoje. */
  salarioDeHoje: boolean
  propostas: PropostaDeDiferenca[]
  jaLancadoCentavos: number
  aMaoCentavos: number
  /** Mudou, mas não vira lançamento sozinho. */
  outras: OutraDiferenca[]
  saiuDaConta: boolean
  /** De quem saiu da conta. */
  comoReabrir?: string
  afastamento?: {
    de: number
    para: number
    valorCentavos: number
    puro: boolean
    regra: RegraDoAfastamento
    retida: PropostaDeDiferenca | null
  }
}

export interface PessoaComDiferencas extends DiferencasDaPessoa {
  empresaId: string
  /** Os dias com uma falta lançada e um turno inteiro batido, que o telefone pode só ter entregado depois do fechamento. */
  faltasComBatidas: readonly Dia[]
  /** A primeira folha aberta da empresa dela, quando não é a da maioria; nula, se ainda não há nenhuma. */
  entraEm?: Mes | null
  /** Saiu neste dia, e já nenhuma folha nem o acerto lhe paga a diferença: resta uma complementar. */
  saiuEm?: Dia
}

/** Coleção `recados_do_mes_fechado`: um por mês pago e pessoa. */
export interface RecadoDoMesFechado {
  id: string
  competencia: Mes
  funcionarioId: string
  ultimaMudancaEm?: string
  /** Se a última foi a revisão do mês inteiro que a deixou, a que havia antes dela. */
  daRevisao?: { em: string; antes: string }
  dispensa?: { em: string; por: string; porUid: string; motivo: string; assinatura: string }
}

export interface LinhaDaComplementar {
  funcionarioId: string
  funcionarioNome: string
  verbas: { natureza: NaturezaDoLancamento; rotulo: string; valorCentavos: number; motivo: string }[]
  brutoCentavos: number
  baseInssAntesCentavos: number
  inssCentavos: number
  baseIrrfCentavos: number
  irrfCentavos: number
  irrfComo: string
  fgtsCentavos: number
  inssPatronalCentavos: number
  liquidoCentavos: number
  custoCentavos: number
}

/** Um documento de `folhas_complementares`, sem as linhas. Depois de gravada, só se cancela. */
export interface CabecalhoDaComplementar {
  id: string
  competencia: Mes
  empresaId: string | null
  fechamentoId: string
  numero: number
  pagamentoEm: Dia
  motivo: string
  opcaoEsocial: OpcaoDaComplementar
  totalBrutoCentavos: number
  totalLiquidoCentavos: number
  totalCustoCentavos: number
  criadaEm: string
  criadaPor: string
  criadaPorNome: string
  canceladaEm: string | null
  canceladaPor?: string
  motivoCancelamento?: string
  atualizadoEm?: string
  linhasGuardadas?: { versao: string; total: number }
}

export interface FolhaComplementar extends CabecalhoDaComplementar {
  linhas: LinhaDaComplementar[]
}

/*
 * Shapes shared by the benefit reports, from the data read to the table shown. `BaseDosRelatorios`
 * holds the sources, from which the period's `FatoDoRelatorio` entries are derived. A `Montador`
 * receives both inside `ContextoDoRelatorio` and returns columns, rows, highlights and notices.
 * Amounts whose names end in `Centavos` are in cents, so 1250 stands for R$ 12.50.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import type { PlanilhaDeCusto } from '@/vendas/planilhas/tipos'
import type { Beneficio } from '../compraDeBeneficio'
import type { ApuracaoBeneficio, ContaDoMes, Retrato } from '../contaCorrente/tipos'
import type { LinhasDoPedido, PedidoBeneficio } from '../pedidos/tipos'

/** "pct" vem em décimos: 125 é 12,5%. */
export type TipoDoValor = 'texto' | 'numero' | 'centavos' | 'pct' | 'data' | 'competencia'
export type Valor = string | number | null | undefined
/**
 * Keyed by the `chave` of a column: a row holds raw values, and the column's `tipo` decides how
 * they are written.
 */
export type LinhaDoRelatorio = Record<string, Valor>

export interface ColunaDoRelatorio {
  chave: string
  titulo: string
  tipo: TipoDoValor
  soma: boolean
}

export interface DestaqueDoRelatorio {
  rotulo: string
  valor: number
  tipo: TipoDoValor
  apoio?: string
}

export interface RelatorioDeBeneficio {
  /**
   * Also looked up in the catalogue for the sheet name, and used in the names of exported files.
   */
  id: string
  titulo: string
  colunas: ColunaDoRelatorio[]
  linhas: LinhaDoRelatorio[]
  totais?: Record<string, number>
  destaques: DestaqueDoRelatorio[]
  /**
   * The page uses each text as its React key, so two notices in one report must not be identical.
   */
  avisos: string[]
  /**
   * Shown in place of the rows when there are none.
   */
  vazio: string
  /** Os filtros que ele não aplica, como a pessoa os lê. */
  ignora?: string[]
}

export type CampoDoFiltro =
  | 'empresa'
  | 'posto'
  | 'cliente'
  | 'contrato'
  | 'cargo'
  | 'convencao'
  | 'escala'
  | 'situacao'
  | 'operadora'
  | 'beneficio'

/**
 * A report can also be grouped by month or by person, which have no option list among the filter
 * fields.
 */
export type Agrupamento = CampoDoFiltro | 'competencia' | 'pessoa'

/**
 * Each `CampoDoFiltro` holds the id of the chosen option, not its name.
 */
export interface FiltrosDoRelatorio extends Record<CampoDoFiltro, string> {
  de: Mes
  ate: Mes
  movimento: '' | 'admitidos' | 'desligados' | 'movimentados'
  divergencia: boolean
  busca: string
  /**
   * Together with `de`, `ate` and `empresa` this decides which order lines are downloaded; the
   * other filters work on facts already in memory.
   */
  incluirNaoPagos: boolean
  agrupar: Agrupamento
}

/** A parte de uma pessoa, num posto, em um pedido comprado. */
export interface FatoDoRelatorio {
  funcionarioId: string
  nome: string
  cpf: string | null
  empresaId: string
  empresaNome: string
  postoId: string
  postoNome: string
  clienteId: string
  clienteNome: string
  contratoId: string
  contratoNome: string
  cargo: string
  convencao: string
  escala: string
  situacao: string
  beneficio: Beneficio
  operadora: string
  operadoraNome: string
  competencia: Mes
  conta: string
  dias: number
  cargaCentavos: number
  acertoCentavos: number
  efetivoCentavos: number
  taxaCentavos: number
  brutoCentavos: number
  descontoCentavos: number
  custoEmpresaCentavos: number
  descontosDoMes: { rotulo: string; n: number }[]
  vtPessoaCentavos: number | null
  salarioCentavos: number | null
  cidade: string
  admissao: Dia | null
  desligamento: Dia | null
  saiu: boolean
  /**
   * These figures belong to the whole account. If two orders of one account both carry 10000
   * expected, adding both would give 20000; counting the one flagged `primeiroDaConta` keeps it at
   * 10000.
   */
  apurada?: Pick<ContaDoMes, 'semPonto' | 'previstoCentavos' | 'realizadoCentavos' | 'diasPrevistos' | 'diasRealizados'>
  /** A apuração é da conta, e não do pedido: só se soma neste. */
  primeiroDaConta: boolean
}

export interface BaseDosRelatorios {
  /**
   * Reaches further back than the period when a company's balance needs earlier orders, so it must
   * be narrowed before adding up purchases.
   */
  pedidos: readonly PedidoBeneficio[]
  /** As linhas congeladas que se conseguiu ler, pelo id do pedido. */
  linhas: ReadonlyMap<string, LinhasDoPedido>
  /**
   * Headers cover more months than `apuracoes`, which holds the full snapshots of those in the
   * period and of each company's latest.
   */
  cabecalhos: readonly ApuracaoBeneficio[]
  apuracoes: readonly Retrato[]
  funcionarios: readonly Funcionario[]
  postos: readonly Posto[]
  clientes: readonly Cliente[]
  contratos: readonly Contrato[]
  escalas: readonly Lotacao[]
  /** Ausentes para quem não as pode ler. */
  planilhas?: readonly PlanilhaDeCusto[]
  config: Pick<ParametrosDoDp, 'pedidoBeneficio'>
  /**
   * Passed in rather than read from the clock, so one base is computed against a single day.
   */
  hoje: Dia
  /**
   * By the id of the `envio`, with `estado` already resolved when the base was assembled.
   */
  envios: ReadonlyMap<string, { estado: string; motivo?: string | null }>
}

export interface FatosDoPeriodo {
  fatos: FatoDoRelatorio[]
  avisos: string[]
}

/** Por `chaveDoSaldo`, e em cada empresa por `chaveDoSaldoNaEmpresa`. Positivo, a empresa deve; negativo, sobrou no cartão. */
export type Saldos = ReadonlyMap<string, number>

export interface ContextoDoRelatorio {
  base: BaseDosRelatorios
  filtros: FiltrosDoRelatorio
  todos: FatosDoPeriodo
  fatos: FatoDoRelatorio[]
  saldos: Saldos
  agrupar: Agrupamento
}

/**
 * `id` and `totais` are left out because the caller supplies them, so a `Montador` can't set
 * either.
 */
export type Montador = (contexto: ContextoDoRelatorio) => Omit<RelatorioDeBeneficio, 'id' | 'totais'>

/*
 * Defines the shape of a spending limit as written, as stored and as evaluated, along with the
 * small rules that server and screens share. A limit starts as editable fields, gains identity and
 * history when saved, and yields a separate result for a given month. Keeping the rules for
 * active, approval and passed ceiling here makes the approval flow and the interface agree.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import type { Compra } from '../comprar/tipos'
import type { PostoDaMargem } from '../margens/movimentoDoPeriodo'
import type { CategoriaFinanceira } from '../plano/planoDeContas'
import type { ContaFixa } from '../recorrentes/tipos'

export const ALERTA_PADRAO_PCT = 80

/**
 * The keys are what gets stored and the texts are what people read, so a label can change freely
 * but a key cannot.
 */
export const ESCOPOS = { cliente: 'Cliente', posto: 'Posto', setor: 'Setor interno' } as const
export type EscopoDoLimite = keyof typeof ESCOPOS

/**
 * Must have an entry for each scope, as the server builds the path of the target from it. The
 * scope list in the schema of gravarLimite is written separately and has to follow as well.
 */
export const COLECAO_DO_ESCOPO = { cliente: 'clientes', posto: 'postos', setor: 'centros_custo' } as const

/**
 * The type says which number counts. Both may be filled in, for example after switching types in
 * the form, and the other one is then just kept.
 */
export interface Teto {
  tipo: 'valor' | 'percentual-da-receita'
  valorCentavos?: number
  percentual?: number
}

/** O que quem cuida do limite escreve; o teto de fora é o do mês. */
export interface CamposDoLimite extends Teto {
  escopo: EscopoDoLimite
  alvoId: string
  /**
   * Empty or null means the limit covers every category.
   */
  categoriaId?: string | null
  /**
   * Null means the year is not watched. When present, it has its own type and amount, independent
   * of the month's.
   */
  anual?: Teto | null
  ativo?: boolean
  modo?: 'avisar' | 'aprovar'
  alertaPct?: number
  observacao?: string
}

export interface LimiteDeGasto extends CamposDoLimite {
  id: string
  /**
   * The name as it was at the last save, used when the target can no longer be found.
   */
  alvoNome?: string
  criadoEm?: string
  criadoPor?: string
  atualizadoEm?: string
  atualizadoPor?: string
  historico?: { em: string; por: string; resumo: string }[]
}

/** `financeiro_config/limites`. Só o servidor o grava; um limite se desliga, nunca sai da lista. */
export interface DocumentoDosLimites {
  id: string
  limites?: LimiteDeGasto[]
}

/**
 * A limit without the field counts as on; only an explicit false turns it off.
 */
export const limiteAtivo = ({ ativo }: CamposDoLimite): boolean => ativo !== false

/**
 * Turning a limit off also ends its demand for approval, whatever its modo says.
 */
export const pedeAprovacao = (limite: CamposDoLimite): boolean => limiteAtivo(limite) && limite.modo === 'aprovar'

export const ehPercentual = (teto: Teto | null | undefined): boolean => teto?.tipo === 'percentual-da-receita'

/**
 * The order carries meaning, from worst to best, and the type is derived from it, so a new
 * situation must be inserted at its proper rank.
 */
export const DA_PIOR_A_MELHOR = ['deficitario', 'estourado', 'vai-estourar', 'sem-teto', 'atencao', 'dentro'] as const
export type SituacaoDoLimite = (typeof DA_PIOR_A_MELHOR)[number]

/**
 * Being on the way to the ceiling ('vai-estourar') does not count as having passed it, and neither
 * does an absent situation.
 */
export const passouDoTeto = (situacao?: SituacaoDoLimite): boolean =>
  situacao === 'estourado' || situacao === 'deficitario'

export type OrigemDaReceita = 'faturas' | 'contrato' | 'media' | 'nenhuma'

interface Avaliacao {
  tipo: Teto['tipo']
  percentual?: number
  /** Nulo quando não há receita de que tirar o percentual. */
  tetoCentavos: number | null
  tetoExplicado: string
  realizadoCentavos: number
  comprometidoCentavos: number
  totalCentavos: number
  receitaCentavos: number
  /**
   * Null is different from zero: with null the screen draws no bar, with zero it draws an empty
   * one.
   */
  pct: number | null
  ritmoCentavos: number | null
  situacao: SituacaoDoLimite
}

export interface AvaliacaoDoAno extends Avaliacao {
  fracaoDoAno: number
  teoricoCentavos: number | null
}

export interface LinhaDoLimite extends Avaliacao {
  limiteId: string
  alvoNome: string
  pedidos: number
  receitaOrigem: OrigemDaReceita
  previstoCentavos: number
  projetadoCentavos: number
  estouraNoDia: number | null
  /**
   * Kept apart from situacao so the screen can colour the month's bar by the month alone while the
   * seal shows the overall state.
   */
  situacaoDoMes: SituacaoDoLimite
  anual?: AvaliacaoDoAno
}

type Nomes = ReadonlyMap<string, string | undefined>

/**
 * Today's date comes in as data along with the lists, so whoever evaluates works from one fixed
 * day. The optional lists and names may be absent, and readers have to allow for that.
 */
export interface DadosDosLimites {
  limites: readonly LimiteDeGasto[]
  hoje: Dia
  despesas: readonly Despesa[]
  postos: readonly PostoDaMargem[]
  compras?: readonly Compra[]
  faturas?: readonly Fatura[]
  contratos?: readonly Contrato[]
  contasFixas?: readonly ContaFixa[]
  categorias?: readonly CategoriaFinanceira[]
  nomeDoPosto?: Nomes
  nomeDoSetor?: Nomes
  nomeDoCliente?: Nomes
}

/**
 * The month stays outside the shared data, so the same set can be evaluated for different months.
 */
export type DadosDoMes = DadosDosLimites & { mes: Mes }

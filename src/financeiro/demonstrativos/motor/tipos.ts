import type { Dia, Mes } from '@/data/calendario/dias'
import type { GrupoDeCategoria } from '../../plano/planoDeContas'

export type TipoDeDemonstrativo = 'dre' | 'dfc'
export type Regime = 'competencia' | 'caixa'
export type ModoDoCaixa = 'realizado' | 'previsto' | 'ambos'
export type Passo = 'periodo' | 'dia' | 'semana' | 'mes' | 'trimestre' | 'ano'
export type Eixo = 'tempo' | 'cliente' | 'posto' | 'setor' | 'empresa'
export type Escopo = 'todos' | 'estrutura' | 'cliente' | 'posto' | 'setor'
export type Comparacao = '' | 'anterior' | 'ano-anterior'

/** O que muda os números. */
export interface RecorteDoDemonstrativo {
  de: Mes | Dia
  ate: Mes | Dia
  regime: Regime
  eixo: Eixo
  passo: Passo
  comparar: Comparacao
  escopo: Escopo
  escopoId: string
  conta: string
  modo: ModoDoCaixa
  previstas: boolean
  atraso: boolean
}

export interface Analises {
  av: boolean
  ah: boolean
  orcado: boolean
}

export interface FiltrosDoDemonstrativo extends RecorteDoDemonstrativo, Analises {
  nivel: number
  zeros: boolean
}

/** Um valor já posto numa linha, num dia e num mês. */
export interface FatoDoDemonstrativo {
  origem: 'fatura' | 'despesa' | 'evento' | 'transferencia' | 'estimativa'
  docId: string
  descricao: string
  data: Dia
  competencia: Mes
  valorCentavos: number
  linhaId: string
  grupo: GrupoDeCategoria | 'informativo' | 'deducao' | 'financeira' | 'transferencia' | 'tributo'
  categoriaId: string
  previsto: boolean
  /** O do gasto, ainda que se pague noutro: o posto é do cliente de então. */
  mesDoGasto?: Mes
  clienteId?: string
  postoId?: string
  centroCustoId?: string
  contaBancariaId?: string
  empresaId?: string
  fornecedorId?: string
  fornecedorNome?: string
  usoDaProvisao?: boolean
  /** Sem posto, e mesmo assim fora da estrutura. */
  daEquipeDosEventos?: boolean
  /** A ordem em que o demonstrativo o aceitou. */
  n?: number
}

export interface LinhaDoPlano {
  id: string
  codigo: string
  nome: string
  tipo: 'grupo' | 'subgrupo' | 'categoria' | 'total' | 'informativo' | 'indicador'
  /** Como entra na linha de cima, ou num total. */
  sinal: 1 | -1 | 0
  filhos?: LinhaDoPlano[]
  soma?: string[]
  razao?: [numerador: string, denominador: string]
}

export interface ColunaDoDemonstrativo {
  id: string
  rotulo: string
  deDia?: Dia
  ateDia?: Dia
  total?: boolean
  comparacao?: boolean
  modo?: 'previsto' | 'realizado'
}

export interface CelulaDoDemonstrativo {
  valorCentavos: number
  lancamentos: number
  fatos: FatoDoDemonstrativo[]
  av: number | null
  ah: number | null
  orcadoCentavos: number | null
  desvioCentavos: number | null
  desvioPct: number | null
  pct: number | null
}

export interface LinhaDoDemonstrativo extends Pick<LinhaDoPlano, 'id' | 'codigo' | 'nome' | 'sinal' | 'soma'> {
  nivel: number
  tipo: LinhaDoPlano['tipo'] | 'saldo'
  celulas: CelulaDoDemonstrativo[]
  filhos: LinhaDoDemonstrativo[]
}

export interface Demonstrativo {
  colunas: ColunaDoDemonstrativo[]
  linhas: LinhaDoDemonstrativo[]
  avisos: string[]
}

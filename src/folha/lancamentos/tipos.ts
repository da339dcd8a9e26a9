import type { Mes } from '@/data/calendario/dias'
import type { NaturezaDoLancamento, VerbaZerada } from './naturezas'

/** A rubrica da empresa como era quando se lançou. */
export interface RubricaDoLancamento {
  codRubr: string
  ideTabRubr: string
  nome: string
  referencia?: string
  quantidade?: number
  fator?: number
}

/** O lançamento como a conta o vê. */
export interface LancamentoDaConta {
  id: string
  natureza: NaturezaDoLancamento
  valorCentavos: number
  descricao: string | null
  /** O mês anterior de que a diferença é. */
  referencia: Mes | null
  quantidadeMinutos?: number
  verbaZerada?: VerbaZerada
  rubrica?: RubricaDoLancamento
  /** Paga-se como o salário, pelos dias do mês, e as férias, o 13º, o aviso e cada hora contam com ela. */
  contaComoSalario?: true
}

/** Coleção `lancamentos_previa`: gravado uma vez; depois só se cancela ou se encerra. */
export interface LancamentoDaPrevia extends Omit<LancamentoDaConta, 'contaComoSalario'> {
  competencia: Mes
  empresaId: string
  funcionarioId: string
  funcionarioNome: string
  descricao: string
  origem: 'avulso' | 'diferenca'
  situacao: 'ativo' | 'cancelado'
  recorrente?: true
  /** O último mês da repetição; nulo, não tem fim. */
  ate?: Mes | null
  criadoEm: string
  criadoPor: string
  criadoPorUid: string
  canceladoEm?: string
  canceladoPor?: string
  motivoCancelamento?: string
  encerradoAPartirDe?: Mes | null
  encerradoEm?: string
  encerradoPor?: string
  motivoEncerramento?: string
  /** O último mês que se disse ao lançar, de um que se encerrou antes dele. */
  fimAoLancar?: Mes
  /** O que a readmissão que o encerrou trocou, para voltar se ela for desfeita. */
  antesDaReadmissao?: Pick<LancamentoDaPrevia, 'ate' | 'encerradoAPartirDe'> | null
}

export type CorpoDoLancamento = Omit<LancamentoDaPrevia, 'id'>

/** O que alguém pede para lançar, ainda sem conferir. */
export interface PedidoDeLancamento {
  competencia: string
  empresaId?: string | null
  funcionarioId: string
  funcionarioNome?: string
  natureza: string
  valorCentavos?: number | null
  quantidadeMinutos?: number | null
  verbaZerada?: string | null
  descricao?: string | null
  referencia?: string | null
  origem?: string
  recorrencia?: { ate?: string | null } | null
  rubrica?: RubricaDoLancamento | null
  /** Recusa-se se outro, igual, já vale na folha do mês. */
  semRepetir?: boolean
}

export type MesFechado = (competencia: Mes, empresaId: string, funcionarioId: string) => boolean

export const LANCAMENTOS_POR_GRAVACAO = 400

export interface Gravados {
  /** Também os que já estavam gravados: repetir um pedido não lança de novo. */
  ids: string[]
  recusas: { id: string; erro: string }[]
}

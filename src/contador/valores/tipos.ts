import type { Dia, Mes } from '@/data/calendario/dias'
import type { ItemDoRascunho } from '@/data/contador/valorDoContador'

export const LOTES = 'contabil_lotes'
export const ITENS = 'itens'
export const DIVERGENCIAS = 'contabil_divergencias'
export const FECHAMENTOS = 'contabil_fechamentos'

/** Subcoleção `itens` de um lote. */
export interface ItemDoLote extends ItemDoRascunho {
  id: string
  atualizadoPorUid: string
  atualizadoEm: string
}

export type SituacaoDoLote = 'rascunho' | 'validado' | 'aguardando_aprovacao' | 'publicado' | 'desfeito'

/** O que um lugar do sistema guardava quando a linha de base foi importada. */
export interface LeituraDoSistema {
  rotulo: string
  legivel: boolean
  valorNaBase: unknown
}

export interface ResumoDaLinhaDeBase {
  herdados: number
  escolhas: number
  excecoes: number
  /** Alíquotas iguais às da lei, que por isso não entram no lote. */
  valeALei: number
  ilegiveis: number
}

/** Coleção `contabil_lotes`. Os instantes são textos ISO. */
export interface LoteDoContador {
  id: string
  empresaId: string
  titulo: string
  justificativa: string | null
  situacao: SituacaoDoLote
  origem: 'manual' | 'linha_de_base' | 'desfazer'
  solicitacaoId: string | null
  autorUid: string
  criadoEm: string
  atualizadoPorUid: string
  atualizadoEm: string
  /** Só na linha de base; as leituras vêm por chave. */
  resumo?: ResumoDaLinhaDeBase
  origens?: Record<string, LeituraDoSistema[]>
  /** Só no pedido de desfazer, que não tem itens. */
  desfazLoteId?: string
  enviadoPorUid?: string
  /** Por que o administrador o devolveu da última vez. */
  motivoDaRecusa?: string | null
  seq?: number
  publicadoEm?: string
}

export const CAMPO_APAGADO = '__apagar_o_campo__'

export interface ImpactoNoAlcance {
  mudam: number
  naoMudam: number
  pendencias: number
  amostra: boolean
  exemplos: { docId: string; mudancas: { campo: string; antes: unknown; depois: unknown }[] }[]
}

export interface PreviaDeImpacto {
  resumo: string
  porAlcance: Record<string, ImpactoNoAlcance>
  futuras: { chave: string; chegaEm: Dia }[]
  /** O que a publicação recusaria agora. */
  impedimentos: string[]
  esperaOAdministrador: boolean
}

export interface MudancaDesdeAImportacao {
  rotulo: string
  colecao: string
  docId: string
  campo: string
  naImportacao: unknown
  agora: unknown
  quem: string | null
  quando: string | null
  traducao: string
}

/** Coleção `contabil_divergencias`. */
export interface DivergenciaDaCentral {
  id: string
  empresaId: string
  /** "religada": um campo mudou enquanto a trava estava desligada. "depois_do_lote": é do mês inteiro. */
  origem: 'migracao' | 'religada' | 'mes_fechado' | 'depois_do_lote'
  situacao: 'aberta' | 'aceita' | 'resolvida'
  /** A frase inteira: o contador não lê o registro de que ela fala. */
  resumo: string
  criadaEm: string
  colecao: string
  docId: string
  chave?: string
  campo?: string
  valorId?: string
  encontrado?: unknown
  competencia?: Mes
  justificativa?: string
  analisadaPorUid?: string
  analisadaEm?: string
}

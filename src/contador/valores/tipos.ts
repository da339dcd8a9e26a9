import type { DimensoesDaLinha } from '@/data/base/linhas'
import type { UnidadeDaBase } from '@/data/base/valores'
import type { Dia, Mes } from '@/data/calendario/dias'

export const VALORES = 'contabil_valores'
export const LOTES = 'contabil_lotes'
export const ITENS = 'itens'
export const DIVERGENCIAS = 'contabil_divergencias'
export const FECHAMENTOS = 'contabil_fechamentos'

export type UnidadeDoValor = UnidadeDaBase

/** Do mais largo ao mais estreito, que é o que vence. */
export const TIPOS_DE_ESCOPO = ['cnpj', 'servico', 'contrato'] as const
export type TipoDeEscopo = (typeof TIPOS_DE_ESCOPO)[number]
export type EscopoDoValor = { tipo: TipoDeEscopo; id: string }
export type VigenciaDoValor = { inicio: Dia; fim: Dia | null }

/** O que o contador diz de uma informação. */
export interface ItemDoRascunho {
  empresaId: string
  chave: string
  dimensoes: DimensoesDaLinha
  escopo: EscopoDoValor
  /** Nulo: "vale a lei" no campo que a segue; nos outros, ainda a escolher. */
  valor: unknown
  unidade: UnidadeDoValor
  vigencia: VigenciaDoValor
  /** Sem ela, o item da linha de base é herdado e ainda não conferido. */
  justificativa: string | null
  evidencia: string | null
  fonte: { url: string; consultadoEm?: Dia } | null
}

/** Subcoleção `itens` de um lote. */
export interface ItemDoLote extends ItemDoRascunho {
  id: string
  atualizadoPorUid: string
  atualizadoEm: string
}

/** Coleção `contabil_valores`. Nunca se apaga. */
export interface ValorDoContador extends Omit<ItemDoRascunho, 'evidencia'> {
  id: string
  situacao: 'publicado' | 'substituido' | 'desfeito'
  loteId: string
  seq: number
  substituidoPor?: string | null
  encerradoPor?: string | null
  fimAntesDoEncerramento?: Dia | null
  /** O fim que o contador publicou, antes de qualquer encerramento. */
  fimPublicado?: Dia | null
  /** A publicação que o desfez. */
  desfeitoNaSeq?: number
  origem?: 'manual' | 'herdado' | 'importacao'
  publicadoPorUid?: string
  publicadoEm?: string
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
  /** "religada": um campo mudou enquanto a trava estava desligada. */
  origem: 'migracao' | 'religada' | 'mes_fechado'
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

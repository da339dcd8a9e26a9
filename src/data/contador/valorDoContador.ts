import type { DimensoesDaLinha } from '../base/linhas'
import type { UnidadeDaBase } from '../base/valores'
import type { Dia } from '../calendario/dias'

export const VALORES = 'contabil_valores'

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

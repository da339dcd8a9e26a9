import type { Instante } from '@nuvem/comum/valores'
import type { Mes } from '@/data/calendario/dias'

export type SituacaoDoEventoEsocial =
  | 'rascunho'
  | 'aguardando_dependencia'
  | 'na_fila'
  | 'enviado'
  | 'aceito'
  | 'rejeitado'
  | 'descartado'
  | 'substituido'
  | 'excluido'
  | 'cancelado'

/** Coleção `esocial_eventos`: um documento por versão de cada evento. Só o servidor a grava. */
export interface EventoEsocial {
  id: string
  /** "S-2200". */
  codigo: string
  situacao: SituacaoDoEventoEsocial
  ambiente?: string
  empresaId?: string
  competencia?: Mes
  /** De quem ou de que trata; numa exclusão, que evento ela apaga. */
  referencia?: { tipo?: string; funcionarioId?: string; codigoExcluido?: string; eventoExcluidoId?: string }
  rotulo?: string
  entrada?: { tpEvento?: string; dtAlteracao?: string; [campo: string]: unknown }
  /** A exclusão também cancela a contratação. */
  cancelaContratacao?: boolean
  versao?: number
  recibo?: string
  criadoEm?: string | Instante
  aceitoEm?: string | Instante
  demo?: boolean
}

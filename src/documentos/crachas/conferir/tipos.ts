import type { Dia } from '@/data/calendario/dias'

export type EstadoDoCracha = 'valido' | 'revogado' | 'desligado' | 'vencido' | 'inexistente'

export interface CrachaConferido {
  estado: EstadoDoCracha
  conferidoEm: string
  nome?: string
  funcao?: string
  empresa?: string
  emitidoEm?: Dia
  /** Se mudaram desde que o crachá foi impresso. */
  nomeDeHoje?: string
  funcaoDeHoje?: string
  /** A carteira de vigilante e a foto, só no crachá que vale. */
  cnv?: string
  cnvValidade?: Dia
  foto?: string
}

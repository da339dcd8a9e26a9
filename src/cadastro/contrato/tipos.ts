import type { Dia } from '@/data/calendario/dias'

/** A jornada do contrato como o eSocial a recebe. */
export interface JornadaDoContrato {
  qtdHrsSem?: number
  tpJornada?: string
  tmpParc?: string
  dscJorn?: string
  horNoturno?: boolean
}

export interface TermosDoContrato {
  salarioCentavos?: number | null
  cargo?: string
  jornada?: JornadaDoContrato | null
}

/** Uma mudança datada do contrato: o que passou a valer, o que valia antes e por quê. */
export interface MudancaDeContrato {
  aPartirDe: Dia
  /** Dia retroativo desde o qual o aumento é devido. */
  dtEf?: Dia | null
  muda: TermosDoContrato
  antes: TermosDoContrato
  motivo: string
  motivoTexto?: string | null
  por?: string | null
  porNome?: string | null
  em: string
}

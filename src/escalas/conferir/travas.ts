/**
 * Lists the rules that can stop a schedule change and tells whether an emergency release may lift
 * each one. Lookups go by id through regraDaTrava, which gives null when nothing matches, and
 * podeLiberar reads the flag of what it finds. Ids used in stored releases must match the ones
 * here.
 */
export interface TravaDaEscala {
  id: string
  rotulo: string
  liberavel: boolean
  /** Por que não se libera. */
  porque?: string
}

export const TRAVA_DOCUMENTO_VENCIDO = 'documento-vencido'
export const TRAVA_MENOR_DE_18 = 'menor-de-18'

export const TRAVAS_DA_ESCALA: readonly TravaDaEscala[] = [
  { id: 'semana-acima-do-limite', rotulo: 'Semana acima do limite de horas', liberavel: true },
  { id: 'conflito-da-noite', rotulo: 'Dois postos no mesmo horário', liberavel: true },
  { id: 'escalado-de-ferias', rotulo: 'Escalado durante as férias', liberavel: true },
  { id: TRAVA_DOCUMENTO_VENCIDO, rotulo: 'Documento profissional vencido', liberavel: true },
  {
    id: 'escalado-em-atestado',
    rotulo: 'Escalado em afastamento médico',
    liberavel: false,
    porque: 'Quem afastou a pessoa foi um médico, e só a alta a traz de volta.',
  },
  {
    id: TRAVA_MENOR_DE_18,
    rotulo: 'Menor de 18 anos à noite ou na vigilância',
    liberavel: false,
    porque: 'A Constituição proíbe trabalho noturno ou perigoso a menores de 18 anos, sem exceção (art. 7º, XXXIII).',
  },
]

export const regraDaTrava = (id: string): TravaDaEscala | null =>
  TRAVAS_DA_ESCALA.find(trava => trava.id === id) ?? null

/**
 * An id outside the list counts as not liftable: null falls through to false, so a mistyped rule
 * is refused.
 */
export const podeLiberar = (id: string): boolean => regraDaTrava(id)?.liberavel ?? false

export const travasQueNaoSeLiberam = TRAVAS_DA_ESCALA.filter(({ liberavel }) => !liberavel)

/**
 * Holds the table of disciplinary measures and the lookup that turns a stored id into its wording
 * and effects. Suspensions are generated from a list of day counts, so id, label and declaration
 * agree on the number. The lookup returns the first entry for an unknown id, so the order of the
 * table matters.
 */
export interface TipoDeMedida {
  id: string
  rotulo: string
  /** De suspensão. */
  dias: number
  /** Tem papel para assinar. */
  documento: boolean
  afastaDoPosto: boolean
  titulo: string
  declaracao: string
}

const DA_SUSPENSAO = {
  documento: true,
  afastaDoPosto: true,
  titulo: 'Comunicado de suspensão disciplinar',
}

/**
 * Singular applies to exactly 1: 1 gives "1 dia", while 0 gives "0 dias". It must be declared
 * above the table, which calls it while the module loads.
 */
export const diasPorExtenso = (dias: number): string => `${dias} ${dias === 1 ? 'dia' : 'dias'}`

/**
 * The verbal warning has to stay first, as the entry that stands in for unknown ids. Adding 4 to
 * the day counts would create suspensao-4 complete with its texts.
 */
export const TIPOS_DE_MEDIDA: readonly TipoDeMedida[] = [
  {
    id: 'advertencia-verbal',
    rotulo: 'Advertência verbal',
    dias: 0,
    documento: false,
    afastaDoPosto: false,
    titulo: 'Registro de advertência verbal',
    declaracao:
      'Registro interno de uma advertência verbal. Não gera papel para assinar e fica no histórico como antecedente.',
  },
  {
    id: 'advertencia-escrita',
    rotulo: 'Advertência escrita',
    dias: 0,
    documento: true,
    afastaDoPosto: false,
    titulo: 'Advertência escrita',
    declaracao:
      'Pelo fato descrito acima, o(a) colaborador(a) fica ADVERTIDO(A) por escrito. A repetição pode levar a penalidade mais grave (CLT, art. 482).',
  },
  ...[1, 2, 3, 5].map(dias => ({
    ...DA_SUSPENSAO,
    id: `suspensao-${dias}`,
    rotulo: `Suspensão de ${diasPorExtenso(dias)}`,
    dias,
    declaracao: `Pelo fato descrito acima, o(a) colaborador(a) fica SUSPENSO(A) por ${diasPorExtenso(dias)}. Os dias de suspensão não são trabalhados nem pagos (CLT, art. 474).`,
  })),
  {
    id: 'regresso-impedimento',
    rotulo: 'Regresso com impedimento de retorno ao posto',
    dias: 0,
    documento: true,
    afastaDoPosto: true,
    titulo: 'Comunicado de regresso e impedimento de retorno ao posto',
    declaracao:
      'O(a) colaborador(a) sai do posto e fica IMPEDIDO(A) de retornar a ele, à disposição da empresa para nova lotação. É uma medida administrativa e, por si só, não é penalidade.',
  },
]

export const tipoDeMedida = (id: string): TipoDeMedida =>
  TIPOS_DE_MEDIDA.find(tipo => tipo.id === id) ?? TIPOS_DE_MEDIDA[0]!

/** 0 é domingo. */
export const DIAS_DA_SEMANA: readonly number[] = [0, 1, 2, 3, 4, 5, 6]

export const DIAS_DE_TRABALHO_POR_ESCALA: ReadonlyMap<string, number> = new Map([
  ['5x2', 5],
  ['44h semanais', 5],
  ['6x1', 6],
])

/**
 * Keys are in the form the normaliser below returns, and each list must agree with the work days
 * above: two days off leave five.
 */
export const FOLGAS_DA_ESCALA_SEMANAL: ReadonlyMap<string, readonly number[]> = new Map([
  ['5x2', [0, 6]],
  ['44h semanais', [0, 6]],
  ['6x1', [0]],
])

/** O nome como vem escrito num contrato ("Escala 05 × 2") vira o do catálogo. */
export function normalizarEscalaSemanal(texto: string | null | undefined): string {
  const escrito = (texto ?? '').toLowerCase().replaceAll('×', 'x').trim()
  const numeros = /(\d{1,2})\s*x\s*(\d{1,2})/.exec(escrito)
  // Going through Number drops leading zeros, so "05 × 2" becomes "5x2".
  if (numeros) return `${Number(numeros[1])}x${Number(numeros[2])}`
  return /\b44\s*h/.test(escrito) ? '44h semanais' : escrito
}

/**
 * "5x2" gives Monday to Friday, [1, 2, 3, 4, 5]; a name outside the table gives null, not an empty
 * week.
 */
export function diasDeTrabalhoDaSemana(nome: string | null | undefined): number[] | null {
  const folgas = FOLGAS_DA_ESCALA_SEMANAL.get(normalizarEscalaSemanal(nome))
  return folgas ? DIAS_DA_SEMANA.filter(dia => !folgas.includes(dia)) : null
}

/*
 * Basic operations on the policy list, which return new lists and leave the received one
 * untouched.
 */
import type { PoliticaBeneficio } from '../tipos'

export type Politicas = readonly PoliticaBeneficio[]

/** A lista inteira como fica, ou por que fica como estava. */
export type Resultado =
  { ok: true; politicas: PoliticaBeneficio[]; mudancas: string[]; idNovo?: string } | { ok: false; motivos: string[] }

export const recusa = (...motivos: string[]): Resultado => ({ ok: false, motivos })

export const acharPolitica = (politicas: Politicas, id: string) => politicas.find(politica => politica?.id === id)

/**
 * `velha` must be the very object in the list: a copy gives index -1, and the last policy would be
 * replaced instead. Without `novas`, it removes.
 */
export const trocarNaLista = (politicas: Politicas, velha: PoliticaBeneficio, ...novas: PoliticaBeneficio[]) =>
  politicas.toSpliced(politicas.indexOf(velha), 1, ...novas)

/**
 * With "a" and "a-2" taken, "a" becomes "a-3".
 */
export function idUnico(base: string, usados: readonly { id: string }[]): string {
  const ids = new Set(usados.map(usado => usado?.id))
  let id = base
  for (let n = 2; ids.has(id); n++) id = `${base}-${n}`
  return id
}

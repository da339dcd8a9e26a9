/**
 * Returns a new list without the entries in tirados, keeping the order.
 */
export const sem = (lista: readonly string[], tirados: readonly string[]): string[] => {
  const fora = new Set(tirados)
  return lista.filter(i => !fora.has(i))
}

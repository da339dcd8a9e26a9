/**
 * Moves one item within a copy of the list; para is its final index, and an impossible or idle
 * move returns the same list.
 */
export function moverItem<T>(lista: readonly T[], de: number, para: number): readonly T[] {
  if (para < 0 || para >= lista.length || de === para) return lista
  return lista.toSpliced(de, 1).toSpliced(para, 0, lista[de]!)
}

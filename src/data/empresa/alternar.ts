/** Põe o que não estava, tira o que estava. */
export const alternar = <T>(lista: readonly T[], item: T): T[] =>
  lista.includes(item) ? lista.filter(outro => outro !== item) : [...lista, item]

export function alternarNoConjunto<T>(conjunto: ReadonlySet<T>, item: T): ReadonlySet<T> {
  const novo = new Set(conjunto)
  if (!novo.delete(item)) novo.add(item)
  return novo
}

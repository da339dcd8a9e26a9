/** Põe o que não estava, tira o que estava; ou o que `com` disser. */
export const alternar = <T>(lista: readonly T[], item: T, com = !lista.includes(item)): T[] =>
  com ? [...lista, item] : lista.filter(outro => outro !== item)

export function alternarNoConjunto<T>(conjunto: ReadonlySet<T> | undefined, item: T): ReadonlySet<T> {
  const novo = new Set(conjunto)
  if (!novo.delete(item)) novo.add(item)
  return novo
}

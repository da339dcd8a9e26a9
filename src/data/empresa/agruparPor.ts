/**
 * Groups items in one pass, keeping their order and that of each key's first appearance.
 */
export function agruparPor<T, C>(itens: readonly T[], chave: (item: T) => C): Map<C, T[]> {
  const grupos = new Map<C, T[]>()
  for (const item of itens) {
    const nome = chave(item)
    const grupo = grupos.get(nome)
    if (grupo) grupo.push(item)
    else grupos.set(nome, [item])
  }
  return grupos
}

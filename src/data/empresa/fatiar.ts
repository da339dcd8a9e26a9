/**
 * Cuts a list into consecutive slices of `tamanho` items; the last one holds what remains, and an
 * empty list gives none.
 */
export const fatiar = <T>(itens: readonly T[], tamanho: number): T[][] =>
  Array.from({ length: Math.ceil(itens.length / tamanho) }, (_, i) => itens.slice(i * tamanho, (i + 1) * tamanho))

/**
 * Adds up the number read from each item, starting at 0, which is also the result for an empty
 * list.
 */
export const somaDe = <T>(itens: readonly T[], valor: (item: T) => number): number =>
  itens.reduce((soma, item) => soma + valor(item), 0)

export const soma = (numeros: readonly number[]): number => somaDe(numeros, numero => numero)

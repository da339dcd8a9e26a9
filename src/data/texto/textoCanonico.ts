const emOrdem = (_: string, valor: unknown): unknown =>
  valor && typeof valor === 'object' && !Array.isArray(valor)
    ? Object.fromEntries(Object.entries(valor).sort(([a], [b]) => (a < b ? -1 : 1)))
    : valor

/** O mesmo texto para valores iguais, seja qual for a ordem em que os campos foram postos. */
export const textoCanonico = (valor: unknown): string => JSON.stringify(valor, emOrdem)

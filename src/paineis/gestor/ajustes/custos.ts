/** "US$ 1234,50": o que a IA custa é cobrado em dólares. */
export const formatarDolares = (valor: unknown): string =>
  `US$ ${(typeof valor === 'number' && Number.isFinite(valor) ? valor : 0).toFixed(2).replace('.', ',')}`

/** "2026-12", ou "" quando não começa por um mês. */
export const mesDaData = (texto: unknown): string => /^\d{4}-\d{2}/.exec(String(texto ?? ''))?.[0] ?? ''

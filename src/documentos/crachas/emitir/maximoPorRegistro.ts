/** Quantos crachás se registram num pedido ao servidor. */
export const MAXIMO_POR_REGISTRO = 200

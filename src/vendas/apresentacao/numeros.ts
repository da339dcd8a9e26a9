/** O que não vira número vale `padrao`; o que passa dos limites fica neles. */
export function limitarNumero(valor: unknown, minimo: number, maximo: number, padrao: number): number {
  const numero = Number(valor)
  return Number.isFinite(numero) ? Math.min(maximo, Math.max(minimo, numero)) : padrao
}

/** Com uma casa; nulo quando a base não é positiva. */
export const percentualSobre = (parte: number, base: number): number | null =>
  base > 0 ? Math.round((parte * 1000) / base) / 10 + 0 : null

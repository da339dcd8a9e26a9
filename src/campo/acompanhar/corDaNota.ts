/** Da nota de um checklist, em por cento. */
export const corDaNota = (pct: number): string =>
  pct >= 90 ? 'text-emerald-700' : pct >= 70 ? 'text-amber-800' : 'text-red-700'

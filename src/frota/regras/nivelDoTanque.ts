/** A escala do marcador do painel. */
export const NIVEIS_DO_TANQUE = [
  { pct: 5, rotulo: 'Reserva' },
  { pct: 25, rotulo: '1/4' },
  { pct: 50, rotulo: '1/2' },
  { pct: 75, rotulo: '3/4' },
  { pct: 100, rotulo: 'Cheio' },
] as const

/** O nível mais perto, ou "" quando ninguém o disse. */
export function textoDoTanque(pct: number | null): string {
  if (pct === null) return ''
  const distancia = (nivel: (typeof NIVEIS_DO_TANQUE)[number]) => Math.abs(nivel.pct - pct)
  return NIVEIS_DO_TANQUE.toSorted((a, b) => distancia(a) - distancia(b))[0]!.rotulo
}

/**
 * Picks a balance's text colour: red below zero, amber below the reserve, none from the reserve
 * upwards.
 */
export function corDoSaldo(saldo: number, reserva: number): string | undefined {
  if (saldo < 0) return 'text-red-700'
  return saldo < reserva ? 'text-amber-700' : undefined
}

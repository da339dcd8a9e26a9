/**
 * Turns the refusal of a repeated code into a wait of 1 to 60 whole seconds, 12.2 becoming 13;
 * other errors give null.
 */
const MAIOR_ESPERA_S = 60

export function esperaDoCodigoRepetido(erro: unknown): { segundos: number } | null {
  const detalhes = (erro as { details?: { motivo?: unknown; esperarSegundos?: unknown } } | null)?.details
  if (detalhes?.motivo !== 'codigo-repetido') return null
  const { esperarSegundos: pedidos } = detalhes
  const legivel = typeof pedidos === 'number' && Number.isFinite(pedidos) && pedidos > 0
  return { segundos: legivel ? Math.min(MAIOR_ESPERA_S, Math.ceil(pedidos)) : 1 }
}

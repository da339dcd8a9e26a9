/** Quem olha por cima do ombro não leva o número: só o fim dele, para a pessoa o reconhecer. */
export function finalDoNumero(numero: unknown, quantos = 4): string | null {
  const limpo = String(numero ?? '').replace(/[^\dA-Za-z]/g, '')
  if (!limpo) return null
  return limpo.length <= quantos ? '•'.repeat(limpo.length) : `•••• ${limpo.slice(-quantos)}`
}

/*
 * Words the help label for each side of support: zero leaves the count out, and exactly one takes
 * the singular.
 */
import type { LadoDoSuporte } from '../../suporte/tipos'

export function rotuloDaAjuda(lado: LadoDoSuporte, quantos: number): string {
  if (lado === 'tarvo')
    return quantos
      ? `Ajuda — ${quantos} ${quantos === 1 ? 'pedido de cliente esperando' : 'pedidos de clientes esperando'} resposta`
      : 'Ajuda'
  return quantos
    ? `Ajuda e suporte: ${quantos} ${quantos === 1 ? 'resposta nova' : 'respostas novas'}`
    : 'Ajuda e suporte'
}

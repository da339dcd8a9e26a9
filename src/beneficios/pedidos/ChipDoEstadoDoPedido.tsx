/*
 * Shows an order's state as a badge, with `estadoNaTela` choosing label and tone.
 */
import { Selo } from '@/data/ui/avisos/Selo'
import { estadoNaTela } from './estados'

export function ChipDoEstadoDoPedido({ pedido }: { pedido: Parameters<typeof estadoNaTela>[0] }) {
  const { tom, rotulo } = estadoNaTela(pedido)
  return <Selo tom={tom}>{rotulo}</Selo>
}

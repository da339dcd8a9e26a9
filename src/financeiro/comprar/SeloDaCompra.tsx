/*
 * Draws the purchase's stage as a coloured badge, with a second one when it is urgent.
 */
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { rotulosDaSituacaoDaCompra } from './compras'
import type { Compra, SituacaoDaCompra } from './tipos'

/**
 * Being a full Record, it makes a new stage fail type checking until it is given a tone.
 */
const TONS: Record<SituacaoDaCompra, Tom> = {
  requisicao: 'neutro',
  cotacao: 'info',
  'aguardando-aprovacao': 'atencao',
  aprovado: 'info',
  reprovado: 'grave',
  pedido: 'aCaminho',
  'recebido-parcial': 'aCaminho',
  concluido: 'ok',
  cancelado: 'neutro',
}

/**
 * Urgency stops showing once the purchase is concluido or cancelado, even if the flag remains set.
 */
export const SeloDaCompra = ({ compra: { estado, urgente } }: { compra: Compra }) => (
  <span className="inline-flex flex-wrap gap-1">
    <Selo tom={TONS[estado]}>{rotulosDaSituacaoDaCompra[estado]}</Selo>
    {urgente && estado !== 'concluido' && estado !== 'cancelado' && <Selo tom="grave">Urgente</Selo>}
  </span>
)

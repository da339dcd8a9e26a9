/*
 * Turns a request's situation into a badge whose tone depends on who is reading.
 */
import { Selo } from '@/data/ui/avisos/Selo'
import {
  rotuloDaSituacaoDoPedido,
  type SolicitacaoDeAjuste,
  type VezDaSolicitacao,
  vezDaSolicitacao,
} from './solicitacao'

/** Em âmbar quando é a vez de quem lê. */
export function SeloDoPedido({ pedido, quemLe }: { pedido: SolicitacaoDeAjuste; quemLe: VezDaSolicitacao }) {
  // Applies when it isn't the reader's turn; only 'resolvida' gets 'ok', any other situation is
  // neutral.
  const outroTom = pedido.situacao === 'resolvida' ? 'ok' : 'neutro'
  return (
    <Selo quebra tom={vezDaSolicitacao(pedido.situacao) === quemLe ? 'atencao' : outroTom}>
      {rotuloDaSituacaoDoPedido(pedido)}
    </Selo>
  )
}

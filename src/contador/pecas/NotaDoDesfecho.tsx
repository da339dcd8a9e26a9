/*
 * Tells the accountant what became of an accepted request, in one sentence with a matching
 * severity. It reads the batch the request points to, then the batch's published changes, and
 * leaves the wording and tone to desfechoDoPedido.
 */
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useAuth } from '@/sessao/contexto'
import { useArea } from '../entrar/area'
import { LOTES, type LoteDoContador } from '../valores/tipos'
import { AvisoDaCentral } from './acoes'
import { desfechoDoPedido, foiAceito, lotesPublicadosDosPedidos, type PedidoComLote } from './desfechoDoPedido'
import { useItensDasMudancas } from './itensDosLotes'
import { useDocDaCentral } from './leituras'
import { LinkDaArea } from './TelaDaCentral'

const GRAVIDADES = { feito: 'certo', aviso: 'atencao', neutro: 'info' } as const

/** No que deu um pedido aceito; nos outros, nada. */
export function NotaDoDesfecho({ pedido }: { pedido: PedidoComLote & { chave?: string | null } }) {
  const { orgId } = useArea()
  const uid = useAuth().ator?.uid
  // A request that was not accepted passes null in place of a batch id.
  const { dado: lote, erro } = useDocDaCentral<LoteDoContador>(orgId, LOTES, foiAceito(pedido) ? pedido.loteId : null)
  const mudancas = useItensDasMudancas(orgId, lotesPublicadosDosPedidos([pedido], lote ? [lote] : []))
  // Also covers a batch that has not arrived: with no error text, AvisoDaCentral renders nothing.
  if (!lote) return <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
  const itens = mudancas.porLote[lote.id]?.filter(({ chave }) => !pedido.chave || chave === pedido.chave)
  const deOutroContador = lote.autorUid !== uid
  // `item` has three meanings: undefined while the changes are unread or when two or more match,
  // null when they were read and none matches, and otherwise the single match.
  const { frase, tom, conferir } = desfechoDoPedido({
    pedido,
    deOutroContador,
    situacaoDoLote: lote.situacao,
    hoje: hoje(),
    quem: deOutroContador ? 'O escritório' : 'Você',
    item: itens && itens.length < 2 ? (itens[0] ?? null) : undefined,
  })
  return (
    <Aviso gravidade={GRAVIDADES[tom]}>
      {frase}{' '}
      {conferir && (
        <LinkDaArea tela="publicacoes" filtro={{ lote: lote.id }}>
          Abrir a publicação
        </LinkDaArea>
      )}
    </Aviso>
  )
}

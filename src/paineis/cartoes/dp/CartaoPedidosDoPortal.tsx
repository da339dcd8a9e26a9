/*
 * Shows the open portal requests of the employees currently in the panel. Permission decides which
 * collection is read; the rows are then parsed, ordered and filtered once, and that one list feeds
 * the counts, the tone and the visible rows. The hooks run before the early returns because React
 * needs the same hook order on every render. The card disappears without permission or when the
 * list is empty, and shows a placeholder while loading or after a failed read.
 */
import { onde } from '@nuvem/cliente/banco'
import { Inbox } from 'lucide-react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { pluralizar } from '@/data/texto/basico'
import { nomeDoTipo } from '@/portal/pedidos/especies'
import { lerPedidosDoPortal, ordenarPedidosDoPortal, pedidoNaVisao, rotuloDoPrazo } from '@/portal/pedidos/fila'
import { usePodeNosPedidos } from '@/portal/pedidos/fila/usePodeNosPedidos'
import { useAuth } from '@/sessao/contexto'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

export function CartaoPedidosDoPortal() {
  const { funcionarios, hoje, postos, leitura } = usePainel()
  const { user } = useAuth()
  const { ver } = usePodeNosPedidos()
  // Without permission the hook is still called, but pointed at semColecao instead of the
  // requests.
  const lidos = useColecaoConferida(ver ? 'portal_pedidos' : semColecao, onde('aberto', '==', true))
  const estado = estadoDasLeituras(lidos, leituraDosCadastros({ postos, leitura }))
  const daqui = new Set(funcionarios?.map(({ id }) => id))
  // 'devolvido' requests are left out because they wait for the employee, as the footer tells the
  // reader. While funcionarios is undefined the set is empty and nothing passes the filter.
  const pedidos = ordenarPedidosDoPortal(lerPedidosDoPortal(lidos.data)).filter(
    ({ funcionarioId, estado: situacao }) => daqui.has(funcionarioId) && situacao !== 'devolvido',
  )
  const janela = useJanelaDaLista(pedidos.length)
  if (!ver) return null
  if (estado.erro || estado.carregando)
    return (
      <CartaoSemLeitura
        titulo="Pedidos do portal"
        icone={<Inbox />}
        leitura={estado}
        motivo="não consegui ler os pedidos agora"
      />
    )
  if (!pedidos.length) return null
  // Counts run over the whole filtered list, not over the rows in the window, so the title and
  // footer don't change with the visible rows.
  const quantos = (visao: 'vencidos' | 'novos') =>
    pedidos.filter(pedido => pedidoNaVisao(pedido, visao, hoje, user?.uid ?? null)).length
  const vencidos = quantos('vencidos')
  return (
    <MolduraDoCartao
      titulo={`Pedidos do portal · ${pluralizar(pedidos.length, 'aberto', 'abertos')}${vencidos ? ` · ${vencidos} fora do prazo` : ''}`}
      icone={<Inbox />}
      tom={vencidos ? 'ruim' : 'neutro'}
      rodape={`${quantos('novos')} ainda não abertos por ninguém · o que espera resposta da própria pessoa não conta`}
      atalho={{ para: '/app/portal-pedidos', texto: 'abrir a fila de pedidos' }}
    >
      {pedidos.slice(janela.inicio, janela.fim).map(pedido => {
        const prazo = rotuloDoPrazo(pedido, hoje)
        // Urgency beats the deadline: an urgent request is 'ruim' even when its due date is far
        // off.
        const tom = pedido.urgente || prazo.tom === 'grave' ? 'ruim' : prazo.tom
        return (
          <LinhaDoCartao key={pedido.id} tom={tom}>
            <b>{pedido.funcionarioNome}</b>
            <TextoApagado>
              {' '}
              · {[nomeDoTipo(pedido.tipo), pedido.urgente && 'urgente', prazo.texto].filter(Boolean).join(' · ')}
            </TextoApagado>
          </LinhaDoCartao>
        )
      })}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}

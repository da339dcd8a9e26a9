/*
 * Lists the adjustment requests of the whole organisation for reading only, newest first, with
 * label, company, requester, situation and day. The organisation comes from useCentralDoAmbiente,
 * and the query runs on its orgId with no filter on person or company.
 */
import { ordenarPor } from '@nuvem/cliente/banco'
import { diaBr } from '@/data/calendario/textos'
import { SOLICITAR_AJUSTE } from '@/data/contador/seloDoCampo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { useCentralDoAmbiente } from '../ativar/centralDoAmbiente'
import { Lendo } from '../Girando'
import { useLeituraDaCentral } from '../pecas/leituras'
import { nomeDoPedido, rotuloDaSituacaoDoPedido, SOLICITACOES, type SolicitacaoDeAjuste } from './solicitacao'

export function ListaDePedidosDoAmbiente() {
  const { orgId, tentarEmpresas } = useCentralDoAmbiente()
  const ordem = ordenarPor('criadaEm', 'desc')
  // Only the order is passed along, so requests of every situation come in, closed ones included.
  const { dados, carregando, erro } = useLeituraDaCentral<SolicitacaoDeAjuste>(
    orgId,
    SOLICITACOES,
    'ler os pedidos',
    ordem,
  )
  // The empty-state sentence waits until loading has ended without error; otherwise it would claim
  // there are no requests while they are still being read or could not be.
  return (
    <Cartao className="text-sm text-slate-600">
      <CartaoTitulo>Pedidos de ajuste da equipe</CartaoTitulo>
      {erro && <ErroComTentar mensagem={erro} aoTentar={tentarEmpresas} />}
      {carregando && <Lendo texto="Lendo os pedidos…" />}
      {!carregando && !erro && !dados.length && (
        <p>Nenhum pedido até agora. Quem pede é a equipe, pelo botão “{SOLICITAR_AJUSTE}” nas telas fiscais.</p>
      )}
      <ul className="divide-y divide-slate-100">
        {dados.map(pedido => (
          <li key={pedido.id} className="flex flex-wrap justify-between gap-x-4 py-2">
            <span>
              <span className="font-medium text-slate-900">{nomeDoPedido(pedido)}</span> — {pedido.empresaNome} ·{' '}
              {pedido.pedidoPorNome}
            </span>
            <span>
              {rotuloDaSituacaoDoPedido(pedido)} · {diaBr(pedido.criadaEm)}
            </span>
          </li>
        ))}
      </ul>
    </Cartao>
  )
}

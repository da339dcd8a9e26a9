import { useDoc } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { PEDIDOS } from '../pedidos/blocos'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { PedidoBeneficioDetalhe } from './PedidoBeneficioDetalhe'

/** Para quem só tem o id, como a caixa de aprovações: decide-se na mesma tela, com as mesmas travas. */
export function DecidirPedidoDeBeneficio({ pedidoId }: { pedidoId: string }) {
  const { data: pedido, carregando, erro } = useDoc<CabecalhoDoPedido>(PEDIDOS, pedidoId)
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'abrir o pedido de benefício')} />
  if (carregando) return <Esqueleto linhas={4} altura="h-16" />
  if (!pedido) return <ErroComTentar mensagem="Este pedido de benefício não existe." />
  return <PedidoBeneficioDetalhe key={pedido.id} pedido={pedido} />
}

/*
 * Decides whether a write to an approval request may go through, by comparing the document before
 * and after it. A write that ends as pendente goes through pede, which checks the request against
 * its author and its fatura; other writes go through decide, which checks who answers and with
 * what status. Some breaches just return false, while those a person can meet in ordinary use hand
 * recusarSe a sentence to show. A deletion has no depois and is refused.
 */
import type { MudancaDeDocumento, OutroRegistro } from '@nuvem/comum/acesso'
import { recusarSe } from '@nuvem/comum/erros'
import { soMudou } from '@nuvem/comum/mudanca'
import type { Ator } from '@/sessao/permissoes/ator'
import { idDoPedidoDoFaturamento, motivoBasta, validarPedidoDoFaturamento } from './alcadaDoFaturamento'
import type { PedidoDeAprovacaoDoFaturamento as Pedido } from './tipos'

const DA_DECISAO = ['status', 'decididoPorUid', 'decididoPorNome', 'decididoEm', 'motivoDecisao', 'atualizadoEm']

/** Os outros o servidor aprova e executa de uma vez. */
const APROVADOS_ANTES_DO_EFEITO: readonly Pedido['acao'][] = ['cancelar-nfse', 'liberar-triagem']

function pede(quem: Ator, id: string, pedido: Pedido, outro: OutroRegistro): boolean {
  const fatura = pedido.faturaId ? outro('faturas', pedido.faturaId) : null
  // A faturaId whose fatura isn't found fails here. A fatura with no empresaId or clienteId passes
  // for that field, since there is nothing to compare.
  const ehDaFatura = (campo: 'empresaId' | 'clienteId') =>
    !!fatura && (!fatura[campo] || fatura[campo] === pedido[campo])
  recusarSe(validarPedidoDoFaturamento(pedido))
  return (
    id === idDoPedidoDoFaturamento(pedido.acao, pedido.alvoId) &&
    pedido.porUid === quem.uid &&
    pedido.porNome === quem.nome &&
    !pedido.decididoPorUid &&
    (!pedido.faturaId || (ehDaFatura('empresaId') && ehDaFatura('clienteId')))
  )
}

function decide(quem: Ator, antes: Pedido, depois: Pedido): boolean {
  if (depois.decididoPorUid !== quem.uid || depois.decididoPorNome !== quem.nome) return false
  const pendente = antes.status === 'pendente'
  // Someone else's request in aprovado is the one settled state still open, so it can yet become
  // recusado. The requester can withdraw only while it is pendente.
  const jaDecidido = !pendente && (antes.porUid === quem.uid || antes.status !== 'aprovado')
  recusarSe(jaDecidido && 'Este pedido já foi decidido, ou retirado.')
  if (antes.porUid === quem.uid) return depois.status === 'retirado'
  if (depois.status === 'recusado') {
    recusarSe(!motivoBasta(depois.motivoDecisao) && 'Diga por que o recusa.')
    return true
  }
  return depois.status === 'aprovado' && APROVADOS_ANTES_DO_EFEITO.includes(antes.acao)
}

/** Pede-se em nome próprio, retira-se o próprio e decide-se o alheio; o pendente não muda debaixo de quem o lê. */
export function pedeOuDecide(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean {
  const [antes, depois] = [mudanca.antes, mudanca.depois] as unknown as (Pedido | null)[]
  if (!depois) return false
  if (depois.status === 'pendente') {
    recusarSe(antes?.status === 'pendente' && 'Já há um pedido igual à espera de quem o decida.')
    return pede(quem, mudanca.id, depois, outro)
  }
  // soMudou comes first because decide reads acao and porUid from antes and counts on the write
  // leaving them as they were.
  return !!antes && soMudou(mudanca, DA_DECISAO) && decide(quem, antes, depois)
}

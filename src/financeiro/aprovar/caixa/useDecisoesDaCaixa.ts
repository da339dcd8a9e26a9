/*
 * Runs the decisions for the approval screen and keeps what the rows show: whether something is
 * running, and the last result per request id. A single decision asks first through perguntar,
 * then calls decidirPedido; a batch leaves the question to aprovarEmLote. Both record results
 * through anotar and report them in toasts.
 */
import { useState } from 'react'
import { MAXIMO_DA_RECUSA, MINIMO_DA_RECUSA } from '@/data/texto/motivoDaRecusa'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { type Decisao, type PedidoNaCaixa, valorDoPedido } from './caixa'
import { aprovarEmLote, decidirPedido } from './decidirPedido'

/** O motivo, vazio numa aprovação; nulo, se a pessoa desistiu. */
async function perguntar(pedido: PedidoNaCaixa, decisao: Decisao, avisos: readonly string[]): Promise<string | null> {
  const detalhes = [
    { rotulo: 'Pedido', valor: pedido.titulo },
    { rotulo: 'Quem recebe', valor: pedido.contraparte },
    { rotulo: 'Valor', valor: valorDoPedido(pedido) },
    { rotulo: 'Quem pediu', valor: pedido.solicitanteNome },
  ].filter(({ valor }) => valor)
  if (decisao === 'aprovar') {
    const pergunta = { titulo: 'Aprovar o pedido?', aviso: avisos.join(' '), confirmar: 'Aprovar o pedido' }
    return (await pedirConfirmacao({ ...pergunta, detalhes, tom: 'info', cancelar: 'Voltar' })) ? '' : null
  }
  return pedirTexto({
    titulo: 'Recusar o pedido?',
    tom: 'atencao',
    detalhes,
    rotulo: 'Por que recusar? (quem pediu vai ler)',
    minimo: MINIMO_DA_RECUSA,
    maximo: MAXIMO_DA_RECUSA,
    confirmar: 'Recusar o pedido',
  })
}

export function useDecisoesDaCaixa() {
  const notificar = useToast()
  const [ocupado, setOcupado] = useState(false)
  const [falhas, setFalhas] = useState<Readonly<Record<string, string | null>>>({})
  // The updater form matters in a batch, where several results arrive through the same render's
  // closure: each builds on the one before. A null overwrites an earlier failure, which clears it
  // for that request.
  const anotar = ({ id }: PedidoNaCaixa, falha: string | null) => setFalhas(antes => ({ ...antes, [id]: falha }))

  async function decidir(pedido: PedidoNaCaixa, decisao: Decisao, avisos: readonly string[]) {
    const motivo = await perguntar(pedido, decisao, avisos)
    // The test is for null, not for any falsy value, because a confirmed approval returns an empty
    // string.
    if (motivo === null) return
    setOcupado(true)
    const falha = await decidirPedido(pedido, decisao, motivo)
    setOcupado(false)
    anotar(pedido, falha)
    if (falha) notificar(falha, 'error')
    else notificar(`${pedido.titulo}: ${decisao === 'aprovar' ? 'aprovação registrada' : 'recusado'}.`)
  }

  async function aprovarTodos(pedidos: readonly PedidoNaCaixa[]) {
    // Set before the question opens, so ocupado is already true while the person is still
    // confirming.
    setOcupado(true)
    const { feito, falhou } = await aprovarEmLote(pedidos, anotar)
    setOcupado(false)
    if (feito) notificar(feito)
    if (falhou) notificar(falhou, 'error')
  }

  return { ocupado, falhas, decidir, aprovarTodos }
}

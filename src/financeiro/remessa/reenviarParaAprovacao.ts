/*
 * Asks for confirmation, showing why the payment was refused, then sends the expense back to
 * approval and tells the user how it went.
 */
import { type Despesa, nomeDaDespesa } from '@/data/lancamentos/despesa'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { textoDaRecusa } from '../aprovar/aprovacaoPagamento'
import { despesaAcao } from '../pagar/chamadas'

export async function reenviarParaAprovacao(despesa: Despesa, notificar: Notificar): Promise<void> {
  const nome = nomeDaDespesa(despesa)
  const confirmou = await pedirConfirmacao({
    titulo: `Reenviar "${nome}" para aprovação?`,
    mensagem: `${textoDaRecusa(despesa.recusaDoPagamento ?? {})}\n\nConfira se o que motivou a recusa foi corrigido. A conta volta para a fila de quem tem a alçada.`,
    confirmar: 'Reenviar',
  })
  if (!confirmou) return
  // A failed call ends as an error notice and the promise still resolves, so the caller cannot
  // tell success from failure by it.
  try {
    await despesaAcao({ acao: 'reenviar', despesaId: despesa.id })
    notificar(`${nome}: reenviado — voltou para a fila de aprovação.`)
  } catch (erro) {
    notificar(mensagemDeErro(erro, 'reenviar para aprovação'), 'error')
  }
}

/*
 * Asks the user before the movements of an order that need a reason, a ciente or a confirmation.
 * The answers go to mover of the order on screen, except in confirmarAprovacao, which only returns
 * the answer. Giving up at a question leaves the order as it was.
 */
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { type PedidoDeTexto, pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { MINIMO_DO_MOTIVO } from '../pedidos/estados'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { avisosSemCiente } from '../pedidos/travasEAvisos'
import type { PedidoNaTela } from './usePedidoNaTela'

/**
 * pergunta is spread last, so a caller may replace any default. COM_MOTIVO sets neither limit, so
 * its questions use the shared minimum and 300 characters.
 */
export const pedirMotivo = (pergunta: PedidoDeTexto) =>
  pedirTexto({ rotulo: 'Motivo', minimo: MINIMO_DO_MOTIVO, maximo: 300, cancelar: 'Voltar', ...pergunta })

/**
 * The keys are the very acao values sent to mover, so renaming one changes the request. satisfies
 * checks each question while keeping the exact keys for keyof.
 */
const COM_MOTIVO = {
  congelar: {
    titulo: 'Refazer a conferência?',
    mensagem: 'As linhas voltam a ser as de hoje. Os ajustes à mão, as liberações e os cientes se perdem.',
    confirmar: 'Refazer a conferência',
  },
  devolver: { titulo: 'Devolver a quem preparou?', mensagem: 'Diga o que corrigir.', confirmar: 'Devolver o pedido' },
  cancelar: {
    titulo: 'Cancelar este pedido?',
    mensagem: 'Não tem volta.',
    tom: 'perigo',
    confirmar: 'Cancelar o pedido',
  },
  reabrir: {
    titulo: 'Reabrir este pedido?',
    mensagem:
      'Ele volta à conferência e precisa de nova aprovação; a conta a pagar que não foi paga é cancelada. Se a operadora já o recebeu, não o mande outra vez.',
    tom: 'atencao',
    confirmar: 'Reabrir o pedido',
  },
} satisfies Record<string, PedidoDeTexto>

export async function moverComMotivo({ mover }: PedidoNaTela, acao: keyof typeof COM_MOTIVO) {
  const motivo = await pedirMotivo(COM_MOTIVO[acao])
  // null means the user gave up; any other answer goes along with the action.
  if (motivo !== null) await mover({ acao, motivo })
}

/**
 * Sends up to two movements, the ciente and then the request for approval. With no new warnings,
 * the question and the ciente are skipped.
 */
export async function mandarParaAprovacao({ pedido, avisos, mover }: PedidoNaTela, notify: Notificar) {
  const novos = avisosSemCiente(pedido, avisos)
  if (novos.length) {
    const ciente = await pedirConfirmacao({
      titulo: `Dar ciente de ${pluralizar(novos.length, 'aviso', 'avisos')} e mandar para aprovação?`,
      mensagem: `${novos.map(({ texto }) => `• ${texto}`).join('\n')}\n\nO ciente fica no pedido com o seu nome; quem aprova lê os mesmos avisos.`,
      tom: 'atencao',
      confirmar: 'Ciente — mandar para aprovação',
      cancelar: 'Ainda não',
    })
    if (!ciente) return notify('O pedido ficou em conferência, sem ciente — confira os avisos abaixo.')
    // Each warning goes with the text the user has just read, not just its key. If this movement
    // is refused, the function stops, since going on would ask for approval without the ciente on
    // record.
    if (!(await mover({ acao: 'ciente', avisos: novos.map(({ chave, texto }) => ({ chave, texto })) }))) return
  }
  await mover({ acao: 'enviar-para-aprovacao' })
}

/**
 * Approves nothing by itself: the caller has to act on the answer. The amount to pay adds the fee
 * to the total, so 188_00 with a fee of 5_00 is shown as 193_00 centavos, formatted.
 */
export const confirmarAprovacao = ({ totais, operadoraNome }: CabecalhoDoPedido) =>
  pedirConfirmacao({
    titulo: 'Aprovar este pedido?',
    mensagem: 'A conta a pagar à operadora é lançada agora, e o arquivo do pedido fica liberado.',
    detalhes: [
      { rotulo: 'Operadora', valor: operadoraNome },
      { rotulo: 'Pessoas', valor: totais.pessoas },
      { rotulo: 'A pagar', valor: formatarCentavos(totais.totalCentavos + totais.taxaCentavos) },
    ],
    confirmar: 'Aprovar o pedido',
    cancelar: 'Voltar',
  })

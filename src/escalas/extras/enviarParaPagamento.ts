/*
 * Marks a chosen list of extras as sent for payment, after asking the user to confirm. The local
 * checks come first, then the question with its totals, then one batch write, and the answer is
 * true only once that write has succeeded. Refusals and failures show an error toast and answer
 * false.
 */
import { agoraEmMs } from '@/data/calendario/fuso'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { type PedidoDeConfirmacao, pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { usuarioAtual } from '@/sessao/atual'
import { lerFalha } from '@/sessao/erros/falha'
import type { Extra } from '../tipos'
import { AVISO_CLT_COMO_DIARIA, LIMITE_DO_ENVIO, marcarComoEnviado, porConferir, somarExtras } from './extra'

/**
 * A permission-denied doesn't say which rule failed, so the text names both causes: the user's
 * role, or an extra that changed in the meantime.
 */
const RECUSA =
  'O servidor recusou: mandar pagar é do Admin ou do Financeiro com a ação Editar, e só vale para extra "A pagar" com valor (algum pode ter mudado agora — a lista se atualiza sozinha). Nada foi gravado.'

function pergunta(extras: readonly Extra[], total: string): PedidoDeConfirmacao {
  // Neither count blocks the sending. Each adds its row or warning to the question only when above
  // zero, so the "0 deles são" wording never reaches the screen.
  const { length: clt } = extras.filter(({ avisoClt }) => avisoClt)
  const { length: aConferir } = extras.filter(porConferir)
  const quantos = clt === 1 ? '1 deles é funcionário CLT' : `${clt} deles são funcionários CLT`
  return {
    titulo: 'Marcar como enviado para pagamento',
    mensagem:
      'Os extras marcados saem da lista "A pagar" com o seu nome e a data de hoje. O valor fica como foi congelado no lançamento.',
    detalhes: [
      { rotulo: 'Extras', valor: extras.length },
      { rotulo: 'Total', valor: total },
      ...(aConferir ? [{ rotulo: 'Por conferir se a pessoa veio', valor: aConferir }] : []),
    ],
    confirmar: 'Marcar como enviado',
    ...(clt > 0 && { tom: 'atencao', aviso: `${quantos} pago(s) como diária. ${AVISO_CLT_COMO_DIARIA}` }),
  }
}

/** Todos ou nenhum; responde se foram. */
export async function enviarParaPagamento(extras: readonly Extra[], notify: Notificar): Promise<boolean> {
  const recusar = (mensagem: string) => {
    notify(mensagem, 'error')
    return false
  }
  const usuario = usuarioAtual()
  if (!extras.length) return recusar('Marque os extras que vão para pagamento.')
  if (extras.length > LIMITE_DO_ENVIO)
    return recusar(
      `São ${extras.length} extras — o envio vai até ${LIMITE_DO_ENVIO} por vez. Filtre e envie em partes.`,
    )
  if (!usuario) return recusar('Não sei quem está logado — saia e entre de novo para mandar pagar.')
  // Worked out once, so the question and the final toast show the same amount.
  const total = formatarCentavos(somarExtras(extras).centavos)
  // Giving up is not an error, so it answers false without a toast.
  if (!(await pedirConfirmacao(pergunta(extras, total)))) return false
  try {
    // Built after the confirmation and shared by the whole batch, so the extras carry the same
    // instant and the same sender.
    const envio = marcarComoEnviado(usuario, new Date(agoraEmMs()))
    // O valor vai junto: se mudou enquanto a pergunta estava aberta, o servidor recusa, e não se envia outra quantia.
    await gravarEmLote(
      extras.map(
        ({ id, valorCentavos }): ItemDoLote<'extras'> => ({
          name: 'extras',
          id,
          data: { ...envio, valorCentavos },
          atualizar: true,
        }),
      ),
    )
  } catch (erro) {
    const { codigo, frase } = lerFalha(erro)
    // The final full stop is dropped because the message adds its own: "Sem rede." becomes "Nada
    // foi gravado: Sem rede. Tente de novo." An empty phrase falls back to the generic reason.
    const motivo = frase.replace(/\.$/, '') || 'erro ao gravar'
    return recusar(codigo === 'permission-denied' ? RECUSA : `Nada foi gravado: ${motivo}. Tente de novo.`)
  }
  notify(`${extras.length} extra(s) marcado(s) como enviado(s) para pagamento — ${total}.`, 'success')
  return true
}

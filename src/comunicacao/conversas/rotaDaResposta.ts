/*
 * Turns a listed conversation and the typed text into the server function to call and its payload,
 * or into a reason for not sending. It sends nothing itself: the caller checks `ok`, then uses
 * `porta` and `dados`. Checks run in order and the first failure decides the message.
 */
import type { PedidoDeEnvio, PedidoDeResposta } from '../contratos'
import { type ItemDaCaixa, telefoneConfere } from './conversaNaCaixa'
import { janelaDoCliente } from './janelas'

export type RotaDaResposta =
  | { ok: false; motivo: string }
  | { ok: true; porta: 'waQrAcao'; dados: PedidoDeResposta }
  | { ok: true; porta: 'whatsappEnviar'; dados: PedidoDeEnvio }

const nao = (motivo: string): RotaDaResposta => ({ ok: false, motivo })

/** Por qual dos dois números sai o que se escreveu na caixa que junta os dois. */
export function rotaDaResposta(
  item: ItemDaCaixa | null | undefined,
  digitado: string,
  { orgId, agoraMs }: { orgId: string; agoraMs: number },
): RotaDaResposta {
  const texto = digitado.trim()
  if (!item?.conversaId) return nao('Escolha uma conversa.')
  if (!texto) return nao('Escreva a mensagem.')
  if (!orgId) return nao('Ambiente não identificado — recarregue a página.')
  const { origem, conversaId, telefoneDoDoc, janelaClienteEm } = item
  // The office number leaves here, before the phone and 24-hour checks, which concern the official
  // number.
  if (origem === 'qr') return { ok: true, porta: 'waQrAcao', dados: { orgId, acao: 'responder', conversaId, texto } }
  if (origem !== 'oficial') return nao('Canal desconhecido — a resposta não sai.')
  if (!telefoneConfere(item))
    return nao('O telefone desta conversa não confere com ela — abra pela tela do Atendimento oficial.')
  if (!janelaDoCliente(janelaClienteEm, agoraMs).aberta)
    return nao(
      'Janela de 24 h fechada — o WhatsApp oficial só aceita modelo aprovado. Envie pela tela do Atendimento oficial.',
    )
  // `telefoneDoDoc` may hold a `lid_` id instead of digits, which `PedidoDeEnvio` allows.
  return { ok: true, porta: 'whatsappEnviar', dados: { orgId, telefone: telefoneDoDoc, texto, tipo: 'texto' } }
}

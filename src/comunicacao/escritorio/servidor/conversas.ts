/*
 * Saves one office message and updates the conversation it belongs to, both through the caller's
 * transaction. The stored conversation is read first, or started from the contact, and its summary
 * is then recomputed from that reading and the new message.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { Transacao } from '@nuvem/servidor/banco'
import { comoUltima } from '../../atender/servidor/mandarMensagem'
import { comVinculo } from '../../conversas/comVinculo'
import type { ConversaDoEscritorio, MensagemDoEscritorio, VinculoDaConversa } from '../../tipos'
import { lugarDe } from './lugares'

type Guardada = Omit<ConversaDoEscritorio, 'id'>

interface Contato {
  conversaId: string
  /** O endereço no WhatsApp, ou o número, enquanto o programa não o disse. */
  jid: string
  nome?: string
  nomePerfilWa?: string
  vinculo?: VinculoDaConversa | null
  grupo?: boolean
}

/**
 * Drops falsy values, so a missing profile name cannot overwrite the saved one when spread; 0,
 * false and '' would be dropped too.
 */
const semVazios = <T extends object>(campos: T): Partial<T> =>
  Object.fromEntries(Object.entries(campos).filter(([, valor]) => valor)) as Partial<T>

/** A mensagem e a conversa dela, que nasce aqui se ainda não houver. Responde o id da mensagem. */
export async function guardarMensagem(
  t: Transacao,
  ambiente: string,
  contato: Contato,
  mensagem: Omit<MensagemDoEscritorio, 'id' | 'conversaId'>,
  mensagemId: string = novoId(),
): Promise<string> {
  const { conversaId, jid, nome, nomePerfilWa, vinculo, grupo } = contato
  const caminho = lugarDe(ambiente, 'wa_qr_conversas', conversaId)
  const anterior = await t.ler<ConversaDoEscritorio>(caminho)
  const { id: _, ...antes }: ConversaDoEscritorio = anterior ?? {
    id: conversaId,
    jid,
    naoLidas: 0,
    status: 'aberta',
    ...comVinculo(vinculo),
    ...(grupo && { tipo: 'grupo' }),
  }
  const entrada = mensagem.direcao === 'entrada'
  // The saved name wins over the linked person's, and that over the contact's. A jid without "@"
  // is only a number, so it never replaces the stored address. Incoming messages turn naoLidas 2
  // into 3; outgoing ones leave it.
  t.gravar(caminho, {
    ...antes,
    ...semVazios({ nomePerfilWa, nome: antes.nome || vinculo?.nome || nome }),
    jid: jid.includes('@') ? jid : antes.jid,
    naoLidas: entrada ? antes.naoLidas + 1 : antes.naoLidas,
    ...comoUltima(mensagem, antes),
  } satisfies Guardada)
  t.gravar(lugarDe(ambiente, 'wa_qr_mensagens', mensagemId), { ...mensagem, conversaId })
  return mensagemId
}

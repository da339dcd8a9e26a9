/*
 * Builds a conversation's summary from one message and the unread counts, cutting the text to 140
 * characters and using the person's uid as both `id` and `threadUid`.
 */
import type { ConversaComACentral, LadoDoRecado, MensagemDeCampo } from './tipos'

export const MAXIMO_POR_LER = 100
const MAIOR_TEXTO = 140

export const outroLado = (lado: LadoDoRecado): LadoDoRecado => (lado === 'central' ? 'campo' : 'central')

export const resumirConversa = (
  nome: string,
  { threadUid, em, texto, origem }: MensagemDeCampo,
  porLer: ConversaComACentral['porLer'],
): ConversaComACentral => ({
  id: threadUid,
  threadUid,
  nome,
  ultimaEm: em,
  ultimoTexto: texto.slice(0, MAIOR_TEXTO),
  ultimaOrigem: origem,
  porLer,
})

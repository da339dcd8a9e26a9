/*
 * Turns a raw webhook notice into a flat list of events, either an incoming message or news about
 * one already sent. The envelope is validated first, then each message and status on its own, and
 * the readers return an array of zero or one item so that flatMap drops what cannot be used. Each
 * event carries a key derived from the platform's id, so the same notice read twice yields the
 * same keys.
 */
import { z } from 'zod'
import { frasePara } from './plataforma'

interface MensagemRecebida {
  tipo: 'mensagem'
  wamid: string
  /** O número com o código do país; ausente em quem o esconde. */
  waId?: string
  userId?: string
  nomePerfilWa?: string
  texto: string
  /** Só pôs um emoji numa mensagem: não pede resposta. */
  reacao?: true
  /** A hora da plataforma, de que se conta a janela de 24 horas. */
  escritaEm: string
}

interface NoticiaDaMensagem {
  tipo: 'status'
  wamid: string
  /** O id da mensagem aqui. */
  referencia?: string
  status: 'enviada' | 'entregue' | 'lida' | 'erro'
  erro?: string
}

/** Coleção `wa_eventos`: o que a plataforma contou e ainda não se atendeu. */
export type EventoDoWhatsApp = { chave: string; recebidoEm: string } & (MensagemRecebida | NoticiaDaMensagem)

const texto = z.string().optional()
const comLegenda = z.object({ caption: texto, filename: texto }).optional()

const contatos = z.array(z.object({ wa_id: texto, user_id: texto, profile: z.object({ name: texto }).optional() }))

/**
 * Applied to one message at a time, so a failure here drops only that message. The timestamp is
 * coerced because it may come as text, and it counts seconds.
 */
const umaMensagem = z.object({
  id: z.string().min(1),
  from: texto,
  from_user_id: texto,
  timestamp: z.coerce.number(),
  type: z.string(),
  text: z.object({ body: z.string() }).optional(),
  button: z.object({ text: texto }).optional(),
  interactive: z
    .object({ button_reply: z.object({ title: texto }).optional(), list_reply: z.object({ title: texto }).optional() })
    .optional(),
  reaction: z.object({ emoji: texto }).optional(),
  image: comLegenda,
  video: comLegenda,
  document: comLegenda,
})

const umaNoticia = z.object({
  id: z.string().min(1),
  status: z.string(),
  biz_opaque_callback_data: texto,
  errors: z
    .array(z.object({ code: z.number(), message: texto, error_data: z.object({ details: texto }).optional() }))
    .optional(),
})

/**
 * Only the envelope is strict. Messages and statuses stay unknown here, and a missing or malformed
 * list becomes empty, so one odd item does not discard the rest of the notice.
 */
const umAviso = z.object({
  entry: z.array(
    z.object({
      changes: z.array(
        z.object({
          field: z.string(),
          value: z.object({
            metadata: z.object({ phone_number_id: texto }).optional(),
            contacts: contatos.catch([]),
            messages: z.array(z.unknown()).catch([]),
            statuses: z.array(z.unknown()).catch([]),
          }),
        }),
      ),
    }),
  ),
})

/** O registro só guarda texto: do resto diz-se o que veio. */
const O_QUE_VEIO: Readonly<Record<string, string>> = {
  image: 'Foto',
  audio: 'Áudio',
  voice: 'Áudio',
  video: 'Vídeo',
  document: 'Arquivo',
  sticker: 'Figurinha',
  location: 'Localização',
  contacts: 'Contato',
}

function textoDa(mensagem: z.output<typeof umaMensagem>): string {
  const { type, text, button, interactive, reaction } = mensagem
  const escrito =
    text?.body ?? button?.text ?? interactive?.button_reply?.title ?? interactive?.list_reply?.title ?? reaction?.emoji
  // An empty text falls through to the label below.
  if (escrito) return escrito
  // The cast only satisfies the compiler: type can be any string, and one without a matching field
  // gives the empty object. A document named nota.pdf with the caption "Segue" becomes three
  // lines: Arquivo, nota.pdf, Segue.
  const { caption, filename } = mensagem[type as 'image'] ?? {}
  return [O_QUE_VEIO[type] ?? 'Mensagem que só se vê no celular', filename, caption].filter(Boolean).join('\n')
}

const STATUS: Readonly<Record<string, NoticiaDaMensagem['status']>> = {
  sent: 'enviada',
  delivered: 'entregue',
  read: 'lida',
  failed: 'erro',
}

function lerMensagem(crua: unknown, deQuem: z.output<typeof contatos>): (MensagemRecebida & { chave: string })[] {
  const lida = umaMensagem.safeParse(crua)
  if (!lida.success || lida.data.type === 'system') return []
  const { id, from, from_user_id, timestamp, reaction } = lida.data
  // Sem emoji, tirou o que tinha posto.
  if (reaction && !reaction.emoji) return []
  // Each comparison first requires the sender's own id, otherwise two absent ids would count as
  // equal. With no match, a lone contact is taken as the sender; with several, nobody is guessed.
  const contato =
    deQuem.find(({ wa_id, user_id }) => (from && wa_id === from) || (from_user_id && user_id === from_user_id)) ??
    (deQuem.length === 1 ? deQuem[0] : undefined)
  const waId = from || contato?.wa_id
  const userId = from_user_id || contato?.user_id
  // Without a number or a user id there is nobody to attach the message to.
  if (!waId && !userId) return []
  return [
    {
      tipo: 'mensagem',
      chave: id,
      wamid: id,
      ...(waId && { waId }),
      ...(userId && { userId }),
      ...(contato?.profile?.name && { nomePerfilWa: contato.profile.name }),
      texto: textoDa(lida.data),
      ...(reaction && { reacao: true }),
      escritaEm: new Date(timestamp * 1000).toISOString(),
    },
  ]
}

function lerNoticia(crua: unknown): (NoticiaDaMensagem & { chave: string })[] {
  const lida = umaNoticia.safeParse(crua)
  // A status outside the table gives undefined, and the news is dropped.
  const status = lida.success && STATUS[lida.data.status]
  if (!lida.success || !status) return []
  const { id, biz_opaque_callback_data: referencia, errors } = lida.data
  // The status is part of the key because one message produces several pieces of news: "wamid.1="
  // yields "wamid.1=/entregue" and later "wamid.1=/lida", while a repeated delivery yields the
  // same key again.
  return [
    {
      tipo: 'status',
      chave: `${id}/${status}`,
      wamid: id,
      ...(referencia && { referencia }),
      status,
      ...(status === 'erro' && { erro: frasePara(errors?.[0] ?? {}) }),
    },
  ]
}

/** O que um aviso da plataforma conta do número desta empresa; o que não se entende fica de fora. */
export function lerEventos(aviso: unknown, phoneNumberId: string, agoraMs: number): EventoDoWhatsApp[] {
  const lido = umAviso.safeParse(aviso)
  if (!lido.success) return []
  // Notices for another phone number are filtered out before any item is read. Each event is then
  // stamped one millisecond after the previous one: the third gets agoraMs + 2.
  return (
    lido.data.entry
      .flatMap(({ changes }) => changes)
      .filter(({ field, value }) => field === 'messages' && value.metadata?.phone_number_id === phoneNumberId)
      .flatMap(({ value }) => [
        ...value.messages.flatMap(crua => lerMensagem(crua, value.contacts)),
        ...value.statuses.flatMap(lerNoticia),
      ])
      // As do mesmo aviso ficam na ordem em que vieram.
      .map((evento, i) => ({ ...evento, recebidoEm: new Date(agoraMs + i).toISOString() }))
  )
}

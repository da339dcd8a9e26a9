import { createTransport } from 'nodemailer'
import SMTPTransport from 'nodemailer/lib/smtp-transport/index.js'

export interface Carta {
  para: string | readonly string[]
  assunto: string
  texto: string
  html?: string
  responderPara?: string
  anexos?: readonly { nome: string; bytes: Uint8Array; tipo?: string }[]
}

export type RespostaDoSmtp =
  | { situacao: 'aceita'; recusados: string[] }
  /** "incerta": a mensagem foi inteira e a resposta não veio. */
  | { situacao: 'recusada' | 'sem-resposta' | 'incerta'; erro: unknown }

// Um servidor de e-mail mudo não pode segurar a rotina dos outros ambientes por dez minutos.
const PRAZOS = { connectionTimeout: 15_000, greetingTimeout: 15_000, socketTimeout: 60_000 }

export async function falarComSmtp(url: string, remetente: string, carta: Carta): Promise<RespostaDoSmtp> {
  const transporte = createTransport(new SMTPTransport({ ...PRAZOS, url }))
  let foiInteira = false
  transporte.use('stream', ({ message }, seguir) => {
    message.processFunc(bytes => bytes.once('end', () => (foiInteira = true)))
    seguir()
  })
  try {
    const { rejected } = await transporte.sendMail({
      from: remetente,
      to: [carta.para].flat(),
      subject: carta.assunto,
      text: carta.texto,
      html: carta.html,
      replyTo: carta.responderPara,
      attachments: carta.anexos?.map(({ nome, bytes, tipo }) => ({
        filename: nome,
        content: Buffer.from(bytes),
        contentType: tipo,
      })),
    })
    return { situacao: 'aceita', recusados: rejected.map(String) }
  } catch (erro) {
    const { responseCode, code } = erro as { responseCode?: number; code?: string }
    if (responseCode || code === 'EENVELOPE') return { situacao: 'recusada', erro }
    return { situacao: foiInteira ? 'incerta' : 'sem-resposta', erro }
  }
}

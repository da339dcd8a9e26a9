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

export type LigacaoSmtp = Pick<
  SMTPTransport.Options,
  'url' | 'host' | 'port' | 'secure' | 'requireTLS' | 'auth' | 'tls'
>
export type DeQuem = string | { name: string; address: string }

// Um servidor de e-mail mudo não pode segurar a rotina dos outros ambientes por dez minutos.
const PRAZOS = { connectionTimeout: 15_000, greetingTimeout: 15_000, socketTimeout: 60_000 }

const transporteDe = (ligacao: LigacaoSmtp) => createTransport(new SMTPTransport({ ...PRAZOS, ...ligacao }))

/** Entra no servidor e sai, sem mandar nada; lança o que ele responder de errado. */
export async function experimentarSmtp(ligacao: LigacaoSmtp): Promise<void> {
  await transporteDe(ligacao).verify()
}

export async function falarComSmtp(ligacao: LigacaoSmtp, remetente: DeQuem, carta: Carta): Promise<RespostaDoSmtp> {
  const transporte = transporteDe(ligacao)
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

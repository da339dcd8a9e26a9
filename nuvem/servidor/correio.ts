import { createTransport } from 'nodemailer'
import { type Ajustes, naoConfigurado } from './ajustes'

export interface Carta {
  para: string | readonly string[]
  assunto: string
  texto: string
  html?: string
  responderPara?: string
  anexos?: readonly { nome: string; bytes: Uint8Array; tipo?: string }[]
}

export interface Correio {
  readonly configurado: boolean
  /** Resolve com o identificador que o servidor de e-mail deu à mensagem aceita. */
  enviar(carta: Carta): Promise<string>
}

const REMETENTE = 'EMAIL_REMETENTE'
const SERVIDOR = 'SMTP_URL'

/** Fala SMTP com o servidor do ajuste SMTP_URL ("smtps://usuario:senha@servidor:465"). */
export function abrirCorreio({ variaveis }: Pick<Ajustes, 'variaveis'>): Correio {
  const [url, remetente] = [variaveis[SERVIDOR], variaveis[REMETENTE]]
  const transporte = url && remetente ? createTransport(url, { from: remetente }) : null
  return {
    configurado: transporte !== null,
    async enviar({ para, assunto, texto, html, responderPara, anexos = [] }) {
      if (!transporte) throw naoConfigurado('O envio de e-mail', url ? REMETENTE : SERVIDOR)
      const { messageId } = await transporte.sendMail({
        to: [...[para].flat()],
        subject: assunto,
        text: texto,
        ...(html ? { html } : {}),
        ...(responderPara ? { replyTo: responderPara } : {}),
        attachments: anexos.map(({ nome, bytes, tipo }) => ({
          filename: nome,
          content: Buffer.from(bytes),
          ...(tipo ? { contentType: tipo } : {}),
        })),
      })
      return messageId
    },
  }
}

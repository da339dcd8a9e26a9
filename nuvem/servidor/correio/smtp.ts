import { connect } from 'node:net'
import { createTransport } from 'nodemailer'
import SMTPTransport from 'nodemailer/lib/smtp-transport'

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
  /** "adiada": o servidor pediu para tentar mais tarde. "incerta": a mensagem foi inteira e a resposta não veio. */
  | { situacao: 'recusada' | 'adiada' | 'sem-resposta' | 'incerta'; erro: unknown }

export type LigacaoSmtp = Pick<
  SMTPTransport.Options,
  'url' | 'host' | 'port' | 'secure' | 'requireTLS' | 'auth' | 'tls'
>
export type DeQuem = string | { name: string; address: string }

const PRAZO_DE_LIGAR_MS = 15_000
const PRAZO_DA_CONVERSA_MS = 600_000
const MAIOR_CONVERSA = 1_048_576

/** O servidor de e-mail é o que um cliente escolheu: mudo, aos pingos ou sem parar de falar, não pode prender os outros. */
const getSocket: SMTPTransport.Options['getSocket'] = ({ host = 'localhost', port, secure }, pronta) => {
  const inicio = Date.now()
  const ligacao = connect({ host, port: Number(port) || (secure ? 465 : 587) })
  const vigia = setInterval(() => {
    const prazo = ligacao.connecting ? PRAZO_DE_LIGAR_MS : PRAZO_DA_CONVERSA_MS
    if (Date.now() - inicio > prazo || ligacao.bytesRead > MAIOR_CONVERSA)
      ligacao.destroy(new Error('Tempo esgotado na conversa com o servidor de e-mail.'))
  }, 250)
  ligacao
    .once('close', () => clearInterval(vigia))
    .once('error', pronta)
    .once('connect', () => {
      ligacao.off('error', pronta)
      pronta(null, { connection: ligacao })
    })
}

const PRAZOS = { connectionTimeout: PRAZO_DE_LIGAR_MS, greetingTimeout: PRAZO_DE_LIGAR_MS, socketTimeout: 60_000 }

const transporteDe = (ligacao: LigacaoSmtp) => createTransport(new SMTPTransport({ ...PRAZOS, getSocket, ...ligacao }))

/** Entra no servidor e sai, sem mandar nada; lança o que ele responder de errado. */
export async function experimentarSmtp(ligacao: LigacaoSmtp): Promise<void> {
  await transporteDe(ligacao).verify()
}

export async function falarComSmtp(ligacao: LigacaoSmtp, remetente: DeQuem, carta: Carta): Promise<RespostaDoSmtp> {
  let foiInteira = false
  try {
    const transporte = transporteDe(ligacao)
    transporte.use('stream', ({ message }, seguir) => {
      message.processFunc(bytes => bytes.once('end', () => (foiInteira = true)))
      seguir()
    })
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
    // O que o padrão só admite entre aspas, como um ponto dobrado, volta com elas; quem mandou conhece-o sem.
    return { situacao: 'aceita', recusados: rejected.map(endereco => endereco.replace(/^"(.*)"/, '$1')) }
  } catch (erro) {
    // Um "250" cortado ao meio também chega aqui, e é de uma carta aceita.
    const { responseCode = 0, code } = erro as { responseCode?: number; code?: string }
    if (responseCode >= 400 && responseCode < 500) return { situacao: 'adiada', erro }
    if (responseCode >= 500 || code === 'EENVELOPE') return { situacao: 'recusada', erro }
    return { situacao: foiInteira ? 'incerta' : 'sem-resposta', erro }
  }
}

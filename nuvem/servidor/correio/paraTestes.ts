import { once } from 'node:events'
import type { AddressInfo, Socket } from 'node:net'
import { buffer } from 'node:stream/consumers'
import PostalMime from 'postal-mime'
import { SMTPServer } from 'smtp-server'

export interface CartaRecebida {
  /** O usuário com que se entrou para mandá-la. */
  usuario?: string
  de: string
  /** O nome que quem recebe lê no remetente. */
  nomeDeQuemManda: string
  /** A quem chega a resposta; vazio, ao próprio remetente. */
  responderPara: string
  para: string[]
  assunto: string
  texto: string
  html: string
  anexos: { nome: string; tipo: string; bytes: Uint8Array }[]
}

export interface SmtpDeTeste {
  /** Os ajustes que apontam o servidor para cá. */
  variaveis: Record<string, string>
  cartas: CartaRecebida[]
  /** "recusa" toda mensagem; "cai" fica com ela e desliga no meio da resposta; "fora" desliga na cara de quem chama. */
  modo: 'aceita' | 'recusa' | 'cai' | 'fora'
  /** Remetente → quantas cartas ainda leva hoje. Às outras responde que ele passou do limite da conta. */
  cabem: Record<string, number>
  /** As cartas destes endereços, ou para eles, ouvem que tentem mais tarde. */
  adiados: string[]
  /** Usuário → senha. Quem não se identifica também é atendido. */
  senhas: Record<string, string>
  porta: number
  fechar(): Promise<void>
}

async function lerCarta(bytes: Buffer): Promise<Omit<CartaRecebida, 'para' | 'usuario'>> {
  const { from, replyTo, subject = '', text = '', html = '', attachments } = await PostalMime.parse(bytes)
  const anexos = attachments.map(({ filename, mimeType, content }) => ({
    nome: filename ?? '',
    tipo: mimeType,
    bytes: new Uint8Array(content as ArrayBuffer),
  }))
  return {
    de: from?.address ?? '',
    nomeDeQuemManda: from?.name ?? '',
    responderPara: replyTo?.map(({ address }) => address).join(', ') ?? '',
    assunto: subject,
    texto: text,
    html,
    anexos,
  }
}

const comCodigo = (responseCode: number, frase: string) => Object.assign(new Error(frase), { responseCode })

/** Um servidor SMTP de verdade nesta máquina. Os endereços que começam com "inexistente" são recusados. */
export async function abrirSmtpDeTeste(): Promise<SmtpDeTeste> {
  const ligacoes = new Map<number | undefined, Socket>()
  const quantasCabem = (remetente: string) => smtp.cabem[remetente] ?? Number.POSITIVE_INFINITY
  const servidor = new SMTPServer({
    disabledCommands: ['STARTTLS'],
    allowInsecureAuth: true,
    authOptional: true,
    disableReverseLookup: true,
    closeTimeout: 100,
    onMailFrom({ address }, _, seguir) {
      seguir(quantasCabem(address) < 1 ? comCodigo(550, '5.4.5 Daily user sending limit exceeded') : null)
    },
    onRcptTo({ address }, { envelope: { mailFrom } }, seguir) {
      const adiada = smtp.adiados.some(um => um === address || (mailFrom && um === mailFrom.address))
      if (adiada) seguir(comCodigo(451, 'Tente mais tarde'))
      else seguir(address.startsWith('inexistente') ? new Error('Não existe') : null)
    },
    onAuth({ username = '', password }, _, seguir) {
      const entra = password !== undefined && smtp.senhas[username] === password
      seguir(entra ? null : new Error('5.7.8 Senha errada'), entra ? { user: username } : undefined)
    },
    async onData(bytes, { envelope, remotePort, user }, seguir) {
      const inteira = await buffer(bytes).catch(() => null)
      // Quem a mandava morreu a meio, e há de mandá-la outra vez.
      if (!inteira) return
      const para = envelope.rcptTo.map(({ address }) => address)
      const carta = { ...(await lerCarta(inteira)), para, usuario: user }
      if (smtp.modo === 'recusa') return seguir(comCodigo(550, 'Não a quero'))
      smtp.cabem[carta.de] = quantasCabem(carta.de) - 1
      smtp.cartas.push(carta)
      if (smtp.modo === 'cai') ligacoes.get(remotePort)?.end('250 2.0.0 Ok')
      else seguir()
    },
  })
  // Um remetente que some no meio da conversa não é defeito de quem recebe.
  servidor.on('error', () => {})
  servidor.server.on('connection', ligacao => {
    if (smtp.modo === 'fora') ligacao.destroy()
    else ligacoes.set(ligacao.remotePort, ligacao)
  })
  await once(servidor.listen(0, '127.0.0.1').unref(), 'listening')
  const { port } = servidor.server.address() as AddressInfo
  const smtp: SmtpDeTeste = {
    variaveis: { SMTP_URL: `smtp://127.0.0.1:${port}`, EMAIL_REMETENTE: 'sistema@teste.example' },
    cartas: [],
    modo: 'aceita',
    cabem: {},
    adiados: [],
    senhas: {},
    porta: port,
    fechar: () => new Promise(pronto => servidor.close(pronto)),
  }
  return smtp
}

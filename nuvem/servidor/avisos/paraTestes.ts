/*
 * Stands in for a push service and its browsers on the local machine. Each new browser gets its
 * own keys and a random path on one HTTP server; a message posted there is decrypted with those
 * keys and lands in that browser's `avisos`. The returned object stays live, so a test can change
 * `status` between sends and read what arrived.
 */
import { createDecipheriv, createECDH, hkdfSync, randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'
import type { AvisoNoTelefone } from './push'

export interface NavegadorDeTeste {
  /** O que a página guarda em `fcmToken`. */
  assinatura: string
  avisos: AvisoNoTelefone[]
  /** O que o serviço responde a quem lhe manda um aviso. */
  status: number
  /** A chave de quem mandou o último. */
  remetente?: string
}

export interface PushDeTeste {
  /** Os ajustes que deixam o servidor chegar aqui. */
  variaveis: Record<string, string>
  novoNavegador(): NavegadorDeTeste
  fechar(): void
}

const derivar = (segredo: Uint8Array, sal: Uint8Array, para: Uint8Array | string, tamanho: number) =>
  Buffer.from(hkdfSync('sha256', segredo, sal, para, tamanho))

/** Como o navegador abre o que chega: "aes128gcm", num bloco só. */
function abrir(corpo: Buffer, chaves: ReturnType<typeof createECDH>, auth: Buffer): AvisoNoTelefone {
  const sal = corpo.subarray(0, 16)
  // Byte 20 holds the length of the sender's public key, which starts at 21. An uncompressed P-256
  // key has 65 bytes, so the ciphertext begins at 86.
  const fimDaChave = 21 + corpo[20]!
  const doServidor = corpo.subarray(21, fimDaChave)
  // The browser's key comes before the server's; both sides must join them in this order or they
  // derive different secrets.
  const partes = [Buffer.from('WebPush: info\0'), chaves.getPublicKey(), doServidor]
  const combinado = derivar(chaves.computeSecret(doServidor), auth, Buffer.concat(partes), 32)
  const chave = derivar(combinado, sal, 'Content-Encoding: aes128gcm\0', 16)
  const cifra = createDecipheriv('aes-128-gcm', chave, derivar(combinado, sal, 'Content-Encoding: nonce\0', 12))
  // The last 16 bytes are the GCM tag. It must be set before `final()`, which throws if the key or
  // any byte is wrong.
  cifra.setAuthTag(corpo.subarray(-16))
  const aberto = Buffer.concat([cifra.update(corpo.subarray(fimDaChave, -16)), cifra.final()])
  // A byte 2 closes the text and only zero padding may follow, so the last 2 marks the end. JSON
  // escapes control characters, so the text never contains one.
  return JSON.parse(aberto.subarray(0, aberto.lastIndexOf(2)).toString())
}

/** Um serviço de push nesta máquina, com os navegadores que o assinam. */
export async function abrirPushDeTeste(): Promise<PushDeTeste> {
  const receber = new Map<string, (corpo: Buffer, autorizacao: string) => number>()
  const servidor = createServer(async (pedido, resposta) => {
    const corpo = await buffer(pedido)
    resposta.writeHead(receber.get(pedido.url!)?.(corpo, pedido.headers.authorization ?? '') ?? 404).end()
  })
  // Port 0 lets the system pick a free port, known only once listening. `unref` keeps a forgotten
  // server from holding the process open.
  await once(servidor.listen(0, '127.0.0.1').unref(), 'listening')
  const { port } = servidor.address() as AddressInfo
  return {
    variaveis: { SAIDA_LIBERADA: '127.0.0.1' },
    novoNavegador() {
      const chaves = createECDH('prime256v1')
      const p256dh = chaves.generateKeys('base64url')
      const auth = randomBytes(16)
      const caminho = `/${randomBytes(8).toString('hex')}`
      const navegador: NavegadorDeTeste = {
        assinatura: JSON.stringify({
          endpoint: `http://127.0.0.1:${port}${caminho}`,
          expirationTime: null,
          keys: { p256dh, auth: auth.toString('base64url') },
        }),
        avisos: [],
        status: 201,
      }
      receber.set(caminho, (corpo, autorizacao) => {
        // The sender's key is noted even when the reply is a refusal; the message is opened only
        // for a status below 300.
        navegador.remetente = /k=([\w-]+)/.exec(autorizacao)?.[1]
        if (navegador.status < 300) navegador.avisos.push(abrir(corpo, chaves, auth))
        return navegador.status
      })
      return navegador
    },
    fechar: () => servidor.close(),
  }
}

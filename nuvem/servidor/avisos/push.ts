import { createECDH } from 'node:crypto'
import { z } from 'zod'
import type { Ajustes } from '../ajustes'
import { rastroDoErro } from '../falhas'
import type { Saida } from '../saida/saida'

/** O que o trabalhador da página recebe. */
export interface AvisoNoTelefone {
  titulo: string
  texto: string
  /** A chave da tela que se abre com um toque no aviso. */
  tela: string
}

/** "acabou": o navegador desfez a assinatura, e ela não volta a valer. */
export type DesfechoDoPush = 'saiu' | 'acabou' | 'falhou'

const ASSINATURA = z.object({ endpoint: z.string(), keys: z.object({ p256dh: z.string(), auth: z.string() }) })

const UM_DIA_S = 86_400
/** O aviso inteiro, cifrado, tem de caber em 4.096 bytes. */
const MAIOR_TEXTO = 1_000
const MAIOR_TITULO = 120

/** Sem um endereço público, vai um contato que não existe: os serviços de push só exigem que haja algum. */
const contatoDe = ({ enderecoPublico }: Pick<Ajustes, 'enderecoPublico'>): string =>
  enderecoPublico?.startsWith('https:') ? enderecoPublico : 'mailto:avisos@example.com'

function lerAssinatura(texto: string) {
  try {
    return ASSINATURA.parse(JSON.parse(texto))
  } catch {
    return null
  }
}

/** Manda avisos aos navegadores que os assinaram, pelo serviço de push de cada um. */
export class Push {
  /** Com ela a página assina os avisos: nenhum outro servidor os manda para essa assinatura. */
  readonly chavePublica: string
  readonly #chavePrivada: string

  constructor(
    segredo: Uint8Array,
    private readonly saida: Saida,
    private readonly ajustes: Pick<Ajustes, 'enderecoPublico'>,
    private readonly aoFalhar: (erro: string) => void,
  ) {
    // Sem o primeiro bit, qualquer segredo é uma chave da curva.
    const privada = Buffer.from(segredo)
    privada[0]! &= 0x7f
    const curva = createECDH('prime256v1')
    curva.setPrivateKey(privada)
    this.#chavePrivada = privada.toString('base64url')
    this.chavePublica = curva.getPublicKey('base64url')
  }

  async mandar(assinatura: string, { titulo, texto, tela }: AvisoNoTelefone): Promise<DesfechoDoPush> {
    const destino = lerAssinatura(assinatura)
    if (!destino) return 'falhou'
    try {
      const { generateRequestDetails } = await import('web-push')
      const aviso = { titulo: titulo.slice(0, MAIOR_TITULO), texto: texto.slice(0, MAIOR_TEXTO), tela }
      const { endpoint, method, headers, body } = generateRequestDetails(destino, JSON.stringify(aviso), {
        TTL: UM_DIA_S,
        urgency: 'high',
        vapidDetails: {
          subject: contatoDe(this.ajustes),
          publicKey: this.chavePublica,
          privateKey: this.#chavePrivada,
        },
      })
      const { status } = await this.saida.chamar(endpoint, { method, headers, body })
      if (status >= 200 && status < 300) return 'saiu'
      if (status === 404 || status === 410) return 'acabou'
      // O caminho fica de fora: quem o tem pode mandar avisos a este aparelho.
      this.aoFalhar(`${new URL(endpoint).host} respondeu ${status}`)
    } catch (erro) {
      this.aoFalhar(rastroDoErro(erro))
    }
    return 'falhou'
  }
}

import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { caminhoDaColecao } from '../comum/caminhos'
import { ErroDaNuvem } from '../comum/erros'
import type { Banco, Lote } from './banco'
import { resumoDe } from './segredos'

const CIFRA = 'aes-256-gcm'
const SELO = { authTagLength: 16 }

interface Cifrado {
  vetor: string
  bytes: string
  selo: string
}

/** Nenhuma regra de acesso abre esta coleção. */
const caminhoDe = (ambiente: string, nome: string): string =>
  `${caminhoDaColecao(ambiente, 'cofre')}/s${resumoDe(nome)}`

/**
 * Certificados, senhas e chaves de serviços de fora. No banco só entra o texto cifrado, preso ao ambiente e ao nome; a
 * chave fica na pasta dos dados. O ambiente "" é o da plataforma.
 */
export class Cofre {
  readonly #chave: Uint8Array

  constructor(
    private readonly banco: Banco,
    chave: Uint8Array,
  ) {
    this.#chave = chave
  }

  /** O valor vai como JSON: bytes, em base64. Com `lote` (ou transação), entra no commit dele. */
  async guardar(ambiente: string, nome: string, valor: string | object, lote?: Lote): Promise<void> {
    const caminho = caminhoDe(ambiente, nome)
    const vetor = randomBytes(12)
    const cifra = createCipheriv(CIFRA, this.#chave, vetor, SELO).setAAD(Buffer.from(caminho))
    const bytes = Buffer.concat([cifra.update(JSON.stringify(valor)), cifra.final()])
    await (lote ?? this.banco).gravar(caminho, {
      vetor: vetor.toString('base64'),
      bytes: bytes.toString('base64'),
      selo: cifra.getAuthTag().toString('base64'),
    } satisfies Cifrado)
  }

  async ler<T = string>(ambiente: string, nome: string, de: Pick<Banco, 'ler'> = this.banco): Promise<T | null> {
    const caminho = caminhoDe(ambiente, nome)
    const cifrado = await de.ler<Cifrado>(caminho)
    if (!cifrado) return null
    try {
      const cifra = createDecipheriv(CIFRA, this.#chave, Buffer.from(cifrado.vetor, 'base64'), SELO)
        .setAAD(Buffer.from(caminho))
        .setAuthTag(Buffer.from(cifrado.selo, 'base64'))
      return JSON.parse(Buffer.concat([cifra.update(cifrado.bytes, 'base64'), cifra.final()]).toString())
    } catch {
      throw new ErroDaNuvem(
        'failed-precondition',
        'A credencial guardada não abre com a chave deste servidor. Cadastre-a de novo.',
      )
    }
  }

  async apagar(ambiente: string, nome: string, lote?: Lote): Promise<void> {
    await (lote ?? this.banco).apagar(caminhoDe(ambiente, nome))
  }
}

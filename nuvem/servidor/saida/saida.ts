import type { LookupAddress } from 'node:dns'
import { lookup } from 'node:dns/promises'
import { type IncomingMessage, request as pedirSemCifra } from 'node:http'
import { request as pedirCifrado } from 'node:https'
import { isIP, type LookupFunction } from 'node:net'
import { ErroDaNuvem } from '../../comum/erros'
import type { Ajustes } from '../ajustes'
import { ehDaInternet } from './enderecosDeDentro'

export interface PedidoDeSaida {
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE' | 'HEAD'
  headers?: Readonly<Record<string, string>>
  body?: string | Uint8Array
  prazoMs?: number
  /** Em bytes, da resposta. */
  maximo?: number
}

export interface RespostaDeFora {
  status: number
  headers: Readonly<Record<string, string>>
  corpo: Buffer
  /** Para onde o serviço mandou ir, em endereço inteiro. Nenhum desvio é seguido sozinho. */
  desvio?: string
}

const PRAZO_MS = 10_000
const MAIOR_RESPOSTA = 1_048_576

function falhaDaConexao(erro: Error, host: string): ErroDaNuvem {
  if (erro instanceof ErroDaNuvem) return erro
  if (erro.name === 'AbortError') return new ErroDaNuvem('deadline-exceeded', `"${host}" não respondeu a tempo.`)
  const { code } = erro as NodeJS.ErrnoException
  return new ErroDaNuvem('unavailable', `Não consegui falar com "${host}" (${code ?? erro.name}).`)
}

function lerResposta(resposta: IncomingMessage, maximo: number, pronto: (corpo: Buffer) => void): void {
  const partes: Buffer[] = []
  let tamanho = 0
  resposta.on('data', (parte: Buffer) => {
    partes.push(parte)
    tamanho += parte.length
    if (tamanho > maximo) resposta.destroy(new ErroDaNuvem('resource-exhausted', 'A resposta é grande demais.'))
  })
  resposta.on('end', () => pronto(Buffer.concat(partes)))
}

/** O caminho para endereços que um cliente ou uma página escolheu: nunca leva a esta máquina nem à rede dela. */
export class Saida {
  readonly #liberados: readonly string[]

  constructor({ variaveis }: Pick<Ajustes, 'variaveis'>) {
    this.#liberados = (variaveis.SAIDA_LIBERADA ?? '').split(',').map(ip => ip.trim())
  }

  /** Qualquer status volta como resposta; sem resposta, ou com o endereço recusado, lança. */
  async chamar(
    endereco: string,
    { method = 'GET', headers, body, prazoMs = PRAZO_MS, maximo = MAIOR_RESPOSTA }: PedidoDeSaida = {},
  ): Promise<RespostaDeFora> {
    const url = URL.canParse(endereco) ? new URL(endereco) : null
    if (!url || !['https:', 'http:'].includes(url.protocol))
      throw new ErroDaNuvem('invalid-argument', 'O endereço precisa começar com "https://".')
    const cifrado = url.protocol === 'https:'
    const host = url.hostname.replace(/^\[|\]$/g, '')
    const conferir = async () => {
      const achados = await this.#conferidos(host)
      if (cifrado || achados.every(({ address }) => this.#liberados.includes(address))) return achados
      throw new ErroDaNuvem('invalid-argument', 'O endereço precisa começar com "https://".')
    }
    // Quem já é um número não passa pela busca do nome.
    if (isIP(host)) await conferir()
    // A conexão vai ao endereço conferido: numa segunda busca, o mesmo nome poderia dar outro.
    const buscar: LookupFunction = (_, { all }, achou) => {
      conferir().then(
        achados => (all ? achou(null, achados) : achou(null, achados[0]!.address, achados[0]!.family)),
        (erro: Error) => achou(erro, ''),
      )
    }
    return new Promise((pronto, falhou) => {
      const falhar = (erro: Error) => falhou(falhaDaConexao(erro, host))
      const pedido = (cifrado ? pedirCifrado : pedirSemCifra)(url, {
        method,
        headers,
        lookup: buscar,
        agent: false,
        signal: AbortSignal.timeout(prazoMs),
      })
      // Sem quem o atenda, o convite a trocar de protocolo não seria resposta nem erro, e o pedido não acabaria nunca.
      pedido.on('upgrade', (_, ligacao) => {
        ligacao.destroy()
        falhar(new Error('mudou de protocolo'))
      })
      pedido.on('error', falhar).on('response', resposta => {
        resposta.on('error', falhar)
        const { statusCode: status = 0, headers: recebidos } = resposta
        const { location } = recebidos
        const desvia = status >= 300 && status < 400 && location && URL.canParse(location, url.href)
        lerResposta(resposta, maximo, corpo =>
          pronto({
            status,
            headers: Object.fromEntries(Object.entries(recebidos).map(([nome, valor]) => [nome, String(valor)])),
            corpo,
            ...(desvia && { desvio: new URL(location, url).href }),
          }),
        )
      })
      pedido.end(body)
    })
  }

  /** Um endereço público deste servidor, já conferido, para quem abre a própria conexão. */
  async resolver(host: string): Promise<string> {
    const [primeiro] = await this.#conferidos(host)
    return primeiro!.address
  }

  async #conferidos(host: string): Promise<LookupAddress[]> {
    // IPv4 antes: nem toda máquina que tem IPv6 chega com ele à internet.
    const achados = host ? await lookup(host, { all: true, verbatim: false }).catch(() => []) : []
    if (!achados.length) throw new ErroDaNuvem('unavailable', `Não encontrei o endereço "${host}".`)
    const abertos = achados.filter(({ address }) => this.#liberados.includes(address) || ehDaInternet(address))
    if (abertos.length) return abertos
    throw new ErroDaNuvem('invalid-argument', `"${host}" é um endereço interno, e este servidor não o chama.`)
  }
}

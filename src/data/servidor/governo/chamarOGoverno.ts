/*
 * Makes one HTTPS call that presents the company's certificate, and hands back status and text
 * whatever the status. Connection failures become `FalhaDoGoverno`, whose `podeTerChegado` tells
 * the caller whether the request may have been delivered. That answer comes from `conectou`, which
 * turns true only when the TLS handshake ends. Extra roots are read before the connection opens.
 */
import { readFile } from 'node:fs/promises'
import { request } from 'node:https'
import { rootCertificates } from 'node:tls'
import type { Ajustes } from '@nuvem/servidor/ajustes'
import type { Certificado } from './certificado'

/**
 * Covers the whole exchange, from connecting to the last byte of the body.
 */
const PRAZO_MS = 60_000
const MAIOR_RESPOSTA = 20_000_000
/**
 * The second alternative is not anchored, so it also matches DEPTH_ZERO_SELF_SIGNED_CERT.
 */
const SEM_A_RAIZ = /^UNABLE_TO_(GET_ISSUER|VERIFY)|SELF_SIGNED/

export interface LigacaoComOGoverno {
  ajustes: Pick<Ajustes, 'variaveis'>
  certificado: Certificado
}

export interface ChamadaAoGoverno {
  url: string
  cabecalhos?: Record<string, string>
  /** Com ele é um POST. */
  corpo?: string
}

/** Não veio resposta que se leia. Só se sabe que o pedido não chegou quando a conexão nem se abriu. */
export class FalhaDoGoverno extends Error {
  override name = 'FalhaDoGoverno'
  constructor(
    mensagem: string,
    readonly podeTerChegado: boolean,
  ) {
    super(mensagem)
  }
}

function falhaDaConexao({ code = '', name }: NodeJS.ErrnoException, conectou: boolean): FalhaDoGoverno {
  const frase = SEM_A_RAIZ.test(code)
    ? 'Este servidor não reconhece o certificado do governo: falta a raiz da ICP-Brasil (ajuste GOVERNO_RAIZES).'
    : `O governo não respondeu (${name === 'AbortError' ? 'o prazo acabou' : code || name}).`
  return new FalhaDoGoverno(frase, conectou)
}

async function raizesDeConfianca({ GOVERNO_RAIZES }: Ajustes['variaveis']): Promise<string[] | undefined> {
  if (!GOVERNO_RAIZES) return undefined
  const extras = await readFile(GOVERNO_RAIZES, 'utf8').catch(() => {
    throw new FalhaDoGoverno('O arquivo do ajuste GOVERNO_RAIZES não pôde ser lido.', false)
  })
  // A `ca` list replaces Node's default roots, so they have to be listed again beside the extra
  // ones.
  return [...rootCertificates, extras]
}

/** HTTPS com o certificado da empresa, conferindo sempre o do outro lado. Qualquer status volta; sem resposta, lança. */
export async function chamarOGoverno(
  { ajustes, certificado }: LigacaoComOGoverno,
  { url, cabecalhos, corpo }: ChamadaAoGoverno,
): Promise<{ status: number; texto: string }> {
  const ca = await raizesDeConfianca(ajustes.variaveis)
  return new Promise((pronto, falhou) => {
    // While this is false no part of the request has left, since HTTP data only flows after the
    // handshake.
    let conectou = false
    const falhar = (erro: Error) => falhou(falhaDaConexao(erro, conectou))
    const pedido = request(url, {
      method: corpo === undefined ? 'GET' : 'POST',
      headers: cabecalhos,
      key: certificado.chave,
      cert: [certificado.titular, ...certificado.cadeia].join('\n'),
      ca,
      rejectUnauthorized: true,
      // Os serviços pedem o certificado renegociando a conexão, o que o TLS 1.3 não tem.
      minVersion: 'TLSv1.2',
      maxVersion: 'TLSv1.2',
      agent: false,
      signal: AbortSignal.timeout(PRAZO_MS),
    })
    pedido.on('socket', soquete =>
      soquete.once('secureConnect', () => {
        conectou = true
      }),
    )
    pedido.on('error', falhar).on('response', resposta => {
      // Pieces are joined before decoding, because a multi-byte character may be split between two
      // of them.
      const partes: Buffer[] = []
      let tamanho = 0
      resposta.on('error', falhar).on('data', (parte: Buffer) => {
        partes.push(parte)
        tamanho += parte.length
        // Exactly 20,000,000 bytes still pass. Beyond that the call fails with `podeTerChegado`
        // true, as the service had already answered.
        if (tamanho > MAIOR_RESPOSTA) pedido.destroy(new RangeError())
      })
      resposta.on('end', () => pronto({ status: resposta.statusCode ?? 0, texto: Buffer.concat(partes).toString() }))
    })
    pedido.end(corpo)
  })
}

/*
 * Talks to the national invoice service with a company's certificate. conectarASefin loads the
 * certificate once and returns methods that share it, the signer and one chamar function. XML
 * travels gzipped in base64 inside JSON, and each reply is unpacked and checked before it counts
 * as success. An explained refusal comes back as data, while an unclear reply throws, so the
 * caller can tell "refused" from "unknown".
 */
import { gunzipSync, gzipSync } from 'node:zlib'
import { recusa } from '@nuvem/comum/erros'
import { ehMapa } from '@nuvem/comum/valores'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Empresa } from '@/cadastro/tipos'
import { criarAssinador } from '@/data/servidor/governo/assinatura'
import { type Certificado, certificadoParaUsar } from '@/data/servidor/governo/certificado'
import { chamarOGoverno } from '@/data/servidor/governo/chamarOGoverno'
import { lerXml, primeiroNo } from '@/data/servidor/governo/lerXml'
import type { AmbienteDaNota } from '../../fiscal/dadosFiscaisDaEmpresa'
import type { MotivoDaRecusa } from '../tipos'
import { lerNfse, type NfseLida } from './lerNfse'
import { DECLARACAO } from './xmlDaNota'

const MAIOR_XML = 5_000_000

export interface RespostaDaSefin {
  status: number
  corpo: Record<string, unknown>
}

export const compactar = (xml: string): string => gzipSync(xml).toString('base64')

/**
 * gunzipSync throws when the output passes MAIOR_XML, which keeps a small reply from filling the
 * memory. A missing field becomes the text "undefined", which is not gzip and throws as well.
 */
export const descompactar = (base64: unknown): string =>
  gunzipSync(Buffer.from(String(base64), 'base64'), { maxOutputLength: MAIOR_XML }).toString()

/** Os nomes dos campos chegam ora com maiúscula, ora sem. */
export const emMinusculas = (valor: unknown): Record<string, unknown> =>
  Object.fromEntries(Object.entries(ehMapa(valor) ? valor : {}).map(([nome, dado]) => [nome.toLowerCase(), dado]))

/**
 * A body that isn't JSON becomes an empty object, so the status code is kept and the later checks
 * decide. Only the top level is put in lower case; nested messages go through emMinusculas again.
 */
function lerCorpo(texto: string): Record<string, unknown> {
  try {
    return emMinusculas(JSON.parse(texto))
  } catch {
    return {}
  }
}

/**
 * Takes a list, a single object or nothing, thanks to the wrapping and flat. { Codigo: 'E0014',
 * Descricao: 'A', Complemento: 'B' } gives codigo E0014 and texto "A B"; an entry with neither is
 * dropped.
 */
const mensagensDe = (valor: unknown): MotivoDaRecusa[] =>
  [valor]
    .flat()
    .map(emMinusculas)
    .map(({ codigo, descricao, mensagem, complemento }) => ({
      codigo: String(codigo ?? ''),
      texto: [descricao || mensagem, complemento].filter(parte => parte && typeof parte === 'string').join(' '),
    }))
    .filter(({ codigo, texto }) => codigo || texto)

const semSentido = ({ status }: RespostaDaSefin) =>
  new Error(
    status === 403
      ? 'A Sefin não aceitou o certificado da empresa.'
      : `A Sefin não deu uma resposta legível (HTTP ${status}).`,
  )

/** Só é recusa a que diz o porquê; o resto deixa o desfecho em aberto. */
function recusasDe(resposta: RespostaDaSefin): MotivoDaRecusa[] {
  // Only a 400 is read for reasons. A 500 with messages still throws, since the request may have
  // been processed.
  const recusas = resposta.status === 400 ? mensagensDe(resposta.corpo.erros ?? resposta.corpo.erro) : []
  if (!recusas.length) throw semSentido(resposta)
  return recusas
}

const deuCerto = ({ status }: RespostaDaSefin) => status === 200 || status === 201

/**
 * The field name is put in lower case to match lerCorpo. A failed status and a failed unpacking
 * both end in the throw below, which is why the catch is empty.
 */
function xmlDe(resposta: RespostaDaSefin, campo: string): string {
  try {
    if (deuCerto(resposta)) return descompactar(resposta.corpo[campo.toLowerCase()])
  } catch {}
  throw semSentido(resposta)
}

/**
 * A success status is not enough: the XML must contain the element of the event asked for.
 */
function conferirEvento(resposta: RespostaDaSefin, tipo: string): void {
  if (!primeiroNo(lerXml(xmlDe(resposta, 'eventoXmlGZipB64')), `e${tipo}`)) throw semSentido(resposta)
}

/** O que ficou guardado só para o eSocial não serve à nota. */
export function certificadoDaNota(meios: Meios, orgId: string, empresa: Empresa): Promise<Certificado> {
  const falta = (frase: string) => recusa(`${frase} Envie o arquivo A1 em Configuração fiscal, no cartão da empresa.`)
  if (!empresa.certificadoFiscal) throw falta(`${empresa.nome} não tem certificado digital para a nota fiscal.`)
  // Only failed-precondition is turned into advice for the user; other errors pass unchanged, so a
  // passing fault isn't reported as a bad certificate.
  return certificadoParaUsar(meios, orgId, empresa).catch(erro => {
    throw erro?.code === 'failed-precondition'
      ? falta(`O certificado de ${empresa.nome} venceu ou não abre mais.`)
      : erro
  })
}

/** O Emissor Nacional, com o certificado da empresa. Quando não dá para saber o que aconteceu, cada chamada lança. */
export async function conectarASefin(meios: Meios, orgId: string, empresa: Empresa, ambiente: AmbienteDaNota) {
  const certificado = await certificadoDaNota(meios, orgId, empresa)
  const { NFSE_ENDERECO, NFSE_ASSINATURA } = meios.ajustes.variaveis
  // SHA-1 unless the setting says sha256 or sha-256, in any case; an unknown value also falls back
  // to it.
  const assinador = criarAssinador(certificado, 'Id', /^sha-?256$/i.test(NFSE_ASSINATURA ?? '') ? 'sha256' : 'sha1')
  const dominio = ambiente === 'producao' ? 'nfse.gov.br' : 'producaorestrita.nfse.gov.br'

  // NFSE_ENDERECO replaces the host of both services, which is how the test server gets their
  // calls. Without a corpo nothing is sent as the body, and the paths below use that form for
  // queries.
  async function chamar(servico: 'sefin' | 'adn', caminho: string, corpo?: object): Promise<RespostaDaSefin> {
    const { status, texto } = await chamarOGoverno(
      { ajustes: meios.ajustes, certificado },
      {
        url: `${NFSE_ENDERECO || `https://${servico}.${dominio}`}${caminho}`,
        cabecalhos: { Accept: 'application/json', 'Content-Type': 'application/json' },
        corpo: corpo && JSON.stringify(corpo),
      },
    )
    return { status, corpo: lerCorpo(texto) }
  }
  const naSefin = (caminho: string, corpo?: object) => chamar('sefin', `/SefinNacional${caminho}`, corpo)

  return {
    // The declaration is put in front after signing, so the signer gets the bare element.
    assinar: (xml: string): string => DECLARACAO + assinador(xml),

    async enviarDps(dps: string): Promise<{ nfse: NfseLida; alertas: string[] } | { recusas: MotivoDaRecusa[] }> {
      const resposta = await naSefin('/nfse', { dpsXmlGZipB64: compactar(dps) })
      // Here a 403 counts as a refusal with a code of its own, while the other methods throw on
      // it.
      if (resposta.status === 403) return { recusas: [{ codigo: '403', texto: semSentido(resposta).message }] }
      if (!deuCerto(resposta)) return { recusas: recusasDe(resposta) }
      const alertas = mensagensDe(resposta.corpo.alertas).map(({ texto, codigo }) => texto || codigo)
      return { nfse: lerNfse(xmlDe(resposta, 'nfseXmlGZipB64')), alertas }
    },

    /** Nulo: essa DPS nunca virou nota. */
    async notaDaDps(id: string): Promise<NfseLida | null> {
      const resposta = await naSefin(`/dps/${id}`)
      // Only a 404 proves that the DPS has no note. Answering null for other failures could lead a
      // caller to send it twice.
      if (resposta.status === 404) return null
      const chave = String(resposta.corpo.chaveacesso)
      if (!deuCerto(resposta) || !/^[0-9A-Z]{50}$/.test(chave)) throw semSentido(resposta)
      // The first reply gives just the access key, so the note takes a second call. A 404 there
      // throws: the key exists, and null would deny it.
      return lerNfse(xmlDe(await naSefin(`/nfse/${chave}`), 'nfseXmlGZipB64'))
    },

    /** Sem recusas, o evento foi registrado. */
    async registrarEvento(chave: string, tipo: string, pedido: string): Promise<MotivoDaRecusa[]> {
      const resposta = await naSefin(`/nfse/${chave}/eventos`, { pedidoRegistroEventoXmlGZipB64: compactar(pedido) })
      if (!deuCerto(resposta)) return recusasDe(resposta)
      conferirEvento(resposta, tipo)
      return []
    },

    async temEvento(chave: string, tipo: string, sequencia = 1): Promise<boolean> {
      const resposta = await naSefin(`/nfse/${chave}/eventos/${tipo}/${sequencia}`)
      // Any status but 404 has to prove the event, so a server error throws instead of passing for
      // "yes" or "no".
      if (resposta.status !== 404) conferirEvento(resposta, tipo)
      return resposta.status !== 404
    },

    // Returns the raw status and body, with no check; the caller has to judge both.
    aliquotas: (ibge: string, codigo: string, dia: string) =>
      chamar('adn', `/parametrizacao/${ibge}/${codigo}/${dia}/aliquota`),
  }
}

export type Sefin = Awaited<ReturnType<typeof conectarASefin>>

/*
 * Stands up a local HTTPS government for tests, along with the certificates needed to talk to it.
 * The root and intermediate authorities are made once per module, and the server's and the
 * company's certificates descend from them, which lets the two sides accept each other. A request
 * goes from `atender`, which finds the operation, through `responder`, which a test can replace,
 * to resultadoDe and back in a SOAP envelope. Batches, accepted Ids and computed results stay in
 * memory, so what one request leaves behind shapes the answer to the next.
 */
import { generateKeyPairSync, randomBytes } from 'node:crypto'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import type { IncomingMessage } from 'node:http'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import forge from 'node-forge'
import { SignedXml } from 'xml-crypto'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { fonteDaBase } from '@/data/base/fonte'
import { OID_DO_CNPJ } from '@/data/servidor/governo/abrirCertificado'
import { lerXml, type NoDoXml, primeiroNo, textoDoNo, todosOsNos } from '@/data/servidor/governo/lerXml'
import { limparDocumento } from '@/data/texto/documento'
import {
  eventosDoLote,
  type GovernoDoEnsaio,
  LOTE_PROCESSADO,
  PROTOCOLO_DESCONHECIDO,
  processarEvento,
  respostaDaConsulta,
  respostaDoEnvio,
} from './ensaio/governoDoEnsaio'
import { envelopeSoap, OPERACOES_DO_ESOCIAL, type OperacaoDoEsocial, pedidoDaOperacao } from './servicosDoEsocial'

const { asn1, md, pkcs12, pki } = forge

export interface Emitido {
  certificado: forge.pki.Certificate
  chave: forge.pki.rsa.PrivateKey
}

export function emitir(nome: string, extensoes: object[], emissor?: Emitido, validoAte = '2045-01-01'): Emitido {
  const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 })
  const chave = pki.privateKeyFromPem(privateKey.export({ type: 'pkcs1', format: 'pem' }).toString())
  const certificado = pki.createCertificate()
  certificado.publicKey = pki.setRsaPublicKey(chave.n, chave.e)
  // The leading 01 keeps the number positive: in DER, a first byte of 80 hex or more would read as
  // negative.
  certificado.serialNumber = `01${randomBytes(8).toString('hex')}`
  // 15:00 UTC falls on the same calendar day in Brazil; midnight UTC would still be the day before
  // there, and an expiry of 2021-03-10 could be shown as the 9th.
  certificado.validity = { notBefore: new Date('2020-01-01'), notAfter: new Date(`${validoAte}T15:00:00Z`) }
  certificado.setSubject([{ name: 'commonName', value: nome }])
  // Without an issuer the certificate names itself, reading the subject set just above, so this
  // line cannot go before that one.
  certificado.setIssuer((emissor?.certificado ?? certificado).subject.attributes)
  certificado.setExtensions(extensoes)
  certificado.sign(emissor?.chave ?? chave, md.sha256.create())
  return { certificado, chave }
}

/**
 * Kept for the life of the module: a certificate from a second set of authorities would not be
 * recognised by a server already opened with the first.
 */
let autoridades: { raiz: Emitido; intermediaria: Emitido } | undefined

function asAutoridades() {
  const deAutoridade = [{ name: 'basicConstraints', cA: true }]
  if (autoridades) return autoridades
  const raiz = emitir('Raiz de teste', deAutoridade)
  autoridades = { raiz, intermediaria: emitir('Autoridade de teste', deAutoridade, raiz) }
  return autoridades
}

interface JeitoDoCertificado {
  senha?: string
  validoAte?: string
  semChave?: boolean
  cifra?: 'aes256' | '3des'
}

/** Um A1 feito na hora, que o governo de teste aceita: os campos são os de "enviarCertificado". */
export function certificadoDeTeste(cnpj: string, jeito: JeitoDoCertificado = {}): { pfxBase64: string; senha: string } {
  const { senha = 'senha-do-a1', validoAte, semChave, cifra = 'aes256' } = jeito
  const { intermediaria } = asAutoridades()
  const { UNIVERSAL, CONTEXT_SPECIFIC } = asn1.Class
  const value = [
    asn1.create(UNIVERSAL, asn1.Type.OID, false, asn1.oidToDer(OID_DO_CNPJ).getBytes()),
    asn1.create(CONTEXT_SPECIFIC, 0, true, [
      asn1.create(UNIVERSAL, asn1.Type.OCTETSTRING, false, limparDocumento(cnpj)),
    ]),
  ]
  const nomes = asn1.create(UNIVERSAL, asn1.Type.SEQUENCE, true, [asn1.create(CONTEXT_SPECIFIC, 0, true, value)])
  const { certificado, chave } = emitir('Empresa', [{ name: 'subjectAltName', value: nomes }], intermediaria, validoAte)
  // The intermediate travels in the file because the server knows just the root and needs it to
  // complete the chain. A null key gives a file with certificates alone.
  const pfx = pkcs12.toPkcs12Asn1(semChave ? null : chave, [intermediaria.certificado, certificado], senha, {
    algorithm: cifra,
  })
  // forge hands over the DER as a string with one byte per character; 'binary' keeps it so, where
  // UTF-8 would turn bytes above 127 into two.
  return { pfxBase64: Buffer.from(asn1.toDer(pfx).getBytes(), 'binary').toString('base64'), senha }
}

/**
 * Checks the text against the certificate carried in the signature itself: true means that content
 * and signature agree, and says nothing of who signed. An exception on the way counts as false.
 */
export function assinaturaConfere(xml: string): boolean {
  try {
    const assinatura = primeiroNo(lerXml(xml), 'Signature')
    const publicCert = `-----BEGIN CERTIFICATE-----\n${textoDoNo(assinatura, 'X509Certificate')}\n-----END CERTIFICATE-----`
    const conferente = new SignedXml({ publicCert })
    conferente.loadSignature(String(assinatura))
    return conferente.checkSignature(xml)
  } catch {
    return false
  }
}

export interface PedidoAoGoverno {
  url: string
  /** Só nos serviços do eSocial. */
  operacao: OperacaoDoEsocial | undefined
  corpo: string
}

export type RespostaDeTeste = { status?: number; texto: string } | 'derrubar'

/** Um evento que o governo já tem, para as baixas. Sem `recebidoEm`, aparece em qualquer período. */
export interface EventoNoGoverno {
  xml: string
  recibo: string
  recebidoEm?: string
}

const ESQUEMAS = 'http://www.esocial.gov.br/schema'
const SUCESSO = '<status><cdResposta>201</cdResposta><descResposta>Sucesso.</descResposta></status>'
/**
 * Finds the innermost documents, as a match may not contain a second eSocial opening. A batch of
 * two events gives the two events and not the batch; a request with nothing nested gives itself.
 */
const documentosDe = (corpo: string) => corpo.match(/<eSocial (?:(?!<eSocial ).)*?<\/eSocial>/gs) ?? []
const idDe = (xml: string) => / Id="(\w+)"/.exec(xml)?.[1]

function identificadores(pedido: NoDoXml, historico: readonly EventoNoGoverno[]): string {
  const [cpf, tipo, de, ate] = ['cpfTrab', 'tpEvt', 'dtIni', 'dtFim'].map(nome => textoDoNo(pedido, nome))
  // A CPF, when given, replaces the type as the filter. The date test is written in the negative
  // on purpose: an absent date parses to NaN, both comparisons are false, and the event stays in.
  const achados = historico.filter(
    ({ xml, recebidoEm = '' }) =>
      xml.includes(cpf ? `<cpfTrab>${cpf}<` : `<${doCatalogo(tipo!)?.raiz} `) &&
      !(Date.parse(recebidoEm) < Date.parse(de!) || Date.parse(recebidoEm) > Date.parse(ate!)),
  )
  // With 60 found, the total says 60, 50 are listed, and the date returned is that of the 50th, in
  // the order of the history.
  const lista = achados
    .slice(0, 50)
    .map(({ xml, recibo }) => `<identificadorEvt><id>${idDe(xml)}</id><nrRec>${recibo}</nrRec></identificadorEvt>`)
  const ultimo = achados.slice(0, 50).at(-1)?.recebidoEm
  return `<eSocial xmlns="${ESQUEMAS}/consulta/identificadores-eventos/retorno/v1_0_0"><retornoConsultaIdentificadoresEvts>${SUCESSO}<retornoIdentificadoresEvts><qtdeTotEvtsConsulta>${achados.length}</qtdeTotEvtsConsulta>${ultimo ? `<dhUltimoEvtRetornado>${ultimo}</dhUltimoEvtRetornado>` : ''}${lista.length ? `<identificadoresEvts>${lista.join('')}</identificadoresEvts>` : ''}</retornoIdentificadoresEvts></retornoConsultaIdentificadoresEvts></eSocial>`
}

function arquivos(pedido: NoDoXml, historico: readonly EventoNoGoverno[]): string {
  const ids = todosOsNos(pedido, 'id').map(({ textContent }) => textContent)
  const lista = historico
    .filter(({ xml }) => ids.includes(idDe(xml) ?? ''))
    .map(
      ({ xml, recibo }) =>
        `<arquivo>${SUCESSO}<evt Id="${idDe(xml)}">${xml}</evt><rec nrRec="${recibo}"><eSocial xmlns="${ESQUEMAS}/evt/retornoEvento/v1_3_0"><retornoEvento><recibo><nrRecibo>${recibo}</nrRecibo></recibo></retornoEvento></eSocial></rec></arquivo>`,
    )
  return `<eSocial xmlns="${ESQUEMAS}/download/solicitacao/retorno/v1_0_0"><download>${SUCESSO}<retornoSolicDownloadEvts><arquivos>${lista.join('')}</arquivos></retornoSolicDownloadEvts></download></eSocial>`
}

/** O governo em 127.0.0.1: exige o certificado da empresa, confere cada assinatura e só aceita cada Id uma vez. */
export async function abrirGovernoDeTeste() {
  const { raiz } = asAutoridades()
  const doServidor = emitir('Governo', [{ name: 'subjectAltName', altNames: [{ type: 7, ip: '127.0.0.1' }] }], raiz)
  const lotes = new Map<string, string[]>()
  // Starts with no rubrics: a test that sends pay items must add theirs, or the events are refused
  // with 269.
  const ensaio: GovernoDoEnsaio = {
    rubricas: new Map(),
    encargos: { inssPatronalPct: 28.8, fgtsPct: 8 },
    baseLegal: fonteDaBase(),
    apuracoes: new Map(),
  }
  // The inner functions read these members when called, and the object returned at the end is this
  // same one, so a test can replace `responder` or `aoAceitar` on it and see the effect.
  const governo = {
    ensaio,
    pedidos: [] as PedidoAoGoverno[],
    /** A resposta dada a cada Id aceito. */
    aceitos: new Map<string, string>(),
    /** Cada evento aceito, com o recibo, na ordem em que o foi. */
    aoAceitar: (_evento: NoDoXml, _recibo: string): void => {},
    historico: [] as EventoNoGoverno[],
    /** Para responder outra coisa, ou atender outro serviço. `deSempre` processa o pedido e dá a resposta normal. */
    responder: (_: PedidoAoGoverno, deSempre: () => RespostaDeTeste): RespostaDeTeste | Promise<RespostaDeTeste> =>
      deSempre(),
  }

  function receberLote(pedido: NoDoXml): string {
    // Taken from the transmitter because a batch written by xmlDoLote gives just the root of the
    // employer's number.
    const cnpj = textoDoNo(primeiroNo(pedido, 'ideTransmissor'), 'nrInsc')
    const retornos = eventosDoLote(pedido).map(evento => {
      const id = evento.getAttribute('Id') ?? ''
      const anterior = governo.aceitos.get(id)
      // The stored answer comes back marked as a duplicate, with no new processing; replace
      // changes the first match alone, which is the outer element.
      if (anterior) return anterior.replace('<evento ', '<evento evtDupl="true" ')
      const retorno = processarEvento(evento, cnpj, ensaio, new Date().toISOString())
      const recibo = /<nrRecibo>([^<]+)/.exec(retorno)?.[1]
      // A refusal carries no receipt, so its Id is not stored and the same Id can be sent again.
      if (recibo) {
        governo.aceitos.set(id, retorno)
        governo.aoAceitar(evento, recibo)
      }
      return retorno
    })
    const protocolo = `1.2.202601.${String(lotes.size + 1).padStart(19, '0')}`
    lotes.set(protocolo, retornos)
    return respostaDoEnvio(201, 'Lote recebido com sucesso.', protocolo)
  }

  function resultadoDe(operacao: OperacaoDoEsocial, corpo: string): string {
    const pedido = lerXml(corpo)
    // Answered before the signature check, since xmlDaConsulta writes its request unsigned.
    if (operacao === 'ConsultarLoteEventos') {
      const retornos = lotes.get(textoDoNo(pedido, 'protocoloEnvio'))
      return respostaDaConsulta(retornos ? LOTE_PROCESSADO : PROTOCOLO_DESCONHECIDO, retornos)
    }
    if (!documentosDe(corpo).every(assinaturaConfere)) return respostaDoEnvio(405, 'Assinatura inválida.')
    if (operacao === 'EnviarLoteEventos') return receberLote(pedido)
    return (operacao === 'SolicitarDownloadEventosPorId' ? arquivos : identificadores)(pedido, governo.historico)
  }

  async function atender(entrada: IncomingMessage): Promise<RespostaDeTeste> {
    const { url = '', headers } = entrada
    const corpo = await text(entrada)
    const operacao = (Object.keys(OPERACOES_DO_ESOCIAL) as OperacaoDoEsocial[]).find(
      uma =>
        url.endsWith(OPERACOES_DO_ESOCIAL[uma].caminho) &&
        pedidoDaOperacao(uma, '').cabecalhos.SOAPAction === headers.soapaction,
    )
    // Recorded before answering, so requests that end up dropped or failing are listed too.
    governo.pedidos.push({ url, operacao, corpo })
    // The work sits inside the callback: a `responder` that calls it and then returns 'derrubar'
    // simulates a batch received whose answer was lost, while one that does not call it leaves
    // nothing processed.
    return governo.responder({ url, operacao, corpo }, () => {
      if (!operacao) return { status: 404, texto: '' }
      const resultado = `<${operacao}Result>${resultadoDe(operacao, corpo)}</${operacao}Result>`
      return { texto: envelopeSoap(`<${operacao}Response>${resultado}</${operacao}Response>`) }
    })
  }

  const ca = pki.certificateToPem(raiz.certificado)
  const key = pki.privateKeyToPem(doServidor.chave)
  const cert = pki.certificateToPem(doServidor.certificado)
  // With requestCert and Node's default of rejecting the unauthorised, a client whose chain does
  // not lead to this root never reaches `atender`.
  const servidor = createServer({ key, cert, ca, requestCert: true }, async (entrada, saida) => {
    const resposta = await atender(entrada).catch(erro => ({ status: 500, texto: String(erro) }))
    if (resposta === 'derrubar') saida.destroy()
    else saida.writeHead(resposta.status ?? 200, { 'Content-Type': 'text/xml; charset=utf-8' }).end(resposta.texto)
  })
  await new Promise<void>(pronto => servidor.listen(0, '127.0.0.1', pronto))
  const pasta = mkdtempSync(join(tmpdir(), 'governo-de-teste-'))
  writeFileSync(join(pasta, 'raiz.pem'), ca)
  const endereco = `https://127.0.0.1:${(servidor.address() as AddressInfo).port}`
  return Object.assign(governo, {
    endereco,
    /** Os ajustes do servidor que o trazem até aqui. */
    variaveis: { ESOCIAL_ENDERECO: endereco, GOVERNO_RAIZES: join(pasta, 'raiz.pem') },
    async fechar() {
      // Connections still open would hold up close, and the test with it.
      servidor.closeAllConnections()
      await new Promise(pronto => servidor.close(pronto))
      rmSync(pasta, { recursive: true, force: true })
    },
  })
}

export type GovernoDeTeste = Awaited<ReturnType<typeof abrirGovernoDeTeste>>

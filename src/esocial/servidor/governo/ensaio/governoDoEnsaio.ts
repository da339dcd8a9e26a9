/*
 * Plays the government's side of eSocial without a network: it takes an event already parsed,
 * judges it, and writes the XML answers to a sending and to a query. An accepted event first
 * removes the result its receipt supersedes, then is computed by its code, and the outcome is kept
 * in `apuracoes` under the new receipt. Payments and closings are worked out from what that map
 * holds at the time, so events must be processed one by one, in the order they are sent.
 */
import { createHash } from 'node:crypto'
import { CATALOGO_DE_EVENTOS, CODIGOS_DE_EVENTO } from '@/cadastro/esocial/catalogoDeEventos'
import { filhosDe, type NoDoXml, primeiroNo, textoDoNo, todosOsNos } from '@/data/servidor/governo/lerXml'
import { documentoXmlDoEvento, textoDoXml } from '../../../montagem/xml'
import { ESQUEMAS_DO_LOTE } from '../lote'
import {
  type Apuracao,
  apurarFechamento,
  apurarPagamentos,
  apurarRemuneracao,
  itensDaFolha,
  type TabelasDoEnsaio,
} from './apuracao'
import { emElementos, totaisEmXml } from './totaisEmXml'

/**
 * One object must serve a whole run: processarEvento changes its map in place, and a fresh one
 * would have forgotten the earlier events.
 */
export interface GovernoDoEnsaio extends TabelasDoEnsaio {
  /** Pelo recibo. Processar um evento põe e tira daqui. */
  apuracoes: Map<string, Apuracao>
}

type Ocorrencia = { tipo: 1 | 2; codigo: string; descricao: string; localizacao?: string }

const VERSAO = 'ensaio'
/**
 * Matches a letter with a full stop, or a lone letter followed by a space, at the start or after a
 * space. "Ana B. Lima" matches; "José D'Ávila e Sá" does not, as the D is followed by an
 * apostrophe and a lone e or d is exempt.
 */
const NOME_ABREVIADO = /(^|\s)(\p{L}\.|(?![eEdD]\b)\p{L}(?=\s))/u

const emXml = (arvore: Parameters<typeof emElementos>[0]) => emElementos(arvore).map(textoDoXml).join('')

/**
 * The first 8 bytes of the hash, read as an unsigned number, have up to 20 digits; padding and
 * then keeping the last 19 makes the length constant.
 */
const digitosDe = (texto: string) =>
  String(createHash('sha256').update(texto).digest().readBigUInt64BE()).padStart(19, '0').slice(-19)

export const protocoloDoEnsaio = (lote: string): string => `1.2.ENSAIO.${digitosDe(lote)}`

/** Sem a base do CPF à mão, o ensaio só estranha o nome abreviado; e, como o governo, a rubrica que não conhece. */
function recusasDo(evento: NoDoXml, { rubricas }: TabelasDoEnsaio): Ocorrencia[] {
  const recusas: Ocorrencia[] = []
  if (NOME_ABREVIADO.test(textoDoNo(evento, 'nmTrab')))
    recusas.push({
      tipo: 1,
      codigo: '175',
      descricao: 'O nome do trabalhador não confere com o do cadastro do CPF.',
      localizacao: `/eSocial/${evento.localName}/trabalhador/nmTrab`,
    })
  // The Set gives one refusal per unknown code, however many items repeat it.
  for (const codigo of new Set(itensDaFolha(evento).map(item => textoDoNo(item, 'codRubr'))))
    if (!rubricas.has(codigo))
      recusas.push({ tipo: 1, codigo: '269', descricao: `A rubrica ${codigo} não existe no cadastro do empregador.` })
  return recusas
}

/**
 * Null means there is nothing to compute for this code, and so no totals to return.
 */
function apurar(codigo: string | undefined, evento: NoDoXml, governo: GovernoDoEnsaio): Apuracao | null {
  if (codigo === 'S-1200' || codigo === 'S-2299') return apurarRemuneracao(evento, governo)
  if (codigo === 'S-1210') return apurarPagamentos(evento, [...governo.apuracoes.values()])
  return codigo === 'S-1299' ? apurarFechamento(evento, [...governo.apuracoes.values()]) : null
}

/** O recibo que este evento retifica ou exclui. */
export const reciboSuperado = (evento: NoDoXml): string =>
  textoDoNo(primeiroNo(evento, 'ideEvento'), 'nrRecibo') || textoDoNo(evento, 'nrRecEvt')

/** O conteúdo de cada evento de um lote: o elemento que traz o Id. */
export const eventosDoLote = (lote: NoDoXml): NoDoXml[] =>
  todosOsNos(lote, 'evento').flatMap(evento => filhosDe(primeiroNo(evento, 'eSocial')).slice(0, 1))

/** O `evento` da resposta à consulta. O recibo sai do Id: o mesmo evento, mandado de novo, recebe o mesmo. */
export function processarEvento(evento: NoDoXml, cnpj: string, governo: GovernoDoEnsaio, agora: string): string {
  const idEvento = evento.getAttribute('Id') ?? ''
  const codigo = CODIGOS_DE_EVENTO.find(um => CATALOGO_DE_EVENTOS[um].raiz === evento.localName)
  const ocorrencia = recusasDo(evento, governo)
  const aceito = !ocorrencia.length
  const recibo = `1.2.${digitosDe(idEvento + codigo)}`
  // Runs before `apurar`, so that a corrected payment is not computed with its own old version
  // still in the list. A refused correction skips this and leaves the old result standing.
  if (aceito) governo.apuracoes.delete(reciboSuperado(evento))
  const apuracao = aceito ? apurar(codigo, evento, governo) : null
  // A result without a CPF still yields its totals below but is not stored, so no later event
  // counts it.
  if (apuracao?.cpf) governo.apuracoes.set(recibo, apuracao)
  const retorno = emElementos({
    ideEmpregador: { tpInsc: 1, nrInsc: cnpj.slice(0, 8) },
    recepcao: { tpAmb: 2, dhRecepcao: agora, versaoAppRecepcao: VERSAO },
    processamento: {
      cdResposta: aceito ? 201 : 401,
      descResposta: aceito ? 'Sucesso (ensaio).' : 'Conteúdo do evento inválido (ensaio).',
      versaoAppProcessamento: VERSAO,
      dhProcessamento: agora,
      ocorrencias: aceito ? undefined : { ocorrencia },
    },
    recibo: aceito ? { nrRecibo: recibo, hash: VERSAO } : undefined,
  })
  const espaco = 'http://www.esocial.gov.br/schema/evt/retornoEvento/v1_3_0'
  const totais = apuracao && codigo ? totaisEmXml(codigo, { ...apuracao, idEvento, recibo, cnpj }) : ''
  return `<evento Id="${idEvento}"><retornoEvento>${documentoXmlDoEvento(espaco, 'retornoEvento', idEvento, retorno)}</retornoEvento>${totais}</evento>`
}

/**
 * Without a protocol no reception data is built, as for a refused batch, which has just a status
 * to give.
 */
export function respostaDoEnvio(cdResposta: number, descResposta: string, protocoloEnvio?: string): string {
  const recepcao = { dhRecepcao: new Date().toISOString(), versaoAplicativoRecepcao: VERSAO, protocoloEnvio }
  const corpo = emXml({
    status: { cdResposta, descResposta },
    dadosRecepcaoLote: protocoloEnvio ? recepcao : undefined,
  })
  return `<eSocial xmlns="${ESQUEMAS_DO_LOTE}/retornoEnvio/v1_1_0"><retornoEnvioLoteEventos>${corpo}</retornoEnvioLoteEventos></eSocial>`
}

export function respostaDaConsulta(
  status: { cdResposta: number; descResposta: string; tempoEstimadoConclusao?: number },
  eventos: readonly string[] = [],
): string {
  // An empty list gets no wrapper at all, as with an unknown protocol.
  const corpo = emXml({ status }) + (eventos.length ? `<retornoEventos>${eventos.join('')}</retornoEventos>` : '')
  return `<eSocial xmlns="${ESQUEMAS_DO_LOTE}/retornoProcessamento/v1_3_0"><retornoProcessamentoLoteEventos>${corpo}</retornoProcessamentoLoteEventos></eSocial>`
}

export const LOTE_PROCESSADO = { cdResposta: 201, descResposta: 'Lote processado com sucesso (ensaio).' }
export const PROTOCOLO_DESCONHECIDO = { cdResposta: 501, descResposta: 'Protocolo não encontrado (ensaio).' }

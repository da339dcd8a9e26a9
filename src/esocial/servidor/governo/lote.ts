/*
 * Builds the XML of a batch and of the query about it, and turns the answer to either into one
 * structure. Reading goes from the whole to the part: the batch status must have a code or the
 * reader throws, then each event is read with its occurrences, receipt and totals. Results are
 * filed by Id, so the order of the events in the answer does not matter.
 */
import { lerXml, type NoDoXml, primeiroNo, textoDoNo, todosOsNos } from '@/data/servidor/governo/lerXml'
import { raizDaInscricao } from '@/data/texto/documento'
import { elementoXml, textoDoXml } from '../../montagem/xml'
import type { GrupoDoEvento, OcorrenciaDoEvento } from '../../tipos'
import { lerTotalizador, type TotalLido } from './totalizadores'

/**
 * xmlDoLote applies neither this limit nor the one in bytes: it wraps whatever list it gets.
 */
export const EVENTOS_POR_LOTE = 50
export const BYTES_POR_LOTE = 750_000
export const ESQUEMAS_DO_LOTE = 'http://www.esocial.gov.br/schema/lote/eventos/envio'

export interface EventoDoLote {
  idEvento: string
  xml: string
}

export interface RespostaDoGoverno {
  codigo: string
  descricao: string
  ocorrencias: OcorrenciaDoEvento[]
}

export interface RetornoDoEvento extends RespostaDoGoverno {
  /** Só no aceito, agora ou num envio anterior do mesmo Id. */
  recibo: string | null
  totais: TotalLido[]
}

export interface RetornoDoLote extends RespostaDoGoverno {
  protocolo: string
  segundosDeEspera: number
  porId: Map<string, RetornoDoEvento>
}

export const inscricaoEmXml = (nome: string, nrInsc: string) =>
  elementoXml(nome, [elementoXml('tpInsc', 1), elementoXml('nrInsc', nrInsc)])

export function xmlDoLote(grupo: GrupoDoEvento, cnpj: string, transmissor: string, eventos: EventoDoLote[]): string {
  // The employer goes by the root of the CNPJ, the transmitter by the number as given.
  const quem = [
    inscricaoEmXml('ideEmpregador', raizDaInscricao(1, cnpj)),
    inscricaoEmXml('ideTransmissor', transmissor),
  ]
  // Glued in as text, since rewriting a signed document could void its signature. It must come
  // without an XML declaration, which is not allowed in mid-document.
  const colados = eventos.map(({ idEvento, xml }) => `<evento Id="${idEvento}">${xml}</evento>`).join('')
  return `<eSocial xmlns="${ESQUEMAS_DO_LOTE}/v1_1_1"><envioLoteEventos grupo="${grupo}">${quem.map(textoDoXml).join('')}<eventos>${colados}</eventos></envioLoteEventos></eSocial>`
}

export const xmlDaConsulta = (protocolo: string): string =>
  textoDoXml(
    elementoXml('eSocial', [elementoXml('consultaLoteEventos', [elementoXml('protocoloEnvio', protocolo)])], {
      xmlns: `${ESQUEMAS_DO_LOTE}/consulta/retornoProcessamento/v1_0_0`,
    }),
  )

/**
 * An empty location becomes null, and a type that is missing or not a number counts as 1.
 */
const lerResposta = (no: NoDoXml | undefined): RespostaDoGoverno => ({
  codigo: textoDoNo(no, 'cdResposta'),
  descricao: textoDoNo(no, 'descResposta'),
  ocorrencias: todosOsNos(no, 'ocorrencia').map(ocorrencia => ({
    codigo: textoDoNo(ocorrencia, 'codigo'),
    descricao: textoDoNo(ocorrencia, 'descricao'),
    localizacao: textoDoNo(ocorrencia, 'localizacao') || null,
    tipo: Number(textoDoNo(ocorrencia, 'tipo')) || 1,
  })),
})

function lerRetornoDoEvento(evento: NoDoXml): RetornoDoEvento {
  const retorno = primeiroNo(evento, 'retornoEvento')
  const resposta = lerResposta(primeiroNo(retorno, 'processamento'))
  // evtDupl marks an Id sent before; with it the receipt counts even when the code of this answer
  // is neither 201 nor 202.
  const aceito =
    ['201', '202'].includes(resposta.codigo) || ['true', '1'].includes(evento.getAttribute('evtDupl') ?? '')
  return {
    ...resposta,
    recibo: (aceito && textoDoNo(primeiroNo(retorno, 'recibo'), 'nrRecibo')) || null,
    totais: todosOsNos(evento, 'tot').flatMap(lerTotalizador),
  }
}

/** A resposta ao envio ou à consulta. Lança com a que não se deixa ler. */
export function lerRetornoDoLote(texto: string, ler = lerXml): RetornoDoLote {
  const raiz = ler(texto)
  const status = primeiroNo(raiz, 'status')
  const resposta = lerResposta(status)
  if (!/^\d{3}$/.test(resposta.codigo)) throw new Error('A resposta do governo veio sem o código do resultado.')
  const eventos = todosOsNos(primeiroNo(raiz, 'retornoEventos'), 'evento')
  // With a repeated Id the last event wins, and one without an Id is filed under ''. A wait that
  // is absent or not a number becomes 0.
  return {
    ...resposta,
    protocolo: textoDoNo(raiz, 'protocoloEnvio'),
    segundosDeEspera: Number(textoDoNo(status, 'tempoEstimadoConclusao')) || 0,
    porId: new Map(eventos.map(evento => [evento.getAttribute('Id') ?? '', lerRetornoDoEvento(evento)])),
  }
}

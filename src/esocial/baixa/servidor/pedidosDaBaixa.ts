/*
 * Builds the unsigned XML of the two kinds of request the download makes: a search for event
 * identifiers, by worker or by table, and a request for the files of known ids. Each pairs the XML
 * with the operation that must receive it, so the caller can sign and send without knowing which
 * kind it holds.
 */
import { elementoXml, type FilhosXml, textoDoXml } from '../../montagem/xml'
import { inscricaoEmXml } from '../../servidor/governo/lote'
import type { OperacaoDoEsocial } from '../../servidor/governo/servicosDoEsocial'
import type { Janela } from '../tipos'

export interface PedidoDaBaixa {
  operacao: OperacaoDoEsocial
  /** Ainda sem a assinatura. */
  xml: string
}

const TRES_HORAS_MS = 10_800_000

/**
 * Subtracting three hours makes the UTC digits read as Brasília time: 2024-01-31T02:00:00Z becomes
 * 2024-01-30T23:00:00-03:00, the same instant.
 */
const emBrasilia = (instante: string) =>
  `${new Date(Date.parse(instante) - TRES_HORAS_MS).toISOString().slice(0, 19)}-03:00`

/**
 * A null or missing window adds no dates, leaving the question open in time.
 */
const datas = (janela: Janela | null | undefined) =>
  janela ? [elementoXml('dtIni', emBrasilia(janela.de)), elementoXml('dtFim', emBrasilia(janela.ate))] : []

const documento = (esquema: string, corpo: string, raiz: string, nome: string, filtro: FilhosXml) =>
  textoDoXml(
    elementoXml('eSocial', [elementoXml(corpo, [inscricaoEmXml('ideEmpregador', raiz), elementoXml(nome, filtro)])], {
      xmlns: `http://www.esocial.gov.br/schema/${esquema}/v1_0_0`,
    }),
  )

/**
 * `tipo` has to agree in the operation, the schema and the element name, so all three are derived
 * from it.
 */
const consulta = (tipo: 'Trabalhador' | 'Tabela', raiz: string, filtro: FilhosXml): PedidoDaBaixa => ({
  operacao: `ConsultarIdentificadoresEventos${tipo}`,
  xml: documento(
    `consulta/identificadores-eventos/${tipo.toLowerCase()}`,
    'consultaIdentificadoresEvts',
    raiz,
    `consultaEvts${tipo}`,
    filtro,
  ),
})

/** Sem CPF, a pergunta é pelas rubricas. */
export const pedidoDeBusca = (
  raiz: string,
  cpf: string | undefined,
  janela: Janela | null | undefined,
): PedidoDaBaixa =>
  cpf
    ? consulta('Trabalhador', raiz, [elementoXml('cpfTrab', cpf), ...datas(janela)])
    : consulta('Tabela', raiz, [elementoXml('tpEvt', 'S-1010'), ...datas(janela)])

export const pedidoDeArquivos = (raiz: string, ids: readonly string[]): PedidoDaBaixa => ({
  operacao: 'SolicitarDownloadEventosPorId',
  xml: documento(
    'download/solicitacao/id',
    'download',
    raiz,
    'solicDownloadEvtsPorId',
    ids.map(id => elementoXml('id', id)),
  ),
})

/*
 * Turns an operation name and a piece of XML into one SOAP call to the eSocial web services and
 * gives back the raw text of the reply. One table supplies the host, path, namespace and parameter
 * element, so the URL, the SOAPAction header and the body stay in step. The transport belongs to
 * chamarOGoverno; the HTTP status is judged here.
 */
import { chamarOGoverno, FalhaDoGoverno, type LigacaoComOGoverno } from '@/data/servidor/governo/chamarOGoverno'

const ENVIO = {
  maquina: 'envio',
  caminho: 'enviarloteeventos/WsEnviarLoteEventos.svc',
  espaco: 'lote/eventos/envio/v1_1_0',
  servico: 'ServicoEnviarLoteEventos',
}
const CONSULTA = {
  maquina: 'consulta',
  caminho: 'consultarloteeventos/WsConsultarLoteEventos.svc',
  espaco: 'lote/eventos/envio/consulta/retornoProcessamento/v1_1_0',
  servico: 'ServicoConsultarLoteEventos',
}
const IDENTIFICADORES = {
  maquina: 'download',
  caminho: 'dwlcirurgico/WsConsultarIdentificadoresEventos.svc',
  espaco: 'consulta/identificadores-eventos/v1_0_0',
  servico: 'ServicoConsultarIdentificadoresEventos',
}
const BAIXA = {
  maquina: 'download',
  caminho: 'dwlcirurgico/WsSolicitarDownloadEventos.svc',
  espaco: 'download/solicitacao/v1_0_0',
  servico: 'ServicoSolicitarDownloadEventos',
}

/**
 * The keys go on the wire as they stand, as the root element of the body and at the end of
 * SOAPAction, so renaming one breaks its call.
 */
export const OPERACOES_DO_ESOCIAL = {
  EnviarLoteEventos: { ...ENVIO, parametro: 'loteEventos' },
  ConsultarLoteEventos: { ...CONSULTA, parametro: 'consulta' },
  ConsultarIdentificadoresEventosTrabalhador: { ...IDENTIFICADORES, parametro: 'consultaEventosTrabalhador' },
  ConsultarIdentificadoresEventosTabela: { ...IDENTIFICADORES, parametro: 'consultaEventosTabela' },
  ConsultarIdentificadoresEventosEmpregador: { ...IDENTIFICADORES, parametro: 'consultaEventosEmpregador' },
  SolicitarDownloadEventosPorId: { ...BAIXA, parametro: 'solicitacao' },
}

export type OperacaoDoEsocial = keyof typeof OPERACOES_DO_ESOCIAL

export interface LigacaoComOEsocial extends LigacaoComOGoverno {
  ambiente: 'restrita' | 'producao'
}

/**
 * The body is inserted as it comes, so it must be well-formed XML without a declaration of its
 * own.
 */
export const envelopeSoap = (corpo: string): string =>
  `<?xml version="1.0" encoding="utf-8"?><s:Envelope xmlns:s="http://schemas.xmlsoap.org/soap/envelope/"><s:Body>${corpo}</s:Body></s:Envelope>`

export function pedidoDaOperacao(operacao: OperacaoDoEsocial, xml: string) {
  const { espaco, servico, parametro } = OPERACOES_DO_ESOCIAL[operacao]
  const namespace = `http://www.esocial.gov.br/servicos/empregador/${espaco}`
  return {
    cabecalhos: { 'Content-Type': 'text/xml; charset=utf-8', SOAPAction: `"${namespace}/${servico}/${operacao}"` },
    corpo: envelopeSoap(`<${operacao} xmlns="${namespace}"><${parametro}>${xml}</${parametro}></${operacao}>`),
  }
}

/** O envelope que o serviço respondeu, para `lerXml`; o que não é um 200 vira `FalhaDoGoverno`. */
export async function chamarOEsocial(
  ligacao: LigacaoComOEsocial,
  operacao: OperacaoDoEsocial,
  xml: string,
): Promise<string> {
  const { maquina, caminho } = OPERACOES_DO_ESOCIAL[operacao]
  // In 'restrita' the four services share one host; in 'producao' it follows maquina, so
  // ConsultarLoteEventos goes to the 'consulta' one. A filled ESOCIAL_ENDERECO wins over both, and
  // the service path is still appended to it.
  const endereco =
    ligacao.ajustes.variaveis.ESOCIAL_ENDERECO ||
    `https://webservices.${ligacao.ambiente === 'producao' ? maquina : 'producaorestrita'}.esocial.gov.br`
  const url = `${endereco}/servicos/empregador/${caminho}`
  const { status, texto } = await chamarOGoverno(ligacao, { url, ...pedidoDaOperacao(operacao, xml) })
  if (status === 200) return texto
  // These two statuses carry false where the other failures carry true, so a caller can tell a
  // refused certificate from the rest.
  if (status === 401 || status === 403)
    throw new FalhaDoGoverno(`O governo recusou a conexão com este certificado (HTTP ${status}).`, false)
  throw new FalhaDoGoverno(`O governo respondeu com erro (HTTP ${status}).`, true)
}

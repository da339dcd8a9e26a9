/*
 * Builds the XML of the Reinf events and of the batch that carries them. The registration and
 * service blocks are built apart from their events, so the same content can go into an original or
 * a correction. The montar functions wrap a block with the common header and return text, and
 * xmlDoLoteDaReinf then gathers those texts under one taxpayer. Element order follows the official
 * schemas and must be kept.
 */
import type { Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { soDigitos } from '@/data/texto/basico'
import { decimalDosCentavos } from '@/data/texto/dinheiro'
import { emailValido } from '@/data/texto/email'
import { VERSAO_DO_PROGRAMA } from '../../eventos/servidor/montarEvento'
import { cortarTexto, simOuNao } from '../../montagem/campos'
import { limparTexto } from '../../montagem/textoDoCampo'
import { type ElementoXml, elementoXml as el, type FilhosXml, textoDoXml } from '../../montagem/xml'
import { classificacaoTributariaDaEmpresa, telefoneDaReinf } from '../fonte'
import type { EventoR2020, EventoReinf } from '../tipos'

export const ESQUEMAS_DA_REINF = 'http://www.reinf.esocial.gov.br/schemas'
/**
 * Not enforced by xmlDoLoteDaReinf, which includes whatever it receives.
 */
export const EVENTOS_POR_LOTE = 50

type Cabecalho = Pick<EventoReinf, 'idEvento' | 'ambiente' | 'contribuinte'>

/**
 * The schema name goes into the namespace and may differ from the root element, as with
 * evtInfoContribuinte and evtInfoContri.
 */
export const documentoDaReinf = (esquema: string, raiz: ElementoXml): string =>
  textoDoXml(el('Reinf', [raiz], { xmlns: `${ESQUEMAS_DA_REINF}/${esquema}/v2_01_02` }))

export const inscricaoDe = (grupo: string, contribuinte: string) =>
  el(grupo, [el('tpInsc', 1), el('nrInsc', contribuinte)])

/**
 * The event's own identification fields must precede the environment and program fields, hence the
 * separate parameter. Any environment other than `producao` is written as 2.
 */
function evento(esquema: string, raiz: string, cabecalho: Cabecalho, identificacao: FilhosXml, corpo: FilhosXml) {
  const ideEvento = el('ideEvento', [
    ...identificacao,
    el('tpAmb', cabecalho.ambiente === 'producao' ? 1 : 2),
    el('procEmi', 1),
    el('verProc', VERSAO_DO_PROGRAMA),
  ])
  const filhos = [ideEvento, inscricaoDe('ideContri', cabecalho.contribuinte), ...corpo]
  return documentoDaReinf(esquema, el(raiz, filhos, { id: cabecalho.idEvento }))
}

/**
 * Reinf amounts use a decimal comma where decimalDosCentavos gives a point.
 */
export const valorComVirgula = (nome: string, centavos: number) =>
  el(nome, decimalDosCentavos(centavos).replace('.', ','))

/** De uma empresa sem pendência no perfil. */
export function infoCadastro(empresa: Empresa, baseLegal: BaseParaCalculo): ElementoXml {
  // A company without Reinf settings falls to 0 in both indicators.
  const { obrigadaEcd, optanteCprb, contato } = empresa.reinf ?? {}
  const telefone = telefoneDaReinf(contato?.telefone)
  const email = limparTexto(contato?.email)
  return el('infoCadastro', [
    el('classTrib', classificacaoTributariaDaEmpresa(empresa, baseLegal).codigo),
    el('indEscrituracao', obrigadaEcd ? 1 : 0),
    el('indDesoneracao', optanteCprb ? 1 : 0),
    el('indAcordoIsenMulta', 0),
    el('indSitPJ', 0),
    el('contato', [
      el('nmCtt', cortarTexto(limparTexto(contato?.nome), 70)),
      el('cpfCtt', soDigitos(contato?.cpf)),
      el(telefone?.length === 11 ? 'foneCel' : 'foneFixo', telefone),
      el('email', emailValido(email) && email.length <= 60 ? email : null),
    ]),
  ])
}

/** Com `iniValidAceito` é uma alteração: a Receita acha o cadastro pela validade que já tem. */
export function montarR1000(cabecalho: Cabecalho, cadastro: ElementoXml, iniValid: Mes, iniValidAceito?: Mes): string {
  const validade = (grupo: string, mes: Mes) => el(grupo, [el('iniValid', mes)])
  // If the accepted validity is 2024-02 and the new one 2024-01, idePeriodo carries 2024-02, to
  // find the record, and novaValidade carries 2024-01. When both are equal, novaValidade is left
  // out.
  const operacao = iniValidAceito
    ? el('alteracao', [
        validade('idePeriodo', iniValidAceito),
        cadastro,
        iniValid === iniValidAceito ? null : validade('novaValidade', iniValid),
      ])
    : el('inclusao', [validade('idePeriodo', iniValid), cadastro])
  return evento('evtInfoContribuinte', 'evtInfoContri', cabecalho, [], [el('infoContri', [operacao])])
}

/**
 * The totals are written as received, not summed here, so they must already agree with the
 * invoices passed along.
 */
export function infoServPrest({ estabCnpj, tomadorCnpj, notas, totais }: EventoR2020): ElementoXml {
  const tomador = el('ideTomador', [
    el('tpInscTomador', 1),
    el('nrInscTomador', tomadorCnpj),
    el('indObra', 0),
    valorComVirgula('vlrTotalBruto', totais.brutoCentavos),
    valorComVirgula('vlrTotalBaseRet', totais.baseCentavos),
    valorComVirgula('vlrTotalRetPrinc', totais.retencaoCentavos),
    ...notas.map(nota =>
      el('nfs', [
        el('serie', limparTexto(nota.serie)),
        el('numDocto', limparTexto(nota.numero)),
        el('dtEmissaoNF', nota.dataEmissao),
        valorComVirgula('vlrBruto', nota.vlrBrutoCentavos),
        el('infoTpServ', [
          el('tpServico', nota.tpServico),
          valorComVirgula('vlrBaseRet', nota.baseCentavos),
          valorComVirgula('vlrRetencao', nota.retencaoCentavos),
        ]),
      ]),
    ),
  ])
  return el('infoServPrest', [
    el('ideEstabPrest', [el('tpInscEstabPrest', 1), el('nrInscEstabPrest', estabCnpj), tomador]),
  ])
}

export function montarR2020(cabecalho: Cabecalho, perApur: Mes, servicos: ElementoXml, retificado?: string): string {
  // The receipt of the event being corrected decides both fields: with it the event is a
  // rectification (2), without it an original (1).
  const identificacao = [el('indRetif', retificado ? 2 : 1), el('nrRecibo', retificado), el('perApur', perApur)]
  return evento('evtPrestadorServicos', 'evtServPrest', cabecalho, identificacao, [servicos])
}

const ASSUNTOS = ['evtServTm', 'evtServPr', 'evtAssDespRec', 'evtAssDespRep', 'evtComProd', 'evtCPRB', 'evtAquis']

export function montarR2099(cabecalho: Cabecalho, perApur: Mes, prestouServicos: boolean): string {
  // Every subject needs an answer in the closing, and just evtServPr can be a yes here.
  const respostas = ASSUNTOS.map(nome => el(nome, simOuNao(nome === 'evtServPr' && prestouServicos)))
  return evento('evtFechamento', 'evtFechaEvPer', cabecalho, [el('perApur', perApur)], [el('infoFech', respostas)])
}

export function xmlDoLoteDaReinf(contribuinte: string, eventos: readonly { idEvento: string; xml: string }[]): string {
  // The event text is inserted as it is, since rebuilding signed XML could change the bytes and
  // break its signature.
  const assinados = eventos.map(({ idEvento, xml }) => `<evento Id="${idEvento}">${xml}</evento>`).join('')
  return `<?xml version="1.0" encoding="utf-8"?><Reinf xmlns="${ESQUEMAS_DA_REINF}/envioLoteEventosAssincrono/v1_00_00"><envioLoteEventos>${textoDoXml(inscricaoDe('ideContribuinte', contribuinte))}<eventos>${assinados}</eventos></envioLoteEventos></Reinf>`
}

/*
 * Turns a stored invoice into the XML of its DPS, and a cancellation into the XML of an event
 * request. Small helpers clean text, format amounts and skip empty fields, section builders use
 * them, and the two exported builders join the sections under a root with an Id. Neither signs:
 * the text goes to assinar and then to the service. JeitoDaDps carries the changes for another
 * attempt, and the same note keeps the same Id through all of them.
 */
import { deslocamentoDoFuso } from '@/data/calendario/fuso'
import { decimalDosCentavos } from '@/data/texto/dinheiro'
import { type ElementoXml, elementoXml as el, textoDoXml } from '@/esocial/montagem/xml'
import { parteDe } from '../../retencoes/contas'
import type { NotaFiscalServico as Nota } from '../../tipos'
import { emLatin1 } from '../motivoDaNota'
import { opcaoPeloSimples } from '../opcaoPeloSimples'
import type { EnderecoDoImovel, TributosAproximados } from '../tipos'

export const DA_RAIZ = { xmlns: 'http://www.sped.fazenda.gov.br/nfse', versao: '1.01' }
export const DECLARACAO = '<?xml version="1.0" encoding="UTF-8"?>'
export const APLICATIVO = 'faturamento-1'

export const EVENTOS = { cancelar: '101101', pedirAnalise: '101103', deferido: '105104', indeferido: '105105' } as const

/**
 * Just the two events a company may ask for. TipoDoPedido comes from these keys, so
 * xmlDoPedidoDeEvento can't be called with deferido or indeferido.
 */
const DESCRICAO_DO_PEDIDO = {
  [EVENTOS.cancelar]: 'Cancelamento de NFS-e',
  [EVENTOS.pedirAnalise]: 'Solicitação de Análise Fiscal para Cancelamento de NFS-e',
}

export type TipoDoPedido = keyof typeof DESCRICAO_DO_PEDIDO

/** O que só se descobre pela recusa da Sefin: depende do cadastro e do convênio de cada município. */
export interface JeitoDaDps {
  semInscricao?: boolean
  comAliquota?: boolean
  /** A E0677 aceita a base do PIS/COFINS igual ao serviço, e a E0680 a quer menor: se valer esta, vai um centavo abaixo. */
  baseAbaixoDoServico?: boolean
}

/** A Sefin recusa o "Z". */
export function dataHoraDaSefin(instante: Date | string): string {
  // toISOString prints UTC, so the instant is first shifted by the offset and the offset is then
  // written by hand. With -180 minutes, 15:00 UTC becomes 12:00:00-03:00. Milliseconds are cut off
  // by the slice.
  const ms = +new Date(instante)
  const minutos = deslocamentoDoFuso(ms)
  const horas = String(Math.abs(minutos) / 60).padStart(2, '0')
  return `${new Date(ms + minutos * 60_000).toISOString().slice(0, 19)}-${horas}:00`
}

/**
 * Built only from the issuer, series and number, so sending again with another jeito or time keeps
 * the Id, and notaDaDps can find the note by it. Series 1 and number 42 are padded to 00001 and
 * 000000000000042.
 */
export const idDaDps = ({ prestador, serie, numeroDps }: Nota): string =>
  `DPS${prestador.municipioIbge}2${prestador.cnpj}${serie.padStart(5, '0')}${String(numeroDps).padStart(15, '0')}`

const tpAmb = ({ ambiente }: Nota) => el('tpAmb', ambiente === 'producao' ? 1 : 2)
/**
 * Cuts first and trims after, so a cut that falls behind a space leaves none at the end. Blank or
 * missing text becomes null instead of an empty element's text.
 */
const linha = (nome: string, texto: string | undefined, maximo: number) =>
  el(
    nome,
    emLatin1(texto ?? '')
      .slice(0, maximo)
      .trim() || null,
  )
/**
 * Keeps characters outside Latin-1, unlike linha. Control characters and runs of white space
 * become one space. The slice counts UTF-16 units and may split an emoji, so the lone half is
 * removed after it, not before.
 */
const livre = (nome: string, texto: string, maximo: number) =>
  el(
    nome,
    texto
      .replace(/[\p{Cc}\s\uFFFE\uFFFF]+/gu, ' ')
      .slice(0, maximo)
      .replace(/\p{Cs}/gu, '')
      .trim(),
  )
const reais = (nome: string, centavos: number) => el(nome, decimalDosCentavos(centavos))
const seHouver = (nome: string, centavos: number) => (centavos > 0 ? reais(nome, centavos) : null)
/**
 * Reuses the format for cents: 1.65 becomes 165 and is written as two decimals. The inner rounding
 * removes floating-point noise: 1.005 × 100 falls just under 100.5 and would round to 100, but by
 * way of 10,050 it gives 101.
 */
const percentual = (nome: string, pct: number) => reais(nome, Math.round(Math.round(pct * 10_000) / 100))

const rua = ({ logradouro, numero, complemento, bairro }: EnderecoDoImovel) => [
  linha('xLgr', logradouro, 255),
  linha('nro', numero, 60),
  linha('xCpl', complemento, 156),
  linha('xBairro', bairro, 60),
]

function prestador(nota: Nota, { semInscricao }: JeitoDaDps): ElementoXml {
  const opcao = opcaoPeloSimples(nota)
  return el('prest', [
    el('CNPJ', nota.prestador.cnpj),
    semInscricao ? null : linha('IM', nota.prestador.inscricaoMunicipal, 15),
    el('regTrib', [el('opSimpNac', opcao), opcao === 3 ? el('regApTribSN', 1) : null, el('regEspTrib', 0)]),
  ])
}

/**
 * The document's element is named by tipo in capitals. An email over 80 characters is left out,
 * because cutting it would make a different address.
 */
const tomador = ({ tomador: { tipo, documento, nome, endereco, email } }: Nota) =>
  el('toma', [
    el(tipo.toUpperCase(), documento),
    livre('xNome', nome, 300),
    endereco
      ? el('end', [el('endNac', [el('cMun', endereco.municipioIbge), el('CEP', endereco.cep)]), ...rua(endereco)])
      : null,
    email && email.length <= 80 ? linha('email', email, 80) : null,
  ])

const servico = ({ servico }: Nota) =>
  el('serv', [
    el('locPrest', [el('cLocPrestacao', servico.municipioPrestacaoIbge)]),
    el('cServ', [
      el('cTribNac', servico.cTribNac),
      el('cTribMun', servico.cTribMun),
      livre('xDescServ', servico.descricao, 2_000),
      el('cNBS', servico.nbs),
    ]),
  ])

function tributoMunicipal(nota: Nota, { comAliquota }: JeitoDaDps): ElementoXml {
  const { issRetido, issPct } = nota.valores
  // The rate goes in when the municipality demands it, through comAliquota, or when ISS is
  // withheld under option 3. Without a known issPct it stays out in both cases.
  const informa = issPct !== null && (comAliquota || (opcaoPeloSimples(nota) === 3 && issRetido))
  return el('tribMun', [
    el('tribISSQN', 1),
    el('tpRetISSQN', issRetido ? 2 : 1),
    informa ? percentual('pAliq', issPct) : null,
  ])
}

const CUMULATIVO = { pis: 0.65, cofins: 3 }
const NAO_CUMULATIVO = { pis: 1.65, cofins: 7.6 }
/**
 * Compared as text, which works because year and month have fixed widths: 2026-12 still carries
 * the rates, and 2027-01 gets CST 00.
 */
const FIM_DO_PIS_E_DA_COFINS = '2027-01'

/** O tributo da própria empresa, e não o retido. A vigilância fica no cumulativo mesmo no lucro real (Lei 10.833, art. 10, I). */
function pisECofinsProprios(nota: Nota, { baseAbaixoDoServico }: JeitoDaDps): ElementoXml[] {
  if (opcaoPeloSimples(nota) !== 1 || nota.competencia >= FIM_DO_PIS_E_DA_COFINS) return [el('CST', '00')]
  // For a service of 100,000 cents the base is 100,000, or 99,999 with baseAbaixoDoServico. Both
  // amounts below are taken from this base, so they stay consistent with the one declared.
  const base = nota.valores.servicoCentavos - (baseAbaixoDoServico ? 1 : 0)
  const { pis, cofins } =
    nota.prestador.regimeId === 'real' && nota.servico.itemLc116 !== '11.02' ? NAO_CUMULATIVO : CUMULATIVO
  return [
    el('CST', '01'),
    reais('vBCPisCofins', base),
    percentual('pAliqPis', pis),
    percentual('pAliqCofins', cofins),
    reais('vPis', parteDe(base, pis)),
    reais('vCofins', parteDe(base, cofins)),
  ]
}

function tributosFederais(nota: Nota, jeito: JeitoDaDps): ElementoXml | null {
  if (opcaoPeloSimples(nota) === 2) return null
  const { inssCentavos, irrfCentavos, pisCentavos, cofinsCentavos, csllCentavos } = nota.valores
  // The code tells what was withheld: 3 if there is PIS or COFINS, 8 if CSLL alone, 0 if none.
  // With PIS 650, COFINS 3,000 and CSLL 1,000 cents the code is 3 and vRetCSLL holds 4,650.
  const soCsll = csllCentavos > 0 ? 8 : 0
  return el('tribFed', [
    el('piscofins', [
      ...pisECofinsProprios(nota, jeito),
      el('tpRetPisCofins', pisCentavos + cofinsCentavos > 0 ? 3 : soCsll),
    ]),
    seHouver('vRetCP', inssCentavos),
    seHouver('vRetIRRF', irrfCentavos),
    // Apesar do nome, leva as três contribuições.
    seHouver('vRetCSLL', pisCentavos + cofinsCentavos + csllCentavos),
  ])
}

/**
 * Exactly one form is written, chosen by tipo: a bare indicator, a single Simples percentage, or
 * the three shares by level of government.
 */
function totalDosTributos(tributos: TributosAproximados): ElementoXml {
  if (tributos.tipo === 'indicador') return el('indTotTrib', 0)
  if (tributos.tipo === 'simples') return percentual('pTotTribSN', tributos.pct)
  return el('pTotTrib', [
    percentual('pTotTribFed', tributos.fed),
    percentual('pTotTribEst', tributos.est),
    percentual('pTotTribMun', tributos.mun),
  ])
}

/**
 * Without ibscbs the whole group is left out, even if the note has an imovel.
 */
const ibsECbs = ({ ibscbs, imovel }: Nota) =>
  ibscbs
    ? el('IBSCBS', [
        el('finNFSe', 0),
        el('cIndOp', ibscbs.cIndOp),
        el('indDest', 0),
        imovel ? el('imovel', [el('end', [el('CEP', imovel.cep), ...rua(imovel)])]) : null,
        el('valores', [el('trib', [el('gIBSCBS', [el('CST', ibscbs.cst), el('cClassTrib', ibscbs.cClassTrib)])])]),
      ])
    : null

const substituicao = ({ substituicao }: Nota) =>
  substituicao
    ? el('subst', [
        el('chSubstda', substituicao.chaveAcesso),
        el('cMotivo', substituicao.codigo),
        linha('xMotivo', substituicao.motivo, 255),
      ])
    : null

/**
 * The list order is the order of the elements in the document, and the schema is strict about it,
 * so a new field must go in its proper place. An omitted jeito gives the plain first attempt.
 */
export function xmlDaDps(nota: Nota, emitidaEm: Date | string, jeito: JeitoDaDps = {}): string {
  const informacoes = [
    tpAmb(nota),
    el('dhEmi', dataHoraDaSefin(emitidaEm)),
    el('verAplic', APLICATIVO),
    el('serie', nota.serie),
    el('nDPS', nota.numeroDps),
    el('dCompet', nota.dataCompetencia),
    el('tpEmit', 1),
    el('cLocEmi', nota.prestador.municipioIbge),
    substituicao(nota),
    prestador(nota, jeito),
    tomador(nota),
    servico(nota),
    el('valores', [
      el('vServPrest', [reais('vServ', nota.valores.servicoCentavos)]),
      el('trib', [
        tributoMunicipal(nota, jeito),
        tributosFederais(nota, jeito),
        el('totTrib', [totalDosTributos(nota.tributos)]),
      ]),
    ]),
    ibsECbs(nota),
  ]
  // The signer looks for the attribute called Id, and the service knows the DPS by the same value.
  return textoDoXml(el('DPS', [el('infDPS', informacoes, { Id: idDaDps(nota) })], DA_RAIZ))
}

const OUTROS_MOTIVOS = 9

/**
 * Expects a note that already has its access key, as the key goes both in chNFSe and in the Id.
 * The reason is the one cancelarNota stored in cancelamento, cut to 255 characters.
 */
export function xmlDoPedidoDeEvento(nota: Nota, tipo: TipoDoPedido, em: Date): string {
  const informacoes = [
    tpAmb(nota),
    el('verAplic', APLICATIVO),
    el('dhEvento', dataHoraDaSefin(em)),
    el('CNPJAutor', nota.prestador.cnpj),
    el('chNFSe', nota.chaveAcesso),
    el(`e${tipo}`, [
      el('xDesc', DESCRICAO_DO_PEDIDO[tipo]),
      el('cMotivo', OUTROS_MOTIVOS),
      linha('xMotivo', nota.cancelamento?.motivo, 255),
    ]),
  ]
  // Key and event type alone form the Id, so asking again for the same event repeats it, whatever
  // the time.
  return textoDoXml(
    el('pedRegEvento', [el('infPedReg', informacoes, { Id: `PRE${nota.chaveAcesso}${tipo}` })], DA_RAIZ),
  )
}

/*
 * Writes as XML the totals returned for an event: amounts already computed come in, and one `tot`
 * element per totaliser comes out. The catalogue decides which totalisers answer a given event
 * code; their entry in CORPOS builds a tree, and emElementos turns the tree into elements. Amounts
 * are in cents until `reais` makes them decimal text. The key order of the object literals becomes
 * the element order, so moving a key changes the document.
 */
import { TOTALIZADORES_DO_ESOCIAL } from '@/cadastro/esocial/catalogoDeEventos'
import { decimalDosCentavos as reais } from '@/data/texto/dinheiro'
import { documentoXmlDoEvento, elementoXml, type FilhosXml, namespaceDoEvento } from '../../../montagem/xml'
import type { Apuracao } from './apuracao'

/**
 * A list of trees repeats the element, and an empty list writes none, which infoBaseCS relies on
 * when no base is above zero.
 */
type Arvore = { [nome: string]: string | number | undefined | Arvore | Arvore[] }

/** Cada chave é um elemento, na ordem escrita; uma lista o repete. */
export const emElementos = (arvore: Arvore): FilhosXml =>
  Object.entries(arvore).flatMap(([nome, valor]) =>
    [valor].flat().map(um => elementoXml(nome, typeof um === 'object' ? emElementos(um) : um)),
  )

export interface OrigemDosTotais extends Apuracao {
  idEvento: string
  recibo: string
  cnpj: string
}

/**
 * Gives a zero amount to each name, in the order listed. It is spread before and after the real
 * amounts so that the element order holds.
 */
const zeros = (nomes: string) => Object.fromEntries(nomes.split(' ').map(nome => [nome, reais(0)]))
const inscricao = (nrInsc: string) => ({ tpInsc: 1, nrInsc })
/**
 * The length tells the kind of period: "2026" gives indApuracao 2, "2026-03" gives 1.
 */
const periodo = (perApur: string) => ({ indApuracao: perApur.length === 4 ? 2 : 1, perApur })
const LOTACAO = { codLotacao: 'ENSAIO' }
const CATEGORIA = { codCateg: 101 }
const DOS_SEGURADOS = '108201'
const DA_EMPRESA = '113801'
const DO_IMPOSTO = '056107'

/**
 * The two halves stay apart because totaisEmXml puts ideEmpregador between them.
 */
type Corpo = (origem: OrigemDosTotais) => [ideEvento: Arvore, resto: Arvore]

/**
 * The key type makes the compiler demand a body for any totaliser added to the catalogue.
 */
const CORPOS: Record<keyof typeof TOTALIZADORES_DO_ESOCIAL, Corpo> = {
  'S-5001': ({ recibo, perApur, cpf, cnpj, valores: v }) => {
    const porTipo = { 11: v.baseComum, 19: v.baseSoDoSegurado, 31: v.salarioFamilia, 32: v.salarioMaternidade }
    // Bases of zero are dropped. With baseComum at 100000 cents and the others at zero, a single
    // entry is left, with tpValor "11" and 1,000.00 as its value; ind13 is 0 for "2026-03" and 1
    // for "2026".
    const infoBaseCS = Object.entries(porTipo)
      .filter(([, centavos]) => centavos > 0)
      .map(([tpValor, centavos]) => ({ ind13: Number(perApur.length === 4), tpValor, valor: reais(centavos) }))
    return [
      { nrRecArqBase: recibo, ...periodo(perApur) },
      {
        ideTrabalhador: { cpfTrab: cpf },
        infoCpCalc: { tpCR: DOS_SEGURADOS, vrCpSeg: reais(v.inssCalculado), vrDescSeg: reais(v.inssDescontado) },
        infoCp: {
          classTrib: 99,
          ideEstabLot: { ...inscricao(cnpj), ...LOTACAO, infoCategIncid: { ...CATEGORIA, infoBaseCS } },
        },
      },
    ]
  },
  'S-5002': ({ recibo, perApur, cpf, valores }) => {
    const totApurMen = {
      CRMen: DO_IMPOSTO,
      ...zeros('vlrRendTrib vlrRendTrib13 vlrPrevOficial vlrPrevOficial13'),
      vlrCRMen: reais(valores.irrf),
      ...zeros('vlrCR13Men vlrParcIsenta65 vlrParcIsenta65Dec vlrDiarias vlrAjudaCusto vlrIndResContrato vlrAbonoPec'),
      ...zeros('vlrRendMoleGrave vlrRendMoleGrave13 vlrAuxMoradia vlrBolsaMedico vlrBolsaMedico13 vlrJurosMora'),
      ...zeros('vlrIsenOutros'),
    }
    // The day is fixed at the first of the month: "2026-03" gives 2026-03-01.
    const dmDev = { perRef: perApur, ideDmDev: 'ENSAIO', tpPgto: 1, dtPgto: `${perApur}-01`, ...CATEGORIA, totApurMen }
    return [{ nrRecArqBase: recibo, perApur }, { ideTrabalhador: { cpfBenef: cpf, dmDev } }]
  },
  'S-5003': ({ recibo, perApur, cpf, valores: v }) => {
    const basePerApur = { tpValor: 11, indIncid: 1, remFGTS: reais(v.baseFgts), dpsFGTS: reais(v.fgts) }
    const infoTrabFGTS = { ...CATEGORIA, infoBaseFGTS: v.baseFgts ? { basePerApur } : undefined }
    return [
      { nrRecArqBase: recibo, ...periodo(perApur) },
      { ideTrabalhador: { cpfTrab: cpf }, infoFGTS: { ideEstab: { ideLotacao: { infoTrabFGTS } } } },
    ]
  },
  'S-5011': ({ recibo, perApur, cnpj, valores: v }) => {
    const basesCp = {
      vrBcCp00: reais(v.baseComum),
      ...zeros('vrBcCp15 vrBcCp20 vrBcCp25 vrSuspBcCp00 vrSuspBcCp15 vrSuspBcCp20 vrSuspBcCp25'),
      ...zeros('vrDescSest vrCalcSest vrDescSenat vrCalcSenat'),
      vrSalFam: reais(v.salarioFamilia),
      vrSalMat: reais(v.salarioMaternidade),
    }
    const ideLotacao = { ...LOTACAO, fpas: 515, codTercs: '0115', basesRemun: { indIncid: 1, ...CATEGORIA, basesCp } }
    // The insured's calculated contribution appears twice, beside the amount withheld and again as
    // a credit; both read inssCalculado, so they agree.
    const infoCS = {
      nrRecArqBase: recibo,
      indExistInfo: 1,
      infoCPSeg: { vrDescCP: reais(v.inssDescontado), vrCpSeg: reais(v.inssCalculado) },
      infoContrib: { classTrib: 99 },
      ideEstab: { ...inscricao(cnpj), ideLotacao },
      infoCRContrib: [
        { tpCR: DOS_SEGURADOS, vrCR: reais(v.inssCalculado) },
        { tpCR: DA_EMPRESA, vrCR: reais(v.patronal) },
      ],
    }
    // ideEvento has the period alone here, because the receipt goes inside infoCS.
    return [periodo(perApur), { infoCS }]
  },
  'S-5012': ({ recibo, perApur, valores: { irrf } }) => {
    // A tax of zero leaves the amount undefined and turns indExistInfo to 2; 1234 cents gives 1
    // and an amount of 12.34.
    const infoCRMen = irrf ? { CRMen: DO_IMPOSTO, vrCRMen: reais(irrf) } : undefined
    return [{ perApur }, { infoIRRF: { nrRecArqBase: recibo, indExistInfo: irrf ? 1 : 2, infoCRMen } }]
  },
  'S-5013': ({ recibo, perApur, cnpj, valores: v }) => {
    const basePerApur = { tpValor: 11, indIncid: 1, baseFGTS: reais(v.baseFgts), vrFGTS: reais(v.fgts) }
    const ideLotacao = { ...LOTACAO, tpLotacao: '01', infoBaseFGTS: v.baseFgts ? { basePerApur } : undefined }
    const infoFGTS = { nrRecArqBase: recibo, indExistInfo: 1, ideEstab: { ...inscricao(cnpj), ideLotacao } }
    return [periodo(perApur), { infoFGTS }]
  },
}

/** Os `tot` que o governo devolve a um evento deste código. O período anual não tem o do imposto de renda. */
export const totaisEmXml = (codigo: string, origem: OrigemDosTotais): string =>
  Object.entries(TOTALIZADORES_DO_ESOCIAL)
    .filter(
      ([tipo, total]) => total.origem.some(de => de === codigo) && (tipo !== 'S-5012' || origem.perApur.length > 4),
    )
    .map(([tipo, { raiz }]) => {
      const [ideEvento, resto] = CORPOS[tipo as keyof typeof CORPOS](origem)
      const filhos = emElementos({ ideEvento, ideEmpregador: inscricao(origem.cnpj.slice(0, 8)), ...resto })
      const xml = documentoXmlDoEvento(namespaceDoEvento(raiz), raiz, origem.idEvento, filhos)
      return `<tot tipo="${tipo.replace('-', '')}">${xml}</tot>`
    })
    .join('')

/*
 * Builds a sample of each event code, signs it with a test certificate and checks the result
 * against its XML schema, first for eSocial and then for Reinf. The samples share one company, one
 * employee file and one day, and most come from the entry functions of the neighbouring modules,
 * with the rest written by hand. They are built while the module loads, outside the tests, so an
 * error there stops the whole file and not just one case.
 */
import { expect } from 'vitest'
import { congelarEntrada } from '@/afastamentos/rescisao/servidor/paraTestes'
import { CATALOGO_DE_EVENTOS, CODIGOS_DE_EVENTO, type CodigoDeEvento } from '@/cadastro/esocial/catalogoDeEventos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { RUBRICAS_PADRAO } from '@/convencoes/rubricas/rubricasPadrao'
import { fonteDaBase } from '@/data/base/fonte'
import { abrirCertificado } from '@/data/servidor/governo/abrirCertificado'
import { criarAssinador } from '@/data/servidor/governo/assinatura'
import { entradaDaAlteracaoCadastral, entradaDaAlteracaoContratual } from './admissao/alteracoes'
import { entradaDaAdmissao } from './admissao/entradaDaAdmissao'
import { CARGOS_COM_CBO, fichaPronta } from './admissao/paraTestes'
import { entradaDoAfastamento } from './afastamentos/entradaDoAfastamento'
import { entradaDoEmpregador } from './empregador/empregador'
import { entradaDoEstabelecimento } from './empregador/estabelecimento'
import { entradaDaLotacao, lotacoesDaEmpresa } from './empregador/lotacao'
import { empresaPronta } from './empregador/paraTestes'
import { tipoDoCodigo } from './eventos/servidor/tipoDeEvento'
import { contextoDeEnsaio } from './montagem/contexto'
import { errosNoEsquema } from './montagem/esquemasDeTeste'
import { testeComEsquemas } from './montagem/paraTestes'
import { vinculoDaFicha } from './pessoas/desligamento/identificacao'
import { rascunhoDaRescisao } from './pessoas/desligamento/rascunhoDoDesligamento'
import { montarEventosR2020 } from './reinf/montarEventosR2020'
import { CATALOGO, CLIENTE, CONTRATO, EMPRESA, fatura } from './reinf/paraTestes'
import { infoCadastro, infoServPrest, montarR1000, montarR2020, montarR2099 } from './reinf/servidor/xmlDaReinf'
import type { EventoReinf } from './reinf/tipos'
import { entradaDaRubrica } from './rubricas/montarS1010'
import { assinaturaConfere, certificadoDeTeste } from './servidor/governo/paraTestes'

/**
 * Termination, leave and payment all fall on this day, which has to stay inside the month of
 * perApur.
 */
const DIA = '2026-10-30'
const perApur = '2026-10'
/**
 * Comes out as "1.1." followed by nineteen ones. It serves both as the receipt being rectified and
 * as the one the S-3000 excludes.
 */
const RECIBO = `1.1.${'1'.repeat(19)}`
const empresa = empresaPronta({ classTrib: '03', codTercs: '0000' })
const contexto = contextoDeEnsaio(empresa, DIA)!
/**
 * The certificate is made for this company's own CNPJ and then opened against the same company, so
 * the two must change together.
 */
const { pfxBase64, senha } = certificadoDeTeste(empresa.cnpj!)
const certificado = abrirCertificado(Buffer.from(pfxBase64, 'base64'), senha, empresa)

/**
 * The name carries a cedilla, accents, an apostrophe and an ampersand, so that encoding and
 * escaping are tested along with the signature.
 */
const ficha = fichaPronta({ nome: "Conceição D'Ávila & Lima" })
const vinculo = vinculoDaFicha(ficha, empresa.id)
const cadastro = { empresa, cargos: CARGOS_COM_CBO }
const admissao = entradaDaAdmissao(ficha, cadastro)
const rubricas = RUBRICAS_PADRAO.map(
  (dados): RubricaDaEmpresa => ({
    id: dados.codRubr,
    tipo: 'rubrica',
    empresaId: empresa.id,
    codigo: dados.codRubr,
    iniValid: '2024-01',
    dados: { ...dados, ideTabRubr: 'T' },
  }),
)
/**
 * Amounts are in centavos: 212_540 is 2,125.40 and 300_00 is 300.00. The alimony figures must
 * agree with the S-2299 pattern in EXIGIDOS, which looks for 12.50 and 300.00.
 */
const termo = congelarEntrada({
  admissao: ficha.admissao!,
  desligamento: DIA,
  motivo: 'sem-justa-causa',
  remuneracaoCentavos: 212_540,
  avosDeSalario: 30,
  percAliment: 12.5,
  vrAlimCentavos: 300_00,
})
/**
 * The leave chosen here is the one for which EXIGIDOS wants the infoMandSind group in the XML.
 */
const mandato = { dtIniAfast: DIA, codMotAfast: '24', cnpjSind: '11444777000161', infOnusRemun: '2' }

/**
 * Being a Record over CodigoDeEvento, it stops compiling when a code joins that type without a
 * sample here.
 */
const ENTRADAS: Record<CodigoDeEvento, object> = {
  'S-1000': entradaDoEmpregador(empresa)!,
  'S-1005': entradaDoEstabelecimento(empresa),
  'S-1010': entradaDaRubrica(rubricas[0]!),
  'S-1020': entradaDaLotacao(lotacoesDaEmpresa(empresa, [])[0]!, empresa),
  'S-1200': {
    ...vinculo,
    perApur,
    codCateg: '101',
    cnpj: admissao.cnpjEmpregador,
    codLotacao: 'L',
    concomitante: true,
    demonstrativos: [{ ideDmDev: 'F', itens: [{ codRubr: 'R', ideTabRubr: 'T', vrRubrCentavos: 212_540 }] }],
  },
  'S-1210': {
    ...vinculo,
    perApur,
    pagamentos: [{ dtPgto: DIA, tpPgto: '1', perRef: perApur, ideDmDev: 'F', vrLiqCentavos: 195_000 }],
  },
  'S-1280': { perApur, fatorMes: 12.5, fator13: 100 },
  'S-1298': { perApur },
  'S-1299': { perApur, evtRemun: true, evtPgtos: true, evtInfoComplPer: true, transDCTFWeb: true },
  'S-2190': { ...admissao.contrato, ...vinculo, dtNascto: ficha.dataNasc },
  'S-2200': admissao,
  'S-2205': entradaDaAlteracaoCadastral(ficha, empresa.id, DIA),
  'S-2206': entradaDaAlteracaoContratual(ficha, cadastro, DIA),
  'S-2230': entradaDoAfastamento(ficha, empresa.id, 'central', mandato, DIA),
  'S-2298': {
    ...vinculo,
    tipo: 'reintegracao',
    tpReint: '2',
    nrLeiAnistia: '88781994',
    ultimoDia: '2026-09-30',
    dtEfetRetorno: DIA,
    dtEfeito: DIA,
  },
  'S-2299': rascunhoDaRescisao(ficha, empresa, termo, rubricas, DIA).entrada,
  'S-3000': { tpEvento: 'S-2299', nrRecEvt: RECIBO, cpfTrab: vinculo.cpf },
}

/** Grupos que o esquema dá por opcionais, e que o governo exige nestes casos. */
const EXIGIDOS: Partial<Record<CodigoDeEvento, RegExp>> = {
  'S-2200': /<infoCota>N</,
  'S-2205': /<infoCota>N</,
  'S-2230': /<infoMandSind>/,
  'S-2299': /<pensAlim>3<.*<percAliment>12.50<.*<vrAlim>300.00<.*<indSimples>3</,
}

for (const codigo of CODIGOS_DE_EVENTO)
  testeComEsquemas(`o ${codigo} se monta, é assinado e passa no seu esquema`, async () => {
    const { raiz, retificavel } = CATALOGO_DE_EVENTOS[codigo]
    const { montar } = await tipoDoCodigo(codigo)
    // An event that can be rectified is built twice, first as an original and then with the
    // receipt it replaces; the others are built once.
    for (const retificacao of retificavel ? [undefined, { nrRecibo: RECIBO }] : [undefined]) {
      const montado = montar(ENTRADAS[codigo], { ...contexto, retificacao })
      // A refused assembly carries no XML, so the test fails here with the text of what is
      // missing.
      if (!montado.ok) return expect.fail(montado.pendencias.map(({ oQueFalta }) => oQueFalta).join(' '))
      const assinado = criarAssinador(certificado)(montado.xml)
      expect(assinaturaConfere(assinado)).toBe(true)
      // The signed text is what gets checked, so the signature too has to fit the schema.
      // Comparing with an empty list makes a failure print the errors themselves.
      expect(errosNoEsquema(assinado, `esocial/eventos/${raiz}.xsd`)).toEqual([])
      // The schema accepts an XML without its optional groups, so their presence is looked for in
      // the text. A code with no pattern in EXIGIDOS only has to contain its raiz.
      expect(assinado).toMatch(EXIGIDOS[codigo] ?? raiz)
    }
  })

const cabecalho = { idEvento: contexto.idEvento, ambiente: 'restrita', contribuinte: '11222333' } as const
/**
 * The Reinf half uses a month of its own, 2024-03, and not the perApur above. Only the first event
 * is kept, and the R-2020 below counts on there being one.
 */
const [doTomador] = montarEventosR2020({
  faturas: [fatura()],
  empresa: EMPRESA,
  config: CATALOGO,
  notasPorFatura: new Map(),
  perApur: '2024-03',
  contratos: new Map([[CONTRATO.id, CONTRATO]]),
  clientes: new Map([[CLIENTE.id, CLIENTE]]),
}).eventos

const DA_REINF: Record<EventoReinf['tipo'], [esquema: string, xml: string]> = {
  'R-1000': ['evtInfoContribuinte', montarR1000(cabecalho, infoCadastro(EMPRESA, fonteDaBase()), '2024-01')],
  'R-2020': ['evtPrestadorServicos', montarR2020(cabecalho, '2024-03', infoServPrest(doTomador!))],
  'R-2099': ['evtFechamento', montarR2099(cabecalho, '2024-03', true)],
}

for (const [codigo, [esquema, xml]] of Object.entries(DA_REINF))
  testeComEsquemas(`o ${codigo} se monta, é assinado e passa no seu esquema`, () => {
    // The signer takes 'id' here, while the eSocial loop leaves that argument at its default.
    const assinado = criarAssinador(certificado, 'id')(xml)
    expect(assinaturaConfere(assinado)).toBe(true)
    // The file name joins code and schema: R-2020 is checked against
    // reinf/R-2020-evtPrestadorServicos-v2_01_02_B.xsd.
    expect(errosNoEsquema(assinado, `reinf/${codigo}-${esquema}-v2_01_02_B.xsd`)).toEqual([])
  })

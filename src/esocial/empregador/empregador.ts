/*
 * Builds the S-1000, the event that presents the employer to eSocial, and says what is missing
 * when it cannot. entradaDoEmpregador reduces the company record to the fields of the event,
 * filling in only the answers the record already implies. montarS1000 then gathers pendencies in
 * one coletor, so the user sees them together instead of one per try. The XML is written in a
 * callback handed over after the checks. Zeroing the restricted environment follows a separate
 * path, with fixed values and its own rules.
 */
import { classificacoesTributarias } from '@/cadastro/dominios'
import { cnaeDaEmpresa } from '@/cadastro/empresas/cnaeDaEmpresa'
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import type { Empresa } from '@/cadastro/tipos'
import { soDigitos } from '@/data/texto/basico'
import { cortarTexto } from '../montagem/campos'
import { type ContextoDaMontagem, conferirContextoDaMontagem, escreverEvento } from '../montagem/contexto'
import { localDaCorrecao } from '../montagem/local'
import { montarComPendencias, type ResultadoDaMontagem, semEntrada } from '../montagem/resultado'
import { elementoXml } from '../montagem/xml'
import { inicioDaValidade } from './dadosDaEmpresa'
import {
  conferirValidade,
  type EntradaDeTabela,
  elementoDaOperacao,
  grupoDeIdentificacao,
  operacaoDaTabela,
} from './tabela'

export interface EntradaDoEmpregador extends EntradaDeTabela {
  razaoSocial: string
  classTrib: string | null
  indCoop: string | null
  indConstr: string | null
  indDesFolha: string | null
  indOptRegEletron: string | null
  natJurid: string | null
  jaNoGoverno: boolean
  indPorte?: string
  /** Apaga tudo o que a empresa tem na produção restrita. */
  zerarRestrita?: boolean
}

const COOPERATIVA = '2143'
/**
 * Divisions 41, 42 and 43 of the CNAE, those of construction: 4120400 matches, 4711302 does not.
 */
const CNAE_DA_CONSTRUCAO = /^4[123]/
const DE_PESSOA_FISICA = ['21', '22']
/**
 * Includes 21 and 22 although they are refused later, so that they get the message about natural
 * persons and not "does not exist".
 */
const TABELA_08 = new Set([
  ...classificacoesTributarias.map(({ codigo }) => codigo),
  '06',
  '07',
  '09',
  '10',
  '11',
  '13',
  '14',
  '60',
  '70',
  '80',
  '85',
  ...DE_PESSOA_FISICA,
])
const COM_DESONERACAO = ['02', '03', '99']
const PACOTES_COM_REGISTRO_ELETRONICO = ['2026-07-01', '2026-10-26']

/** Nulo numa filial, que usa o S-1000 da matriz. */
export function entradaDoEmpregador(empresa: Empresa): EntradaDoEmpregador | null {
  const { esocial = {} } = empresa
  // Stops here so that a branch never sends a second employer record.
  if (esocial.filialDe) return null
  const natureza = soDigitos(esocial.natJurid)
  const cnae = cnaeDaEmpresa(empresa)
  // For the cooperative and construction questions, null means nobody answered and the record does
  // not settle it, which becomes a pendency. Nature 206-2 has four digits and is not 2143, so
  // `indCoop` becomes 0; with 214-3 it stays null and has to be answered.
  return {
    empresaId: empresa.id,
    razaoSocial: empresa.nome,
    iniValid: inicioDaValidade(empresa),
    fimValid: null,
    classTrib: esocial.classTrib ?? null,
    indCoop: esocial.indCoop || (natureza.length === 4 && natureza !== COOPERATIVA ? '0' : null),
    indConstr: esocial.indConstr || (cnae.length === 7 && !CNAE_DA_CONSTRUCAO.test(cnae) ? '0' : null),
    indDesFolha: esocial.indDesFolha ?? null,
    indOptRegEletron: esocial.indOptRegEletron ?? null,
    natJurid: esocial.natJurid ?? null,
    jaNoGoverno: !!esocial.jaNoGoverno,
  }
}

/**
 * Each field stops at its first problem, but the fields are checked one after another, so one pass
 * can report several. Keys start with `empresa.` and point to the eSocial part of the company
 * record.
 */
function conferirCadastro(coletor: ColetorDePendencias, entrada: EntradaDoEmpregador, comRegistro: boolean): void {
  const impede = (campo: string, frase: string) =>
    coletor.impede(`empresa.${campo}`, frase, localDaCorrecao.empresa(entrada.empresaId, 'esocial'))
  const { indCoop, indConstr, indDesFolha, indOptRegEletron } = entrada
  const classTrib = cortarTexto(entrada.classTrib)
  const natureza = soDigitos(entrada.natJurid)

  if (!/^\d{2}$/.test(classTrib))
    impede(
      'classTrib',
      'Falta a classificação tributária da empresa (Tabela 08 — o contador informa: Simples, Lucro Presumido/Real…).',
    )
  else if (!TABELA_08.has(classTrib))
    impede('classTrib', `A classificação tributária "${classTrib}" não existe na Tabela 08.`)
  else if (DE_PESSOA_FISICA.includes(classTrib))
    impede(
      'classTrib',
      'As classificações 21 e 22 são de pessoa física; este sistema declara empregador pessoa jurídica.',
    )

  // An empty nature skips the comparison in the next branch: without it there is nothing to
  // contradict the answer.
  if (!/^[0-3]$/.test(indCoop ?? '')) impede('indCoop', 'Falta dizer se a empresa é cooperativa.')
  else if (indCoop !== '0' && natureza && natureza !== COOPERATIVA)
    impede('indCoop', 'Só cooperativa (natureza jurídica 214-3) pode se declarar cooperativa.')

  if (!/^[01]$/.test(indConstr ?? '')) impede('indConstr', 'Falta dizer se a empresa é construtora.')

  // Accepts 2 at first so that it gets its own message further down instead of being reported as
  // missing. A 1 passes only with classifications 02, 03 or 99.
  if (!/^[0-2]$/.test(indDesFolha ?? ''))
    impede('indDesFolha', 'Falta dizer se a empresa está na desoneração da folha (CPRB).')
  else if (indDesFolha === '1' && !COM_DESONERACAO.includes(classTrib))
    impede('indDesFolha', 'Desoneração da folha só vale para as classificações 02, 03 e 99.')
  else if (indDesFolha === '2') impede('indDesFolha', 'O indicativo 2 de desoneração é só de órgão público.')

  // Charged only while the layout in use has the field; the same flag decides whether it is
  // written to the XML.
  if (comRegistro && !/^[01]$/.test(indOptRegEletron ?? ''))
    impede(
      'indOptRegEletron',
      'Falta dizer se a empresa optou pelo registro eletrônico de empregados (exigido pelo leiaute até 22/11/2026).',
    )
}

/**
 * Stands in for the company's answers when zeroing; company and validity still come from the
 * entry.
 */
const ZERADO = {
  classTrib: '00',
  indCoop: null,
  indConstr: null,
  indDesFolha: '0',
  indPorte: '',
  indOptRegEletron: '0',
}

export function montarS1000(
  entrada: EntradaDoEmpregador | null | undefined,
  contexto: ContextoDaMontagem,
): ResultadoDaMontagem {
  const coletor = new ColetorDePendencias({ empresaId: entrada?.empresaId })
  conferirContextoDaMontagem(contexto, coletor, 'evtTab')
  // Comes after the context check, so both problems are reported together, and before the lines
  // that read `entrada`.
  if (!entrada)
    return semEntrada(
      coletor,
      's1000.entrada',
      'Os dados do empregador não chegaram ao montador.',
      localDaCorrecao.central(),
    )
  const operacao = operacaoDaTabela(contexto, coletor)
  // Compared by exact package, not by date range: a new package that keeps this field has to be
  // added to the list.
  const comRegistro = PACOTES_COM_REGISTRO_ELETRONICO.includes(contexto?.pacote)
  conferirValidade(coletor, entrada, 'informações do empregador', 's1000.validade')

  // This path skips the company's own answers, so an incomplete record does not prevent zeroing.
  // It demands `tpAmb` 2 and an inclusion, and both failures can appear at once.
  if (entrada.zerarRestrita) {
    const impede = (frase: string) => coletor.impede('s1000.zerar', frase, localDaCorrecao.central('ambiente'))
    if (contexto?.tpAmb !== '2') impede('Zerar só existe na produção restrita — nunca na produção.')
    if (operacao !== 'inclusao') impede('Zerar a produção restrita é uma inclusão com classificação 00.')
  } else {
    // Only inclusion is barred for a company already registered; alteration and exclusion go on.
    if (operacao === 'inclusao' && entrada.jaNoGoverno)
      coletor.impede(
        's1000.jaNoGoverno',
        'Esta empresa já está no eSocial por outro sistema: o envio é ALTERAÇÃO, nunca inclusão (seria recusado como duplicado).',
        localDaCorrecao.empresa(entrada.empresaId, 'esocial'),
      )
    // An exclusion does not depend on the company's answers, so gaps in them must not hold it
    // back.
    if (operacao !== 'exclusao') conferirCadastro(coletor, entrada, comRegistro)
  }

  return montarComPendencias(coletor, () => {
    // From here on the values come from one source only, so a field filled in by the company
    // cannot slip into a zeroing event.
    const dados = entrada.zerarRestrita ? ZERADO : entrada
    const cadastro = elementoXml('infoCadastro', [
      elementoXml('classTrib', cortarTexto(dados.classTrib)),
      elementoXml('indCoop', dados.indCoop),
      elementoXml('indConstr', dados.indConstr),
      elementoXml('indDesFolha', dados.indDesFolha),
      elementoXml('indPorte', dados.indPorte === 'S' ? 'S' : null),
      elementoXml('indOptRegEletron', comRegistro ? dados.indOptRegEletron : null),
    ])
    return escreverEvento(contexto, { raiz: 'evtInfoEmpregador', especie: 'evtTab' }, [
      elementoXml('infoEmpregador', [
        elementoDaOperacao(operacao, grupoDeIdentificacao('idePeriodo', entrada), cadastro, entrada),
      ]),
    ])
  })
}

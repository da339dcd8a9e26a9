/*
 * Builds the S-1020 event for a company's lotações. Stored table rows are filtered for the
 * company, or a default lotação is made up when it has none; each row is then joined with the
 * company record into one flat entry, which the assembler checks and writes as XML. The tax codes
 * a row lacks come from the company, so a change in the record can alter the event without the row
 * changing. All checks share one collector.
 */
import { ordemDaFilial } from '@/cadastro/empresas/mesmoEmpregador'
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import type { Empresa } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { cnpjValido, cpfValido, limparDocumento, raizDaInscricao } from '@/data/texto/documento'
import { cortarTexto } from '../montagem/campos'
import { type ContextoDaMontagem, conferirContextoDaMontagem, escreverEvento } from '../montagem/contexto'
import { localDaCorrecao } from '../montagem/local'
import { montarComPendencias, type ResultadoDaMontagem, semEntrada } from '../montagem/resultado'
import { textoDoCampoDoEvento } from '../montagem/textoDoCampo'
import { elementoXml } from '../montagem/xml'
import { inicioDaValidade } from './dadosDaEmpresa'
import {
  conferirValidade,
  type EntradaDeTabela,
  elementoDaOperacao,
  grupoDeIdentificacao,
  operacaoDaTabela,
  type Validade,
} from './tabela'

interface DadosDaLotacao {
  codLotacao: string
  tpLotacao: string
  /** `tpInsc` "1" é CNPJ; "2", CPF. */
  tomador?: { tpInsc: string; nrInsc: string; nome?: string } | null
  /**
   * When empty here, this and codTercs are taken from the company record by entradaDaLotacao.
   */
  fpas?: string | null
  codTercs?: string | null
}

export interface LotacaoDaEmpresa extends Validade {
  tipo: 'lotacao'
  empresaId: string
  codigo: string
  dados: DadosDaLotacao
}

/** Coleção `esocial_tabelas`. */
export type LinhaDeTabelaDoEsocial = RubricaDaEmpresa | LotacaoDaEmpresa

export interface EntradaDaLotacao extends EntradaDeTabela, DadosDaLotacao {
  classTrib: string | null
}

/**
 * A company for which ordemDaFilial gives nothing gets "GERAL"; an order of 2 would give
 * "GERAL-2". The S-1020 event type uses this same code when the request names none, so both must
 * keep agreeing.
 */
export function codigoDaLotacaoPadrao(empresa: Pick<Empresa, 'cnpj'>): string {
  const ordem = ordemDaFilial(empresa)
  return ordem ? `GERAL-${ordem}` : 'GERAL'
}

/**
 * Any type outside this list is treated as belonging to a client and must carry a tomador: "01"
 * needs none, "03" does.
 */
const SEM_TOMADOR = ['01', '10', '21', '24', '90', '91', '92']
export const DO_SIMPLES = ['01', '02', '03', '04']
const NAS_LOTACOES = localDaCorrecao.central('lotacoes')

/** As lotações da tabela da empresa; sem nenhuma, a dos setores dela mesma. */
export function lotacoesDaEmpresa(empresa: Empresa, linhas: readonly LinhaDeTabelaDoEsocial[]): LotacaoDaEmpresa[] {
  // The rows may mix rubricas and other companies, hence both tests.
  const dela = linhas.filter(
    (linha): linha is LotacaoDaEmpresa => linha.tipo === 'lotacao' && linha.empresaId === empresa.id,
  )
  // A single stored row is enough to suppress the default one.
  if (dela.length) return dela
  // The code is repeated as the row's codigo below, because that is the field by which a lotação
  // is looked up.
  const dados = { codLotacao: codigoDaLotacaoPadrao(empresa), tpLotacao: '01' }
  return [
    { tipo: 'lotacao', empresaId: empresa.id, codigo: dados.codLotacao, iniValid: inicioDaValidade(empresa), dados },
  ]
}

/** O FPAS e os terceiros que a linha não traz são os da empresa. */
export const entradaDaLotacao = (
  { iniValid, fimValid, dados }: LotacaoDaEmpresa,
  { id, esocial }: Empresa,
): EntradaDaLotacao => ({
  empresaId: id,
  iniValid: iniValid ?? null,
  fimValid: fimValid || null,
  codLotacao: dados.codLotacao,
  tpLotacao: dados.tpLotacao,
  tomador: dados.tomador ?? null,
  fpas: dados.fpas || esocial?.fpas || null,
  codTercs: dados.codTercs || esocial?.codTercs || null,
  classTrib: esocial?.classTrib ?? null,
})

function conferirTomador(
  coletor: ColetorDePendencias,
  { tomador }: EntradaDaLotacao,
  codigo: string,
  empregador: unknown,
): void {
  const { tpInsc, nrInsc, nome } = tomador ?? {}
  const impede = (frase: string) => coletor.impede('lotacao.tomador', frase, NAS_LOTACOES)
  // Type "1" is checked as CNPJ and "2" as CPF; anything else, including a missing tomador, fails
  // here. The root comparison that follows therefore only sees a valid CNPJ.
  if (!(tpInsc === '1' ? cnpjValido(nrInsc) : tpInsc === '2' && cpfValido(nrInsc)))
    impede(`A lotação "${codigo}" é de tomador: falta o CNPJ (ou CPF) válido do cliente${nome ? ` ${nome}` : ''}.`)
  else if (tpInsc === '1' && raizDaInscricao(1, nrInsc) === raizDaInscricao(1, empregador))
    impede(
      `O tomador da lotação "${codigo}" tem a mesma raiz de CNPJ do empregador — cessão de mão de obra é para outra empresa.`,
    )
}

function conferirContribuicoes(
  coletor: ColetorDePendencias,
  { empresaId, fpas, codTercs, classTrib }: EntradaDaLotacao,
): void {
  const impede = (campo: string, frase: string) =>
    coletor.impede(`empresa.${campo}`, frase, localDaCorrecao.empresa(empresaId, 'esocial'))
  if (!/^\d{3}$/.test(fpas ?? '')) impede('fpas', 'Falta o código FPAS da empresa (Tabela 04 — o contador informa).')
  // One message at most for this field: a malformed code stops before the Simples rule. With
  // classTrib "01", "0115" is blocked and "0000" passes; a missing classTrib skips the rule.
  if (!/^\d{4}$/.test(codTercs ?? ''))
    impede('codTercs', 'Falta o código de terceiros da empresa (4 dígitos, Tabela 04).')
  else if (codTercs !== '0000' && DO_SIMPLES.includes(classTrib ?? ''))
    impede(
      'codTercs',
      `O código de terceiros está "${codTercs}", mas a classificação tributária da empresa é do Simples (${classTrib}): no Simples a empresa não recolhe para terceiros e o código é 0000. Troque na ficha da empresa → eSocial (e confirme a classificação com o contador).`,
    )
}

export function montarS1020(
  entrada: EntradaDaLotacao | null | undefined,
  contexto: ContextoDaMontagem,
): ResultadoDaMontagem {
  const coletor = new ColetorDePendencias({ empresaId: entrada?.empresaId })
  conferirContextoDaMontagem(contexto, coletor, 'evtTab')
  if (!entrada) return semEntrada(coletor, 's1020.entrada', 'A lotação não chegou ao montador.', NAS_LOTACOES)
  const operacao = operacaoDaTabela(contexto, coletor)
  const { tpLotacao } = entrada
  // An empty or malformed type also comes out true here, which is harmless because the format
  // check below runs before conferirTomador.
  const deTomador = !SEM_TOMADOR.includes(tpLotacao)

  conferirValidade(coletor, entrada, `a lotação "${cortarTexto(entrada.codLotacao)}"`, 's1020.validade')
  // This treated code, not the raw one, goes into the later messages and the XML. It is needed
  // even for an exclusion, since it identifies the row.
  const codigo = textoDoCampoDoEvento(coletor, entrada.codLotacao, {
    chave: 'lotacao.codigo',
    rotulo: 'o código da lotação',
    limite: 30,
    onde: NAS_LOTACOES,
  })
  // An exclusion only has to identify the row, so its type, client and contributions are not
  // checked.
  if (operacao !== 'exclusao') {
    if (!/^\d{2}$/.test(tpLotacao))
      coletor.impede('lotacao.tipo', `Falta o tipo da lotação "${codigo}" (Tabela 10).`, NAS_LOTACOES)
    else if (deTomador) conferirTomador(coletor, entrada, codigo, contexto?.empregador?.nrInsc)
    conferirContribuicoes(coletor, entrada)
  }

  return montarComPendencias(coletor, () => {
    // A client left over on a type that takes none is ignored: type "01" with a filled tomador
    // passes no registration on to the XML.
    const tomador = deTomador ? entrada.tomador : null
    const dados = elementoXml('dadosLotacao', [
      elementoXml('tpLotacao', tpLotacao),
      elementoXml('tpInsc', tomador?.tpInsc),
      elementoXml('nrInsc', tomador && limparDocumento(tomador.nrInsc)),
      elementoXml('fpasLotacao', [elementoXml('fpas', entrada.fpas), elementoXml('codTercs', entrada.codTercs)]),
    ])
    const identificacao = grupoDeIdentificacao('ideLotacao', entrada, [elementoXml('codLotacao', codigo)])
    return escreverEvento(contexto, { raiz: 'evtTabLotacao', especie: 'evtTab' }, [
      elementoXml('infoLotacao', [elementoDaOperacao(operacao, identificacao, dados, entrada)]),
    ])
  })
}

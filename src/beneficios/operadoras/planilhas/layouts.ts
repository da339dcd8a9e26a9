/*
 * Describes as data how an upload file is laid out: columns and their order, separator, encoding,
 * value format. GENERICO is the base, ANTIGO changes part of it, and each layout spreads one of
 * the two and then overrides what differs. layoutsDeArquivo joins the fixed layouts with those
 * built by daOperadora, one for each OPERADORAS_VR_VA entry whose `layout` starts with 'vr-' plus
 * one for Jaé. acharLayout looks them up by id.
 */
import type { Beneficio } from '../../compraDeBeneficio'
import type { ArquivoDaOperadora } from '../arquivoDaOperadora'
import { OPERADORAS_VR_VA } from '../fornecedoras'
import { OPERADORAS } from '../operadoras'

/**
 * These names double as property names of LinhaDoArquivo: valorDaColuna reads them straight from
 * the line in its default case. A new name therefore needs no case there, but linhasDoArquivo has
 * to fill it or the column comes out empty.
 */
export type CampoDeTexto = 'matricula' | 'cartao' | 'centroCusto' | 'empresa' | 'linha' | 'operadoraTrecho'

export interface ColunaDoLayout {
  titulo: string
  campo: CampoDeTexto | 'cpf' | 'nome' | 'quantidade' | 'cnpj' | 'beneficio' | 'competencia' | 'fixo' | 'valor'
  /**
   * Read in positional layouts and when 'centavos-zeros' pads the amount; a missing width counts
   * as 0 in both.
   */
  largura?: number
  preencherCom?: 'zero' | 'espaco'
  fixo?: string
}

export interface LayoutDeArquivo extends Pick<ArquivoDaOperadora, 'codificacao' | 'bom'> {
  id: string
  nome: string
  /** Os de VR servem também ao VA. */
  tipo: 'VT' | 'VR'
  estilo: 'delimitado' | 'posicional'
  separador: string
  extensao: string
  cabecalho: boolean
  formatoValor: 'reais-virgula' | 'reais-ponto' | 'centavos-zeros'
  formatoCpf: 'digitos'
  colunas: readonly ColunaDoLayout[]
  aviso: string
  confianca: 'generico' | 'a-confirmar'
  /**
   * The provider's own word for each benefit. When a layout has a 'beneficio' column, a person
   * whose benefit has no label here is blocked by conferirLinhasDoLayout.
   */
  rotulosBeneficio?: Partial<Record<Beneficio, string>>
}

/**
 * The file's column order is the key order of this object, so a title made only of digits would
 * jump to the front, and two columns cannot share a title. No `largura` is set, which is why the
 * positional layout lists its columns in full.
 */
const colunas = (campos: Record<string, ColunaDoLayout['campo']>): ColunaDoLayout[] =>
  Object.entries(campos).map(([titulo, campo]) => ({ titulo, campo }))

/**
 * `as const` keeps 'delimitado', 'utf-8' and the rest as literal types; widened to string, the
 * spreads below would no longer fit the unions of LayoutDeArquivo.
 */
const GENERICO = {
  estilo: 'delimitado',
  separador: ';',
  codificacao: 'utf-8',
  extensao: 'csv',
  bom: true,
  cabecalho: true,
  formatoValor: 'reais-virgula',
  formatoCpf: 'digitos',
  colunas: colunas({ CPF: 'cpf', NOME: 'nome', MATRICULA: 'matricula', VALOR: 'valor', COMPETENCIA: 'competencia' }),
  confianca: 'generico',
} as const

/**
 * The overrides come after the spread, so they win. The BOM is a Unicode mark and would show up as
 * stray characters in ISO-8859-1, so the two settings change together.
 */
const ANTIGO = { ...GENERICO, codificacao: 'iso-8859-1', bom: false, confianca: 'a-confirmar' } as const

/** O modelo de planilha de cada operadora só vem com o contrato: até lá, valem as colunas genéricas. */
const daOperadora = (id: string, nome: string, tipo: LayoutDeArquivo['tipo']): LayoutDeArquivo => ({
  ...GENERICO,
  id,
  nome: `${nome} (CSV)`,
  tipo,
  confianca: 'a-confirmar',
  aviso: `A planilha sai com as colunas genéricas (CPF, nome, matrícula, valor e competência). Compare com o modelo do portal (${nome}) antes do primeiro envio.`,
})

/**
 * Ids have to be unique: acharLayout stops at the first match, so if two providers shared one
 * 'vr-' `layout`, the second entry would never be found.
 */
export const layoutsDeArquivo: readonly LayoutDeArquivo[] = [
  {
    ...GENERICO,
    id: 'generico-vt',
    nome: 'Genérico (CSV) — VT',
    tipo: 'VT',
    aviso:
      'Formato universal de importação de planilha — é o que Flash, Caju e a maioria dos portais que aceitam "importar planilha" digerem. Abre certo no Excel brasileiro (UTF-8 com BOM).',
  },
  {
    ...GENERICO,
    id: 'generico-vr',
    nome: 'Genérico (CSV) — VR/VA',
    tipo: 'VR',
    aviso: 'Formato universal de importação de planilha (Flash e Caju aceitam direto). Abre certo no Excel brasileiro.',
  },
  {
    ...ANTIGO,
    id: 'vt-cartao-valor',
    nome: 'VT com número do cartão (CSV)',
    tipo: 'VT',
    colunas: colunas({ CARTAO: 'cartao', CPF: 'cpf', NOME: 'nome', VALOR: 'valor' }),
    aviso:
      'Portais de VT costumam identificar o beneficiário pelo NÚMERO DO CARTÃO. Cadastre o cartão de cada colaborador e confirme a ordem das colunas com o modelo da operadora antes do primeiro envio.',
  },
  {
    ...ANTIGO,
    id: 'vt-quantidade-linha',
    nome: 'VT por QUANTIDADE de passagens (CSV)',
    tipo: 'VT',
    colunas: colunas({
      CPF: 'cpf',
      NOME: 'nome',
      LINHA: 'linha',
      OPERADORA: 'operadoraTrecho',
      QTDE: 'quantidade',
      VALOR: 'valor',
    }),
    aviso:
      'Parte das operadoras de VT pede QUANTIDADE DE PASSAGENS POR LINHA, não valor. Aqui vai uma linha por trecho da condução. Confirme com a operadora se ela quer quantidade, valor, ou os dois.',
  },
  {
    ...ANTIGO,
    id: 'vr-posicional',
    nome: 'VR — arquivo posicional (TXT)',
    tipo: 'VR',
    estilo: 'posicional',
    extensao: 'txt',
    cabecalho: false,
    formatoValor: 'centavos-zeros',
    colunas: [
      { titulo: 'CPF', campo: 'cpf', largura: 11, preencherCom: 'zero' },
      { titulo: 'NOME', campo: 'nome', largura: 40, preencherCom: 'espaco' },
      { titulo: 'MATRICULA', campo: 'matricula', largura: 10, preencherCom: 'espaco' },
      { titulo: 'VALOR', campo: 'valor', largura: 12, preencherCom: 'zero' },
    ],
    aviso:
      'Modelo POSICIONAL (larguras fixas), padrão em sistemas mais antigos. As larguras precisam bater EXATAMENTE com o manual da operadora — confirme antes do primeiro envio.',
  },
  ...OPERADORAS_VR_VA.filter(({ layout }) => layout.startsWith('vr-')).map(({ layout, nome }) =>
    daOperadora(layout, nome, 'VR'),
  ),
  daOperadora('jae', OPERADORAS.jae.nome, 'VT'),
]

/**
 * Gives undefined for an id outside the list. Of the ids layoutDoPedido can return for VT, 'jae'
 * has an entry here, while 'riocard' and 'apb' do not.
 */
export const acharLayout = (id: string): LayoutDeArquivo | undefined =>
  layoutsDeArquivo.find(layout => layout.id === id)

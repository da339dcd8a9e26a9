/*
 * Describes the data of a payslip import at three stages: the receipt as read from a file, the
 * payslip stored per person with its earlier versions, and the record of the whole run. The table
 * of import types supplies the labels and maps each choice to a document type. Records carry both,
 * because two choices can lead to the same document type.
 */
import type { Instante } from '@nuvem/comum/valores'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { DocumentoDePagamento, TipoDeDocumentoDePagamento, VerbaDoContracheque } from '../documento'

export const COLECAO_IMPORTADOS = 'contracheques_importados'
export const COLECAO_IMPORTACOES = 'contracheques_importacoes'

/** Um pedido ao servidor leva até 1 MB. */
export const IMPORTADOS_POR_PEDIDO = 100
export const NOMES_POR_LISTA_DO_REGISTRO = 2_000

/**
 * Both decimo2 and decimo_unica produce the document type 'decimo2'; only the key and the non-null
 * titulo tell them apart. The satisfies clause checks the entries while keeping their literal
 * keys.
 */
export const TIPOS_DE_IMPORTACAO = {
  mensal: { rotulo: 'Folha mensal', tipo: 'mensal', titulo: null },
  adiantamento: { rotulo: 'Adiantamento', tipo: 'adiantamento', titulo: null },
  ferias: { rotulo: 'Férias', tipo: 'ferias', titulo: null },
  decimo1: { rotulo: '13º — 1ª parcela', tipo: 'decimo1', titulo: null },
  decimo2: { rotulo: '13º — 2ª parcela', tipo: 'decimo2', titulo: null },
  decimo_unica: { rotulo: '13º — parcela única', tipo: 'decimo2', titulo: '13º salário — parcela única' },
} as const satisfies Record<string, { rotulo: string; tipo: TipoDeDocumentoDePagamento; titulo: string | null }>

/**
 * Derived from the table, so a new entry there widens this type by itself.
 */
export type TipoDaImportacao = keyof typeof TIPOS_DE_IMPORTACAO

type Textos = 'matricula' | 'funcao' | 'cbo' | 'cpf' | 'cnpj' | 'departamento' | 'banco' | 'formaPg'
type Datas = 'admissao' | 'pagamento' | 'feriasInicio' | 'feriasFim'
type Bases = 'salarioBase' | 'baseInss' | 'baseFgts' | 'fgtsMes' | 'baseIrrf' | 'dependentesIrrf'

/** O contracheque de uma pessoa como o arquivo o traz. Texto que falta é vazio; quantia ilegível é NaN. */
export interface ReciboImportado extends Record<Textos, string>, Record<Datas, Dia>, Record<Bases, number | null> {
  competencia: Mes
  nome: string
  verbas: VerbaDoContracheque[]
  totalProventos: number
  totalDescontos: number
  liquido: number
  mensagens: string[]
}

/**
 * An earlier version keeps its net amount and hash but not the document itself.
 */
export interface VersaoAnterior {
  importacaoId: string
  versao: number
  liquido: number
  hash: string
  importadoEm: Instante
}

/**
 * The current version takes the same version fields as its predecessors, without liquido, since it
 * holds the whole documento.
 */
export interface ContrachequeImportado extends Omit<VersaoAnterior, 'liquido'> {
  id: string
  funcionarioId: string
  empresaId: string
  competencia: Mes
  ano: number
  tipo: TipoDeDocumentoDePagamento
  tipoDaImportacao: TipoDaImportacao
  documento: DocumentoDePagamento
  arquivo: string
  importadoPor: string
  /** Da mais nova para a mais velha. */
  anteriores: VersaoAnterior[]
  retirado: boolean
  retiradoEm: Instante | null
  retiradoPor: string | null
}

export type AcaoDaImportacao = 'novo' | 'igual' | 'identificacao' | 'mudou'

type Contagem = 'pessoas' | 'prontos' | 'comAviso' | 'foraDoArquivo' | 'naoFecham'

export interface RegistroDaImportacao {
  tipo: TipoDeDocumentoDePagamento
  tipoDaImportacao: TipoDaImportacao
  competencias: Mes[]
  empresas: string[]
  arquivos: string[]
  /**
   * The Record makes each counter mandatory, so a zero has to be written too; the list of recent
   * imports adds two of them with no fallback.
   */
  resumo: Record<Contagem | 'novos' | 'iguais' | 'mudaram' | 'soIdentificacao', number>
  pessoas: { id: string; nome: string; acao: AcaoDaImportacao }[]
  /**
   * Shares its name with a counter in resumo, but here it lists the people with the reason for
   * each.
   */
  foraDoArquivo: { nome: string; motivo: string }[]
  retirados: { id: string; nome: string }[]
}

export interface ImportacaoGuardada extends RegistroDaImportacao {
  id: string
  /** Com várias empresas, os ids juntos: quem só cuida de algumas não lê os nomes das outras. */
  empresaId: string
  importadoEm: Instante
  importadoPor: string
}

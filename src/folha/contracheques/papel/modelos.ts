/*
 * Keeps the catalogue of payslip designs and turns it from a nested table, group then id, into one
 * flat numbered list. Each entry ties its texts to a paging function, and whatever it leaves out
 * is filled with shared defaults while flattening. The flat list and the lookup by id are what
 * other modules use to draw, label and group the designs. Both are built once, when the module
 * loads, so the order written in the table is also the order of numbers and groups.
 */
import type { TipoDeDocumentoDePagamento } from '../documento'
import { fichaAnual, informe } from './desenhosDoAno'
import { cartao } from './desenhosDoCelular'
import { classico, comDigital, compacto, duasColunas, explicado, moderno } from './desenhosDoMes'
import { adiantamento, beneficio, decimo, ferias, intermitente, rescisao } from './desenhosDosRecibos'
import { emDuasVias, loteDoPosto, noCelular, type Paginacao, porFolha } from './folhas'

/**
 * Has to stay a key of CATALOGO: modeloDeFabrica falls back to it and asserts that the lookup
 * succeeds.
 */
export const MODELO_PADRAO = 'classico'
/**
 * More than a label: renderizarContracheques and the print roll compare formato with this exact
 * constant to choose landscape, so an entry with similar wording typed by hand would come out in
 * portrait.
 */
export const EM_PAISAGEM = 'A4 paisagem'
export const NO_CELULAR = 'Tela do celular'

/**
 * The formato given to entries that state none, such as classico and ferias.
 */
const UM_POR_FOLHA = 'A4, um por folha'
const DOIS_POR_FOLHA = 'A4, dois por folha'

export interface ModeloDeContracheque {
  id: string
  /**
   * Position in the flattened catalogue, counting from 1 and running on across groups: classico is
   * 1, tres-por-folha is 7 and informe is 18.
   */
  numero: number
  nome: string
  formato: string
  grupo: string
  /**
   * Document types the design can draw; serveAoTipo answers from this list.
   */
  tipos: readonly TipoDeDocumentoDePagamento[]
  paraQue: string
  /** De que papel é o modelo que não serve ao pagamento do mês. */
  documento?: string
  /**
   * Receives the documents and the options and returns the markup that goes inside the page body.
   */
  paginar: Paginacao
}

/**
 * Only the name, the purpose and the paging function are required here. Any other field may be
 * given to override the value that flattening would supply, including id and grupo.
 */
type Entrada = Pick<ModeloDeContracheque, 'nome' | 'paraQue' | 'paginar'> & Partial<ModeloDeContracheque>

/**
 * Default for entries without tipos, which is how the designs of the first three groups all take
 * monthly, complementary and 13th-salary documents.
 */
const DO_MES: readonly TipoDeDocumentoDePagamento[] = ['mensal', 'complementar', 'decimo1', 'decimo2']

/**
 * Inner keys become the ids that company models refer to through base, so renaming one makes
 * acharModelo stop finding the models built on it. Inserting an entry anywhere but at the end
 * shifts the number of those after it.
 */
const CATALOGO: Record<string, Record<string, Entrada>> = {
  'Para imprimir e assinar': {
    classico: {
      nome: 'Clássico',
      paraQue: 'O demonstrativo de sempre, com o recibo para assinar.',
      paginar: porFolha(1, classico),
    },
    'duas-vias': {
      nome: 'Duas vias na folha',
      formato: 'A4, duas vias com corte',
      paraQue: 'Uma via para a pessoa e outra, assinada, para a empresa.',
      paginar: emDuasVias(classico),
    },
    'com-digital': {
      nome: 'Com espaço para a digital',
      paraQue: 'Traz o líquido por extenso e o quadro da impressão digital, para quem não assina.',
      paginar: porFolha(1, comDigital),
    },
    'duas-colunas': {
      nome: 'Duas colunas',
      paraQue: 'O que entra de um lado, o que sai do outro.',
      paginar: porFolha(1, duasColunas),
    },
    moderno: {
      nome: 'Moderno',
      paraQue: 'O líquido em destaque e um gráfico de para onde foi cada desconto.',
      paginar: porFolha(1, moderno),
    },
    explicado: {
      nome: 'Explicado',
      paraQue: 'Mostra a conta do adicional noturno e das horas extras embaixo de cada linha.',
      paginar: porFolha(1, explicado),
    },
  },
  'Para muita gente': {
    'tres-por-folha': {
      nome: 'Três por folha',
      formato: 'A4, três por folha',
      paraQue: 'Poupa papel: sem CPF e sem assinatura, para conferir ou arquivar.',
      paginar: porFolha(3, compacto),
    },
    'lote-do-posto': {
      nome: 'Lote do posto',
      formato: 'A4, uma capa por posto',
      paraQue: 'Separa por local de trabalho, com o protocolo de entrega que o supervisor leva.',
      paginar: loteDoPosto,
    },
  },
  'Para o celular': {
    cartao: {
      nome: 'Cartão',
      formato: NO_CELULAR,
      paraQue: 'Para ler na tela pequena, sem aproximar.',
      paginar: noCelular(cartao({ comGrafico: false })),
    },
    'cartao-grafico': {
      nome: 'Cartão com gráfico',
      formato: NO_CELULAR,
      paraQue: 'O cartão, com a parte que cada desconto leva.',
      paginar: noCelular(cartao({ comGrafico: true })),
    },
  },
  'Outros documentos': {
    adiantamento: {
      nome: 'Adiantamento',
      formato: DOIS_POR_FOLHA,
      tipos: ['adiantamento'],
      documento: 'o recibo do adiantamento',
      paraQue: 'Diz em que folha o valor será descontado.',
      paginar: porFolha(2, adiantamento),
    },
    decimo: {
      nome: '13º salário',
      tipos: ['decimo2', 'decimo1'],
      documento: 'as parcelas do 13º',
      paraQue: 'Com os avos e a primeira parcela.',
      paginar: porFolha(1, decimo),
    },
    ferias: {
      nome: 'Férias',
      tipos: ['ferias'],
      documento: 'o recibo de férias',
      paraQue: 'Com o período aquisitivo, o gozo e o dia da volta.',
      paginar: porFolha(1, ferias),
    },
    rescisao: {
      nome: 'Rescisão',
      tipos: ['rescisao'],
      documento: 'o demonstrativo da rescisão',
      paraQue: 'Com o motivo, o aviso prévio e a projeção dele.',
      paginar: porFolha(1, rescisao),
    },
    intermitente: {
      nome: 'Intermitente',
      tipos: ['intermitente'],
      documento: 'o recibo do trabalho intermitente',
      paraQue: 'Lista as convocações que estão sendo pagas.',
      paginar: porFolha(1, intermitente),
    },
    beneficio: {
      nome: 'Entrega de benefício',
      formato: DOIS_POR_FOLHA,
      tipos: ['beneficio'],
      documento: 'a entrega de benefícios',
      paraQue: 'O que foi entregue e quanto será descontado.',
      paginar: porFolha(2, beneficio),
    },
    'ficha-anual': {
      nome: 'Ficha financeira',
      formato: EM_PAISAGEM,
      tipos: ['ficha_anual'],
      documento: 'a ficha financeira do ano',
      paraQue: 'Cada verba, mês a mês.',
      paginar: porFolha(1, fichaAnual),
    },
    informe: {
      nome: 'Informe de rendimentos',
      tipos: ['informe'],
      documento: 'o informe de rendimentos',
      paraQue: 'O comprovante do ano, para a declaração do imposto de renda.',
      paginar: porFolha(1, informe),
    },
  },
}

/**
 * Same order as the table, so the choice lists show the groups in the sequence in which the
 * numbers rise.
 */
export const GRUPOS_DE_MODELOS = Object.keys(CATALOGO)

/**
 * Two passes are needed because the number must run over the whole list, not restart in each
 * group. In both, the entry is spread last and wins over the defaults: adiantamento keeps its
 * two-per-sheet formato and its own tipos, while classico receives UM_POR_FOLHA and DO_MES.
 */
export const MODELOS_DE_CONTRACHEQUE: readonly ModeloDeContracheque[] = Object.entries(CATALOGO)
  .flatMap(([grupo, modelos]) => Object.entries(modelos).map(([id, modelo]) => ({ id, grupo, ...modelo })))
  .map((modelo, i) => ({ numero: i + 1, formato: UM_POR_FOLHA, tipos: DO_MES, ...modelo }))

/**
 * Takes unknown so that a stored or typed value can be passed without a check first. The
 * comparison is strict, so anything that is not exactly a catalogue id, undefined included, gives
 * null.
 */
export const modeloDeContracheque = (id: unknown): ModeloDeContracheque | null =>
  MODELOS_DE_CONTRACHEQUE.find(modelo => modelo.id === id) ?? null

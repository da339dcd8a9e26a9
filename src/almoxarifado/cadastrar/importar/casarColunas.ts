/*
 * Guesses which field each column of the spreadsheet holds. The title gives a first guess and its
 * confidence, the sample cells then raise or lower that confidence, and in the end a field goes to
 * a single column, the other claimants being ignored. Titles are compared in the form paraComparar
 * gives, so the names listed here must be in that form too.
 */
import { diaDaCelula } from '@/cadastro/importacao/camposDaPlanilha'
import { type Celula, textoDaCelula } from '@/data/planilha/celula'
import { paraComparar } from '@/data/texto/basico'
import { unidadesDaCelula } from './unidadesDaCelula'

export const CAMPOS_DA_IMPORTACAO = {
  categoria: 'Tipo do equipamento',
  marca: 'Marca',
  modelo: 'Modelo',
  serie: 'Série',
  imei: 'IMEI',
  codigoAntigo: 'Plaqueta antiga',
  garantiaAte: 'Garantia até',
  dataAquisicao: 'Data da compra',
  valor: 'Valor',
  notaFiscal: 'Nota fiscal',
  observacoes: 'Observações',
  numeroLinha: 'Número da linha',
  operadora: 'Operadora',
  destino: 'Onde está',
  quantidade: 'Quantidade',
} as const
export type CampoDaImportacao = keyof typeof CAMPOS_DA_IMPORTACAO

/**
 * Como as planilhas chamam cada campo; sem acento e em minúsculas. Um título com palavras de dois é do primeiro: "Valor da
 * compra" não é uma data, nem "Marca do equipamento" o tipo dele.
 */
const NOMES: Readonly<Record<CampoDaImportacao, readonly string[]>> = {
  marca: ['marca', 'fabricante'],
  modelo: ['modelo'],
  serie: ['serie', 'numero de serie', 'nº de serie', 'nº serie', 'sn', 's n', 'ns', 'serial'],
  imei: ['imei'],
  codigoAntigo: ['patrimonio', 'plaqueta', 'tombo', 'tombamento', 'etiqueta', 'codigo'],
  garantiaAte: ['garantia'],
  valor: ['valor', 'preco', 'custo', 'valor unitario', 'preco unitario', 'custo unitario'],
  dataAquisicao: ['data da compra', 'data de compra', 'aquisicao', 'comprado em', 'compra', 'data'],
  notaFiscal: ['nota fiscal', 'nota', 'nf', 'nfe', 'nf e', 'danfe'],
  observacoes: ['observacoes', 'observacao', 'obs', 'detalhes', 'comentario'],
  numeroLinha: ['numero da linha', 'linha', 'telefone', 'chip'],
  operadora: ['operadora'],
  destino: ['posto', 'local', 'localizacao', 'destino', 'onde esta', 'lotacao'],
  quantidade: ['quantidade', 'qtd', 'qtde', 'qte', 'qt', 'quant', 'unidades'],
  categoria: ['tipo', 'equipamento', 'categoria', 'item', 'bem', 'produto', 'material', 'descricao'],
}
/**
 * This order settles a title with words of two fields, so moving a line in NOMES changes the
 * matches.
 */
const CAMPOS = Object.keys(NOMES) as CampoDaImportacao[]

/** "Valor total" é o de todas as unidades da linha, e não o de cada uma. */
export const ehOTotalDaLinha = (cabecalho: string): boolean => /\btotal\b/.test(paraComparar(cabecalho))

export interface ColunaLida {
  /** A partir de zero. */
  indice: number
  cabecalho: string
  amostras: readonly Celula[]
}

export interface ColunaCasada {
  indice: number
  cabecalho: string
  campo: CampoDaImportacao | 'ignorar'
  /** De 0 a 1. */
  confianca: number
  amostras: string[]
}

/**
 * Even with good samples a partial match reaches only 0.85, below an exact title; only an exact
 * quantidade cut to 0.5 can lose to one.
 */
const EXATO = 0.95
const DENTRO = 0.8
/**
 * Shorter names such as "sn" or "nf" count only as the whole title; inside one they would match
 * the start of unrelated words.
 */
const MENOR_NOME_DENTRO = 3
const MAIORIA = 0.6
const AMOSTRAS_A_VISTA = 3

function peloCabecalho(cabecalho: string): Pick<ColunaCasada, 'campo' | 'confianca'> {
  const titulo = paraComparar(cabecalho)
  const exato = CAMPOS.find(campo => NOMES[campo].includes(titulo))
  if (exato) return { campo: exato, confianca: EXATO }
  // Do começo de uma palavra: "Anotações" não é uma nota.
  const dentro = CAMPOS.find(campo =>
    NOMES[campo].some(nome => nome.length >= MENOR_NOME_DENTRO && ` ${titulo}`.includes(` ${nome}`)),
  )
  return dentro ? { campo: dentro, confianca: DENTRO } : { campo: 'ignorar', confianca: 0 }
}

/**
 * Text such as "R$ 4.500,00" or "350,5" passes, a negative amount in text does not; a numeric cell
 * passes whatever its value.
 */
const pareceDinheiro = (celula: Celula): boolean =>
  typeof celula === 'number' || /^(R\$\s*)?[\d.]+(,\d+)?$/.test(celula.trim())

/**
 * Strictly more than the share: 3 of 5 samples add nothing, 4 of 5 add 0.05. With no samples it is
 * 0 > 0, so nothing is added.
 */
const reforca = (amostras: readonly Celula[], parece: (celula: Celula) => boolean): number =>
  amostras.filter(parece).length > amostras.length * MAIORIA ? 0.05 : 0

function conferirAmostras({ campo, confianca }: Pick<ColunaCasada, 'campo' | 'confianca'>, amostras: Celula[]): number {
  if (campo === 'dataAquisicao' || campo === 'garantiaAte')
    return Math.min(1, confianca + reforca(amostras, celula => diaDaCelula(textoDaCelula(celula).trim()) !== ''))
  if (campo === 'valor') return Math.min(1, confianca + reforca(amostras, pareceDinheiro))
  // Blank cells were dropped before, so an empty column is capped at 0.5 too. It keeps the field
  // unless a better column claims it.
  const semQuantidade = campo === 'quantidade' && !amostras.some(celula => unidadesDaCelula(celula) !== null)
  return semQuantidade ? Math.min(confianca, 0.5) : confianca
}

/** O que cada coluna traz. Um campo fica com a coluna de que se tem mais certeza; empatadas, com a primeira. */
export function casarColunas(colunas: readonly ColunaLida[]): ColunaCasada[] {
  const casadas = colunas.map(({ indice, cabecalho, amostras }): ColunaCasada => {
    // Blanks would dilute the majority in reforca, and would count as one unit in a quantidade
    // column.
    const escritas = amostras.filter(celula => textoDaCelula(celula).trim() !== '')
    const palpite = peloCabecalho(cabecalho)
    return {
      indice,
      cabecalho: cabecalho || `Coluna ${indice + 1}`,
      campo: palpite.campo,
      confianca: conferirAmostras(palpite, escritas),
      amostras: escritas.slice(0, AMOSTRAS_A_VISTA).map(textoDaCelula),
    }
  })
  const donas = new Map<string, ColunaCasada>()
  // The strict comparison keeps the first column on a tie, and the start at 0 leaves out columns
  // that matched nothing.
  for (const coluna of casadas)
    if (coluna.confianca > (donas.get(coluna.campo)?.confianca ?? 0)) donas.set(coluna.campo, coluna)
  return casadas.map(coluna =>
    donas.get(coluna.campo) === coluna ? coluna : { ...coluna, campo: 'ignorar', confianca: 0 },
  )
}

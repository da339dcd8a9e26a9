/*
 * Finds the table inside a spreadsheet file: the header row is located first, then the non-blank
 * rows below it are kept, and each column is described by its header and sample cells. Rows above
 * the header are dropped.
 */
import { type Celula, textoDaCelula } from '@/data/planilha/celula'
import { lerPlanilha } from '@/data/planilha/lerPlanilha'
import type { ColunaLida } from './casarColunas'

export interface PlanilhaDeBens {
  arquivo: string
  colunas: ColunaLida[]
  linhas: Celula[][]
  /** O número de cada uma na planilha, como a pessoa o vê. */
  numeros: number[]
}

const LINHAS_COM_AMOSTRAS = 40

const escrita = (celula: Celula): boolean => textoDaCelula(celula).trim() !== ''

export async function lerPlanilhaDeBens(arquivo: File): Promise<PlanilhaDeBens> {
  const { linhas: todas } = await lerPlanilha(arquivo)
  // O título do relatório, por cima da tabela, ocupa uma célula só.
  const comDoisTitulos = todas.findIndex(linha => linha.filter(escrita).length > 1)
  // With no row of two filled cells, the first row with anything in it is the header. A blank
  // sheet gives -1, hence no columns and no rows.
  const lugar = comDoisTitulos < 0 ? todas.findIndex(linha => linha.some(escrita)) : comDoisTitulos
  // Index 4 becomes number 5, and skipped blank rows leave gaps in the numbering.
  const numeros = todas.flatMap((linha, i) => (i > lugar && linha.some(escrita) ? [i + 1] : []))
  const linhas = numeros.map(numero => todas[numero - 1]!)
  // A header of 3 cells over a row of 5 gives five columns, the last two without a header.
  const largura = Math.max(0, ...[todas[lugar] ?? [], ...linhas.slice(0, LINHAS_COM_AMOSTRAS)].map(l => l.length))
  const colunas = Array.from({ length: largura }, (_, indice) => ({
    indice,
    cabecalho: textoDaCelula(todas[lugar]?.[indice] ?? '').trim(),
    amostras: linhas.slice(0, LINHAS_COM_AMOSTRAS).map(linha => linha[indice] ?? ''),
  }))
  return { arquivo: arquivo.name, colunas, linhas, numeros }
}

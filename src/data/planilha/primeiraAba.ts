import { type CellObject, type ParsingOptions, read, SSF, type WorkBook } from '@e965/xlsx'
import { decodificarTexto } from '../arquivos/decodificarTexto'
import { somaDe } from '../empresa/somaDe'
import type { Celula } from './celula'
import { celulasDoOds } from './celulasDoOds'
import { arrumarAspas, separadorDoCsv } from './textoDoCsv'

export interface PrimeiraAba {
  nomeAba: string
  /** Os nomes de todas as abas do arquivo. */
  abas: string[]
  /** Todas, também as vazias: a de lugar 0 é a linha 1 da planilha. Datas vêm em dd/mm/aaaa. */
  linhas: Celula[][]
}

const doisDigitos = (n: number) => String(n).padStart(2, '0')

/** O arquivo guarda um número e um formato, que pode ser o americano: 3/15/24 não se lê como dia e mês. */
function textoDaData(valor: number, date1904: boolean): string {
  const { y, m, d, H, M } = SSF.parse_date_code(valor, { date1904 })
  const hora = `${doisDigitos(H)}:${doisDigitos(M)}`
  if (valor < 1) return hora
  const dia = `${doisDigitos(d)}/${doisDigitos(m)}/${y}`
  return H || M ? `${dia} ${hora}` : dia
}

const LITERAIS = /"[^"]*"|\\.|\[[^\]]*\]|[_*]./g

/** Uma máscara de matrícula ou de CPF põe zeros e pontos que não estão no número; uma quantia vale pelo número. */
const ehMascara = (formato: string) => formato !== 'General' && !/[.,%E]/.test(formato.replace(LITERAIS, ''))

/** Num CSV, ="00123" é o jeito de guardar os zeros da frente: a planilha mostra só o que está entre as aspas. */
const semAFormulaDoTexto = (texto: string) => texto.replace(/^="([^"]*)"$/, '$1')

function lerCelula(celula: CellObject | undefined, date1904: boolean): Celula {
  if (!celula || celula.v === undefined || celula.t === 'e') return ''
  const { v: valor, w: escrito, z } = celula
  if (typeof valor !== 'number') return semAFormulaDoTexto(String(valor))
  const formato = String(z ?? 'General')
  // Uma duração de mais de um dia, como 30:00, não é uma data de 1900.
  if (valor >= 1 && escrito && /\[h+\]/i.test(formato)) return escrito
  if (SSF.is_date(formato)) return textoDaData(valor, date1904)
  return escrito && Number.isInteger(valor) && ehMascara(formato) ? escrito : valor
}

/** A data fica no número que o arquivo guarda, e uma fórmula com erro não passa por célula vazia. */
function celulaCrua(celula: CellObject | undefined): Celula {
  if (celula?.t === 'e') return celula.w ?? '#ERRO'
  return typeof celula?.v === 'number' ? celula.v : semAFormulaDoTexto(String(celula?.v ?? ''))
}

const COMECO_DE_PLANILHA: readonly (readonly number[])[] = [
  [0x50, 0x4b], // xlsx e ods
  [0xd0, 0xcf], // xls
  [0x09], // xls de programas muito antigos
]

// O fim de arquivo dos programas de DOS (0x1a) é o único sinal de controle que se acha num texto.
const ehSinalDeControle = (byte: number) => byte < 9 || (byte > 13 && byte < 32 && byte !== 0x1a)

/** A última linha que um programa de planilhas escreve. Um arquivo pequeno pode dizer que tem uma muito depois. */
const ULTIMA_LINHA = 1_048_576
const CELULAS_DEMAIS = 'A planilha tem células demais.'
const MAIS_CELULAS = 20_000_000
/** Estas ocupam muito mais, e um .ods com tantas por extenso já não se abria. */
const MAIS_CELULAS_DO_ODS = 5_000_000

/** CSV e tabelas salvas como texto. */
function textoDoArquivo(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  // Um PDF ou uma foto com o nome trocado se leria como uma coluna de letras soltas.
  if (bytes.some(ehSinalDeControle)) throw new Error('O arquivo não é uma planilha nem um texto.')
  return decodificarTexto(bytes)
}

function lerBinario(bytes: Uint8Array, opcoes: ParsingOptions): WorkBook {
  // Antes de abrir: depois, já a memória estava cheia.
  if (bytes[0] === 0x50 && celulasDoOds(bytes) > MAIS_CELULAS_DO_ODS) throw new Error(CELULAS_DEMAIS)
  return read(bytes, { ...opcoes, sheetRows: ULTIMA_LINHA, type: 'array' })
}

function lerTexto(texto: string, opcoes: ParsingOptions): WorkBook {
  const separador = separadorDoCsv(texto)
  // Um relógio ou um programa de folha escreve quantas linhas tiver, e nenhuma se deixa de fora.
  const sheetRows = Math.max(ULTIMA_LINHA, texto.split(/\r\n?|\n/).length)
  return read(arrumarAspas(texto, separador), { ...opcoes, sheetRows, type: 'string', FS: separador })
}

export function lerPrimeiraAba(conteudo: ArrayBuffer, cruas = false): PrimeiraAba {
  const bytes = new Uint8Array(conteudo)
  const ehBinario = COMECO_DE_PLANILHA.some(comeco => comeco.every((byte, i) => bytes[i] === byte))
  const opcoes = { dense: true, sheets: 0, cellNF: true, cellFormula: false, cellHTML: false, raw: true }
  const livro = ehBinario ? lerBinario(bytes, opcoes) : lerTexto(textoDoArquivo(bytes), opcoes)
  const nomeAba = livro.SheetNames[0] ?? ''
  const celulas = livro.Sheets[nomeAba]?.['!data'] ?? []
  if (somaDe(celulas, linha => linha.length) > MAIS_CELULAS) throw new Error(CELULAS_DEMAIS)
  const date1904 = livro.Workbook?.WBProps?.date1904 === true
  return {
    nomeAba,
    abas: livro.SheetNames,
    linhas: Array.from(celulas, linha =>
      Array.from(linha ?? [], celula => (cruas ? celulaCrua(celula) : lerCelula(celula, date1904))),
    ),
  }
}

/*
 * Builds a whole ZIP in memory, storing contents uncompressed. Each entry gets a unique name, then
 * a local header and its bytes in the body, plus a matching index record holding the offset of
 * that header. The body, the index and the closing record are joined at the end, in that order,
 * because the offsets count from the start of the file.
 */
import { nomeSeguroDeArquivo } from './nomes'

export interface EntradaDoZip {
  nome: string
  conteudo: string | Uint8Array
}

const VERSAO = 20
const NOMES_EM_UTF8 = 0x0800
/** 01/01/2026 à maneira do DOS: com a data fixa, os mesmos arquivos dão sempre os mesmos bytes. */
const DATA = 23585

const TABELA_DO_CRC = Uint32Array.from({ length: 256 }, (_, byte) => {
  let resto = byte
  for (let bit = 0; bit < 8; bit++) resto = resto & 1 ? 0xedb88320 ^ (resto >>> 1) : resto >>> 1
  return resto
})

/**
 * The accumulator starts with all bits set and is inverted at the end; ">>> 0" turns the signed
 * result into an unsigned one. Empty content gives 0.
 */
const crc32 = (bytes: Uint8Array) =>
  ~bytes.reduce((crc, byte) => TABELA_DO_CRC[(crc ^ byte) & 0xff]! ^ (crc >>> 8), -1) >>> 0

const de16 = (...numeros: number[]) => numeros.flatMap(n => [n & 0xff, (n >>> 8) & 0xff])
const de32 = (...numeros: number[]) => numeros.flatMap(n => de16(n, n >>> 16))

const emBytes = (conteudo: string | Uint8Array) =>
  typeof conteudo === 'string' ? new TextEncoder().encode(conteudo) : conteudo

const tamanhoDe = (partes: readonly ArrayLike<number>[]) => partes.reduce((soma, { length }) => soma + length, 0)

/**
 * A name that is empty or only dots becomes "arquivo". The number is always added to the cleaned
 * name, so repeats give "a_2.csv", then "a_3.csv", not "a_2_3.csv".
 */
function nomeLivre(nome: string, usados: Set<string>): string {
  const limpo = nomeSeguroDeArquivo(nome).replace(/^\.*$/, 'arquivo')
  let livre = limpo
  for (let n = 2; usados.has(livre); n++) livre = limpo.replace(/(\.[^.]*)?$/, `_${n}$1`)
  usados.add(livre)
  return livre
}

/** Sem compressão e sem pastas. */
export function montarZip(entradas: readonly EntradaDoZip[]): Uint8Array {
  const usados = new Set<string>()
  const corpo: ArrayLike<number>[] = []
  const indice: number[][] = []
  let posicao = 0
  for (const entrada of entradas) {
    const nome = emBytes(nomeLivre(entrada.nome, usados))
    const bytes = emBytes(entrada.conteudo)
    const comum = [
      ...de16(VERSAO, NOMES_EM_UTF8, 0, 0, DATA),
      ...de32(crc32(bytes), bytes.length, bytes.length),
      ...de16(nome.length, 0),
    ]
    const cabecalho = [...de32(0x04034b50), ...comum, ...nome]
    corpo.push(cabecalho, bytes)
    indice.push([...de32(0x02014b50), ...de16(VERSAO), ...comum, ...de16(0, 0, 0), ...de32(0, posicao), ...nome])
    // Must come after the index record, which needs the offset where this entry began.
    posicao += cabecalho.length + bytes.length
  }
  const fim = [
    ...de32(0x06054b50),
    ...de16(0, 0, entradas.length, entradas.length),
    ...de32(tamanhoDe(indice), posicao),
    ...de16(0),
  ]
  const partes = [...corpo, ...indice, fim]
  const zip = new Uint8Array(tamanhoDe(partes))
  let escritos = 0
  for (const parte of partes) {
    zip.set(parte, escritos)
    escritos += parte.length
  }
  return zip
}

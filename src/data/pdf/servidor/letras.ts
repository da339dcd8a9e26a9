import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import type { PDF } from '@libpdf/core'

/** As fontes que todo leitor já tem perdem letras: "Šimić" sairia "Šimi". */
const ARQUIVOS = {
  comum: 'dejavu-fonts-ttf/ttf/DejaVuSansCondensed.ttf',
  forte: 'dejavu-fonts-ttf/ttf/DejaVuSansCondensed-Bold.ttf',
  aMao: '@fontsource-variable/dancing-script/files/dancing-script-latin-wght-normal.woff2',
} as const

export type Letra = ReturnType<PDF['embedFont']>
export type Letras = Record<keyof typeof ARQUIVOS, Letra>

const achar = createRequire(import.meta.url)

async function lerFonte(arquivo: string): Promise<Uint8Array> {
  const bytes = await readFile(achar.resolve(arquivo))
  if (!arquivo.endsWith('.woff2')) return bytes
  const { decompress } = achar('wawoff2') as { decompress: (bytes: Uint8Array) => Promise<Uint8Array> }
  return decompress(bytes)
}

let lidas: Promise<Record<keyof typeof ARQUIVOS, Uint8Array>> | undefined

async function lerFontes() {
  const [comum, forte, aMao] = await Promise.all([ARQUIVOS.comum, ARQUIVOS.forte, ARQUIVOS.aMao].map(lerFonte))
  return { comum: comum!, forte: forte!, aMao: aMao! }
}

/** Cada letra só entra no documento, e só se lê, quando alguma palavra a usa. */
export async function porLetras(pdf: PDF): Promise<Letras> {
  lidas ??= lerFontes()
  const bytes = await lidas
  const postas: Partial<Letras> = {}
  const por = (nome: keyof Letras): Letra => {
    postas[nome] ??= pdf.embedFont(bytes[nome])
    return postas[nome]
  }
  return {
    get comum() {
      return por('comum')
    },
    get forte() {
      return por('forte')
    },
    get aMao() {
      return por('aMao')
    },
  }
}

/** O que a fonte não sabe escrever aparece como falta, e não some. */
export const queSeEscreve = (letra: Letra, texto: string): string =>
  [...texto.normalize('NFC').replace(/[\p{Cc}\p{Cf}\p{Zl}\p{Zp}]/gu, ' ')]
    .map(c => (letra.canEncode(c) ? c : '?'))
    .join('')

/** O nome digitado vai na letra de quem assina à mão, se ela tem todas as letras dele. */
export const letraDoNome = ({ aMao, comum }: Letras, nome: string): Letra =>
  aMao.canEncode(nome.normalize('NFC')) ? aMao : comum

/** O maior tamanho, até `maximo`, em que o texto cabe na largura. */
export const tamanhoQueCabe = (letra: Letra, texto: string, largura: number, maximo: number): number =>
  Math.min(maximo, (largura / Math.max(letra.getTextWidth(texto, 100), 1)) * 100)

/** As linhas de um texto numa largura; uma palavra maior do que ela parte-se no meio. */
export const emLinhas = (letra: Letra, texto: string, tamanho: number, largura: number): string[] =>
  texto.split(/\r\n?|\n/).flatMap(paragrafo => linhasDoParagrafo(letra, paragrafo, tamanho, largura))

function linhasDoParagrafo(letra: Letra, texto: string, tamanho: number, largura: number): string[] {
  const cabe = (linha: string) => letra.getTextWidth(linha, tamanho) <= largura
  const linhas: string[] = []
  let atual = ''
  for (const palavra of queSeEscreve(letra, texto).split(/\s+/).filter(Boolean)) {
    if (atual && cabe(`${atual} ${palavra}`)) {
      atual += ` ${palavra}`
      continue
    }
    if (atual) linhas.push(atual)
    atual = ''
    for (const c of palavra) {
      if (atual && !cabe(atual + c)) {
        linhas.push(atual)
        atual = ''
      }
      atual += c
    }
  }
  return atual ? [...linhas, atual] : linhas
}

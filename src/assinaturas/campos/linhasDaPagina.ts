/** Seis números: uma transformação do plano. */
type Matriz = readonly number[]

/** Um trecho de texto, como o leitor de PDF o dá. */
export interface ItemDeTexto {
  str: string
  transform: Matriz
  width: number
  height: number
}

/** A página como se vê: o tamanho, e a passagem das medidas do PDF para ela. */
export interface VistaDaPagina {
  w: number
  h: number
  transform: Matriz
}

export interface TextoDaPagina {
  /** A partir de 1. */
  pagina: number
  itens: readonly ItemDeTexto[]
  vista: VistaDaPagina
}

export interface Letra {
  c: string
  x0: number
  x1: number
  topo: number
  base: number
}

/** Nas medidas da vista, de cima para baixo. */
export interface LinhaDaPagina {
  texto: string
  letras: Letra[]
  base: number
  alt: number
  topo: number
}

const temTamanho = ({ w, h }: VistaDaPagina): boolean => w > 0 && h > 0
export const naoEhEspaco = ({ c }: Letra): boolean => c.trim() !== ''
export const textoDasLetras = (letras: readonly Letra[]): string => letras.map(({ c }) => c).join('')

function compor(a: Matriz, b: Matriz): number[] {
  const [a0 = 1, a1 = 0, a2 = 0, a3 = 1, a4 = 0, a5 = 0] = a
  const [b0 = 1, b1 = 0, b2 = 0, b3 = 1, b4 = 0, b5 = 0] = b
  return [
    a0 * b0 + a2 * b1,
    a1 * b0 + a3 * b1,
    a0 * b2 + a2 * b3,
    a1 * b2 + a3 * b3,
    a0 * b4 + a2 * b5 + a4,
    a1 * b4 + a3 * b5 + a5,
  ]
}

/** O PDF parte uma palavra em vários trechos; as linhas juntam os que estão na mesma altura, na ordem em que vêm. */
export function linhasDaPagina(itens: readonly ItemDeTexto[], vista: VistaDaPagina): LinhaDaPagina[] {
  if (!temTamanho(vista)) return []
  const escala = Math.hypot(vista.transform[0] ?? 1, vista.transform[1] ?? 0) || 1
  const linhas: LinhaDaPagina[] = []
  for (const { str, transform, width, height } of itens) {
    if (!str || !(transform?.length >= 6)) continue
    const lugar = compor(vista.transform, transform)
    if (!lugar.every(Number.isFinite)) continue
    const [, , inclinacao = 0, altura = 0, esquerda = 0, base = 0] = lugar
    const alt = Math.hypot(inclinacao, altura) || height * escala || 1
    const topo = base - alt

    let linha = linhas.at(-1)
    if (!linha || Math.abs(linha.base - base) > Math.max(linha.alt, alt) / 2) {
      linha = { texto: '', letras: [], base, alt, topo }
      linhas.push(linha)
    }
    const caracteres = [...str]
    const largura = (Math.max(width || 0, 0) * escala) / caracteres.length
    linha.letras.push(
      ...caracteres.map((c, k) => ({ c, x0: esquerda + k * largura, x1: esquerda + (k + 1) * largura, topo, base })),
    )
    linha.texto += str
    linha.alt = Math.max(linha.alt, alt)
    linha.topo = Math.min(linha.topo, topo)
  }
  return linhas
}

export interface Achado {
  casa: RegExpExecArray
  /** Posições nas letras; `fim` já é a seguinte. */
  inicio: number
  fim: number
}

/** Onde o padrão (com "g") casa nas letras: um emoji é uma letra só, mas conta por dois no texto. */
export function acharNasLetras(letras: readonly Letra[], padrao: RegExp): Achado[] {
  const texto = textoDasLetras(letras)
  return [...texto.matchAll(padrao)].map(casa => {
    const inicio = [...texto.slice(0, casa.index)].length
    return { casa, inicio, fim: inicio + [...casa[0]].length }
  })
}

type Trio = [number, number, number]

const COR = /^#[0-9a-f]{6}$/i

export const ehCorDaMarca = (valor: unknown): valor is string => typeof valor === 'string' && COR.test(valor)

/** Também "#ABC", e com espaços em volta; nulo para o que não é uma cor. */
export function normalizarCor(valor: unknown): string | null {
  const cor = typeof valor === 'string' ? valor.trim().toLowerCase() : ''
  if (/^#[0-9a-f]{3}$/.test(cor)) return cor.replace(/[0-9a-f]/g, '$&$&')
  return ehCorDaMarca(cor) ? cor : null
}

const paraLinear = (c: number) => (c <= 0.04045 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4)
const deLinear = (c: number) => (c <= 0.0031308 ? c * 12.92 : 1.055 * c ** (1 / 2.4) - 0.055)

const linearDoHex = (cor: string): Trio =>
  [1, 3, 5].map(i => paraLinear(Number.parseInt(cor.slice(i, i + 2), 16) / 255)) as Trio

/** Claridade (0 a 1), croma e matiz em graus. */
export function hexParaOklch(cor: string): Trio {
  const [r, g, b] = linearDoHex(cor)
  const l = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b)
  const m = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b)
  const s = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b)
  const claridade = 0.2104542553 * l + 0.793617785 * m - 0.0040720468 * s
  const eixoA = 1.9779984951 * l - 2.428592205 * m + 0.4505937099 * s
  const eixoB = 0.0259040371 * l + 0.7827717662 * m - 0.808675766 * s
  const matiz = (Math.atan2(eixoB, eixoA) * 180) / Math.PI
  return [claridade, Math.hypot(eixoA, eixoB), matiz < 0 ? matiz + 360 : matiz]
}

function oklchParaRgbLinear(claridade: number, croma: number, matiz: number): Trio {
  const angulo = (matiz * Math.PI) / 180
  const a = croma * Math.cos(angulo)
  const b = croma * Math.sin(angulo)
  const l = (claridade + 0.3963377774 * a + 0.2158037573 * b) ** 3
  const m = (claridade - 0.1055613458 * a - 0.0638541728 * b) ** 3
  const s = (claridade - 0.0894841775 * a - 1.291485548 * b) ** 3
  return [
    4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s,
    -1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s,
    -0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s,
  ]
}

const FOLGA = 1e-4
const cabeNaTela = (rgb: Trio) => rgb.every(c => c >= -FOLGA && c <= 1 + FOLGA)

/** A cor que a tela não mostra perde croma até caber: a claridade, de que depende o contraste, fica. */
export function oklchParaHex(claridade: number, croma: number, matiz: number): string {
  let rgb = oklchParaRgbLinear(claridade, croma, matiz)
  if (!cabeNaTela(rgb)) {
    let cabe = 0
    let passa = croma
    for (let i = 0; i < 20; i++) {
      const meio = (cabe + passa) / 2
      if (cabeNaTela(oklchParaRgbLinear(claridade, meio, matiz))) cabe = meio
      else passa = meio
    }
    rgb = oklchParaRgbLinear(claridade, cabe, matiz)
  }
  return `#${rgb.map(paraDoisDigitos).join('')}`
}

const paraDoisDigitos = (linear: number): string =>
  Math.round(255 * deLinear(Math.min(1, Math.max(0, linear))))
    .toString(16)
    .padStart(2, '0')

/** De 0 (preto) a 1 (branco), pela WCAG 2. */
export function luminancia(cor: string): number {
  const [r, g, b] = linearDoHex(cor)
  return 0.2126 * r + 0.7152 * g + 0.0722 * b
}

/** De 1 (iguais) a 21 (preto no branco), pela WCAG 2. */
export function contrasteEntreCores(a: string, b: string): number {
  const [escura, clara] = [luminancia(a), luminancia(b)].sort((x, y) => x - y) as [number, number]
  return (clara + 0.05) / (escura + 0.05)
}

/** A cor que fica a essa fração (de 0 a 1) do caminho de uma à outra. */
export const misturarCores = (a: string, b: string, fracao: number): string =>
  `#${[1, 3, 5]
    .map(i => {
      const [de, ate] = [a, b].map(cor => Number.parseInt(cor.slice(i, i + 2), 16)) as [number, number]
      return Math.round(de + (ate - de) * fracao)
        .toString(16)
        .padStart(2, '0')
    })
    .join('')}`

/** Se por cima dela se lê melhor a letra preta do que a branca. */
export const corClara = (cor: string): boolean =>
  contrasteEntreCores(cor, '#000000') > contrasteEntreCores(cor, '#ffffff')

const BRANCO = '#ffffff'
const PRETO = '#000000'
const TINTA = '#0f172a'

/** A letra que mais se lê sobre um fundo desta cor. */
export const legivelSobre = (fundo: string): string =>
  contrasteEntreCores(fundo, BRANCO) >= contrasteEntreCores(fundo, TINTA) ? BRANCO : TINTA

/** A cor, clareada ou escurecida só o bastante para se ver sobre o fundo. */
export function corComContraste(cor: string, fundo: string, minimo = 3): string {
  const lida = normalizarCor(cor)
  const atras = normalizarCor(fundo)
  if (!lida || !atras) return cor
  const alvo = corClara(atras) ? PRETO : BRANCO
  for (let passo = 0; passo <= 20; passo++) {
    const tentativa = misturarCores(lida, alvo, passo / 20)
    if (contrasteEntreCores(tentativa, atras) >= minimo) return tentativa
  }
  return alvo
}

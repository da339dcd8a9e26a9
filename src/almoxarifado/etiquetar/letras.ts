/** Um ponto tipográfico, em milímetros. */
export const MM_POR_PONTO = 0.3528

const TROCAS: readonly [RegExp, string][] = [
  [/[\u2018\u2019]/g, "'"],
  [/[\u201C\u201D]/g, '"'],
  [/[\u2013\u2014]/g, '-'],
  [/\u2026/g, '...'],
  [/[^\s\u0020-\u00FF]/g, ''],
  [/\s+/g, ' '],
]

/** As letras que a fonte do PDF tem. */
export const textoParaEtiqueta = (texto: string | null | undefined): string =>
  TROCAS.reduce((ate, [de, para]) => ate.replace(de, para), (texto ?? '').normalize('NFC')).trim()

// As larguras da Helvetica, do espaço ao til, em centésimos do corpo da letra.
const NORMAL =
  '28 28 35 55 55 89 66 19 33 33 39 58 28 33 28 28 55 55 55 55 55 55 55 55 55 55 28 28 58 58 58 55 101 66 66 72 72 66 61 78 72 28 50 66 55 83 72 78 66 78 72 66 61 72 66 94 66 66 61 28 28 28 47 55 33 55 55 50 55 55 28 55 55 22 22 50 22 83 55 55 55 55 33 50 28 55 50 72 50 50 50 33 26 33 58'
const NEGRITO =
  '28 33 47 55 55 89 72 24 33 33 39 58 28 33 28 28 55 55 55 55 55 55 55 55 55 55 33 33 58 58 58 61 97 72 72 72 72 66 61 78 72 28 55 72 61 83 72 78 66 78 72 66 61 72 66 94 66 66 61 33 28 33 58 55 33 55 61 55 61 55 33 61 61 28 28 55 28 89 61 61 61 61 39 55 33 61 55 78 55 55 50 39 28 39 58'
const emNumeros = (larguras: string): readonly number[] => larguras.split(' ').map(Number)
const LARGURAS = { normal: emNumeros(NORMAL), negrito: emNumeros(NEGRITO) }
const LARGURA_DAS_OUTRAS = 60

/** Quanto o texto ocupa, em milímetros, sem esperar pelo gerador de PDF: a prévia muda a cada tecla. */
export function larguraDoTexto(texto: string, pt: number, negrito: boolean): number {
  const larguras = LARGURAS[negrito ? 'negrito' : 'normal']
  // A letra com acento tem a largura da letra sem ele.
  const letras = texto.normalize('NFD').replace(/\p{M}/gu, '')
  const centesimos = Array.from(letras, letra => larguras[letra.charCodeAt(0) - 32] ?? LARGURA_DAS_OUTRAS)
  return (centesimos.reduce((soma, largura) => soma + largura, 0) / 100) * pt * MM_POR_PONTO
}

/** O texto inteiro, se couber; senão o começo dele e reticências. */
export function encurtarTexto(texto: string, largura: number, pt: number, negrito: boolean): string {
  if (larguraDoTexto(texto, pt, negrito) <= largura) return texto
  let curto = texto
  while (curto.length > 1 && larguraDoTexto(`${curto}...`, pt, negrito) > largura) curto = curto.slice(0, -1)
  return `${curto.trimEnd()}...`
}

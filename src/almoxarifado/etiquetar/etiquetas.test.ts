/*
 * Checks labels from the data to the PDF: places on the sheet, lists of labels, text that must
 * fit, Code 128 symbols, the layout of an asset label and the refusals. Expected values are mostly
 * worked out by hand, while the layout is checked by relations, such as the QR ending above the
 * bars. PDFs are judged by their number of pages.
 */
import { expect, test, vi } from 'vitest'
import type { Ativo } from '../tipos'
import { barrasDoCodigo, codigo128 } from './codigo128'
import { desenharEtiqueta, linhasDaEtiqueta, type OpcoesDaEtiqueta } from './desenharEtiqueta'
import { montarEtiquetas } from './etiquetasDeItem'
import { prepararEtiquetas } from './imprimirEtiquetas'
import { encurtarTexto, larguraDoTexto, textoParaEtiqueta } from './letras'
import { folhasNecessarias, modeloDeEtiqueta, posicaoDaEtiqueta, rolo } from './modelosDeEtiqueta'
import { pdfDasEtiquetas } from './pdfDasEtiquetas'
import { gerarPdfDeEtiquetas } from './pdfDasEtiquetasDeItem'

// Code that reads `location.origin` gets a fixed value, whatever the test environment offers.
vi.stubGlobal('location', { origin: 'https://casa.example' })

/**
 * The positions tested below show a sheet of 30 places in 3 columns.
 */
const carta = modeloDeEtiqueta('pimaco6180')
const termica = modeloDeEtiqueta('termica5030')

// Starting at 20 skips 19 places: 19 + 45 = 64, which needs 3 sheets of 30. A start past the end,
// 31, adds no sheet, and no labels means no sheets.
test.each([
  [45, 1, 2],
  [45, 20, 3],
  [1, 31, 1],
  [0, 5, 0],
])('%d etiquetas a partir da %d pedem %d folhas', (quantas, primeira, folhas) =>
  expect(folhasNecessarias(carta, quantas, primeira)).toBe(folhas),
)

// Position 20 is 19 places in, and 19 = 6 × 3 + 1: one column across, six rows down. A start of
// 2.7 counts as 2, and 0 counts as 1. Index 30 is the first place of the second page.
test.each([
  [20, 0, { pagina: 0, x: 4.8 + 66.7 + 3.2, y: 12.7 + 6 * 25.4 }],
  [2.7, 0, { pagina: 0, x: 4.8 + 66.7 + 3.2, y: 12.7 }],
  [0, 30, { pagina: 1, x: 4.8, y: 12.7 }],
])('começando na %d, a etiqueta %d fica em %o', (primeira, indice, lugar) => {
  const { pagina, x, y } = posicaoDaEtiqueta(carta, indice, primeira)
  // Compared as text with two decimals, so floating-point noise in the sums does not matter.
  expect({ pagina, x: x.toFixed(2), y: y.toFixed(2) }).toEqual({
    pagina: lugar.pagina,
    x: lugar.x.toFixed(2),
    y: lugar.y.toFixed(2),
  })
})

test('uma por tamanho, na ordem da grade, com as cópias juntas', () => {
  const itens = [
    { id: 'a', nome: 'Camisa', grade: ['P', '', 'G'] },
    { id: 'b', nome: 'Balde', codigo: 'L1' },
  ]
  const tamanhos = (copias: number) =>
    montarEtiquetas(itens, { copias, modo: 'tamanho', local: null }).map(({ tamanho }) => tamanho)
  // The empty size gives no label, and the item without a grid gives one per copy with a null
  // size.
  expect(tamanhos(2)).toEqual(['P', 'P', 'G', 'G', null, null])
  // Copies are held between 1 and 100. There are 3 different labels here, so 0 gives 3 and 250
  // gives 300.
  expect(tamanhos(0)).toHaveLength(3)
  expect(tamanhos(250)).toHaveLength(300)
})

test('o que a fonte do papel não tem sai do texto, e o que não cabe termina em reticências', () => {
  expect(textoParaEtiqueta(' “Luva” — d’água\n👍 ')).toBe('"Luva" - d\'água')
  const curto = encurtarTexto('Lavadora de alta pressão', 20, 8, true)
  // The text must be cut and marked, and the next check includes the dots in the width.
  expect(curto).toMatch(/^Lavadora.*\.\.\.$/)
  expect(larguraDoTexto(curto, 8, true)).toBeLessThanOrEqual(20)
})

/**
 * Counts page objects in the raw file; the end of the pattern leaves out `/Type /Pages`, the page
 * tree. Decoding as latin1 gives one character per byte, so binary content does no harm.
 */
const paginas = (pdf: ArrayBuffer) => new TextDecoder('latin1').decode(pdf).match(/\/Type \/Page\b(?!s)/g)?.length

test('o PDF do rolo tem uma página por etiqueta; o da folha, as que a posição pede', async () => {
  const etiquetas = montarEtiquetas(
    [{ id: 'a', nome: 'Um nome comprido que precisa de três linhas para caber', codigo: 'EPI-000123', grade: ['GG'] }],
    { copias: 12, modo: 'tamanho', local: 'Almoxarifado central' },
  )
  // A roll ignores the starting position: 12 labels give 12 pages even from 5.
  expect(paginas(await gerarPdfDeEtiquetas(etiquetas, termica, 5))).toBe(12)
  // On the sheet, 19 skipped places and 12 labels make 31, one more than a page holds.
  expect(paginas(await gerarPdfDeEtiquetas(etiquetas, carta, 20))).toBe(2)
  await expect(gerarPdfDeEtiquetas([], carta, 1)).rejects.toThrow('Nenhuma etiqueta para imprimir.')
})

// Começo em B, 104; em C, 105. Passar para B, 100; para C, 99.
test.each([
  ['12345678', [105, 12, 34, 56, 78]],
  ['AB1234', [104, 33, 34, 99, 12, 34]],
  ['AB12345', [104, 33, 34, 17, 99, 23, 45]],
  ['1234AB', [105, 12, 34, 100, 33, 34]],
  ['A123', [104, 33, 17, 18, 19]],
  ['Ção', [104, 35, 65, 79]],
])('as barras de %s', (texto, simbolos) => expect(codigo128(texto).slice(0, -2)).toEqual(simbolos))

test('o código termina pela soma e pela parada, e sem texto não há barras', () => {
  // 104 + 1×33 + 2×17, no resto por 103.
  expect(codigo128('A1')).toEqual([104, 33, 17, 68, 106])
  // Start, 'A', '1' and the check symbol take 11 modules each, and the stop takes 13.
  expect(barrasDoCodigo(codigo128('A1')).modulos).toBe(4 * 11 + 13)
  expect(codigo128('日本')).toEqual([])
})

/**
 * Chosen to reach the fallbacks: no serial number, so the IMEI is used; a client whose name is not
 * found; and a person as holder, so there is no place to print.
 */
const RADIO: Ativo = {
  id: 'r1',
  patrimonio: 'PAT-0001',
  categoria: 'Rádio HT',
  marca: 'Baofeng',
  imei: '35',
  propriedade: 'cliente',
  clienteProprietarioId: 'c9',
  posseTipo: 'pessoa',
  posseNome: 'Ana',
}
/**
 * The fields are out of label order and the phrase has spaces around it, so the test below also
 * proves the ordering and the trimming.
 */
const opcoes: OpcoesDaEtiqueta = {
  campos: ['dono', 'posto', 'serie', 'modelo', 'tipo', 'empresa'],
  conteudo: 'ambos',
  fraseLivre: ' Ligue 0800 ',
  empresa: 'Atalaia',
  nomeDoCliente: () => undefined,
}

test('as linhas seguem a ordem da etiqueta, e a pessoa que tem o bem não sai nela', () =>
  expect(linhasDaEtiqueta(RADIO, opcoes).map(({ texto }) => texto)).toEqual([
    'PAT-0001',
    'Rádio HT',
    'Baofeng',
    'IMEI 35',
    'Propriedade do cliente',
    'Atalaia',
    'Ligue 0800',
  ]))

test('numa etiqueta de 50 × 30, tudo fica dentro dela e nada se cobre', () => {
  const { desenho } = desenharEtiqueta(RADIO, { largura: 50, altura: 30 }, opcoes)
  const { qr, barras, textos } = desenho!
  // The margin is 7% of the shorter side, 30 mm.
  expect(qr!.x).toBeCloseTo(2.1)
  expect(qr!.y + qr!.lado).toBeLessThanOrEqual(barras!.y)
  // The tiny term absorbs floating-point error, not a real overlap.
  expect(barras!.y + barras!.altura).toBeLessThanOrEqual(30 - 2.1 + 1e-9)
  expect(textos[0]!.x).toBeGreaterThan(qr!.x + qr!.lado)
  for (const { x, y, texto, pt, negrito } of textos) {
    expect(y).toBeLessThan(barras!.y)
    // Measures each line at its final size, so both the shrinking of the number and the shortening
    // of the others are covered.
    expect(x + larguraDoTexto(texto, pt, negrito)).toBeLessThanOrEqual(50 - 2.1 + 0.01)
  }
})

test('o bem sem número só tem QR; pedir etiquetas demais é recusado antes de gerar', async () => {
  const semNumero = { ...RADIO, patrimonio: '' }
  const so = (conteudo: 'qr' | 'barras') => ({ ...opcoes, conteudo })
  // With a single asset, the reason given by its drawing becomes the problem of the whole request.
  expect(prepararEtiquetas([semNumero], termica, 1, so('barras')).problema).toBe(
    'Este bem não tem número de patrimônio para virar código de barras. Use só o QR.',
  )
  const { desenhadas, problema } = prepararEtiquetas([semNumero], termica, 1, so('qr'))
  expect(problema).toBeNull()
  expect(paginas(await pdfDasEtiquetas([desenhadas[0]!.desenho], rolo(50, 30), 1))).toBe(1)

  const muitos = (n: number) => Array.from({ length: n }, () => RADIO)
  // Copies count towards the limit: 750 × 2 = 1,500 still passes, and 751 × 2 = 1,502 is refused.
  expect(prepararEtiquetas(muitos(750), termica, 2, opcoes).problema).toBeNull()
  expect(prepararEtiquetas(muitos(751), termica, 2, opcoes).problema).toBe(
    'São 1.502 etiquetas. Imprima em partes de até 1.500.',
  )
  expect(prepararEtiquetas([], termica, 1, opcoes).problema).toBe('Escolha pelo menos um bem.')
  expect(prepararEtiquetas([RADIO], null, 1, opcoes).problema).toBe('Confira a largura e a altura da etiqueta.')
})

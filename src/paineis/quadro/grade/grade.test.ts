/*
 * Covers the placing of cards on both surfaces: the cell grid of the television and the
 * pixel-height stacking of the home screen. Layouts are written and compared as short strings such
 * as 'a 0,0 4x2', so a failure reads as a picture of the wall. The television cases run from
 * restoring a saved layout through moving, resizing and adding to filling holes, paging and pixel
 * geometry.
 */
import { expect, test } from 'vitest'
import type { FormatoDoCartao } from '../cartao'
import type { PosicaoNaParede } from '../tipos'
import { ENTRE_CARTOES_PX, encaixar, LINHA_PX } from './encaixar'
import {
  adicionarPeca,
  arranjoPronto,
  fundoDoLayout,
  layoutDaTv,
  montarLayout,
  moverPeca,
  preencherBuracos,
  redimensionarPeca,
} from './gradeDaTv'
import { geometriaDoBloco, metricasDaGrade } from './metricas'
import { paginar } from './paginar'

/** "a 0,0 4x2": coluna, linha, largura e altura. */
const grade = (...pecas: string[]): PosicaoNaParede[] =>
  pecas.map(peca => {
    // Splits at the space, the comma and the 'x', so 'a 0,0 4x2' gives the id and four numbers. An
    // id must therefore contain none of these characters.
    const [id, ...numeros] = peca.split(/[ ,x]/)
    const [x, y, w, h] = numeros.map(Number) as [number, number, number, number]
    return { id: id!, x, y, w, h }
  })
const emTexto = (layout: readonly PosicaoNaParede[]) => layout.map(({ id, x, y, w, h }) => `${id} ${x},${y} ${w}x${h}`)
/**
 * One block per character, so a repeated letter makes a duplicate id.
 */
const blocos = (ids: string, formato: FormatoDoCartao = 'lista') => [...ids].map(id => ({ id, formato }))

test('o que foi guardado fica no lugar; o que não cabe ali vai para o primeiro livre, e o cartão novo também', () => {
  // The list mixes an overlap, a repeated id, an unknown id, a piece past the right edge and
  // entries that are not pieces at all.
  const salvo = [...grade('a 0,0 4x2', 'b 2,1 4x2', 'a 8,0 1x1', 'x 0,0 1x1', 'c 11,0 9x1'), null, 'd', { id: 7 }]
  // 'b' touches 'a' and goes to 4,0. 'c' is 9 wide, so its column 11 becomes 3, which is taken,
  // and it goes to 0,2. 'd' has no saved piece and gets the 4x3 of a list.
  expect(emTexto(montarLayout(salvo, blocos('abcd')))).toEqual(['a 0,0 4x2', 'b 4,0 4x2', 'c 0,2 9x1', 'd 0,3 4x3'])
  expect(montarLayout({ estragado: true }, blocos('a'))).toHaveLength(1)
  // Row and height are both limited, so one damaged entry cannot stretch the wall without end.
  const absurda = montarLayout([{ id: 'a', x: -3, y: 1e12, w: 1e12, h: Number.NaN }], blocos('a'))
  expect(fundoDoLayout(absurda)).toBeLessThan(1000)
})

test('a peça movida fica, e as que estavam debaixo dela descem uma após a outra', () => {
  const layout = grade('a 0,0 4x2', 'b 0,2 4x2', 'c 0,4 4x2', 'd 8,0 4x6')
  // 'c' now fills rows 0 to 2, so 'a' drops to row 3 and 'b', which would touch both, to row 5.
  // 'd' shares no column with them and stays.
  expect(emTexto(moverPeca(layout, 'c', { x: 0, y: 0, w: 4, h: 3 }))).toEqual([
    'a 0,3 4x2',
    'b 0,5 4x2',
    'c 0,0 4x3',
    'd 8,0 4x6',
  ])
  expect(moverPeca(layout, 'z', { x: 0, y: 0, w: 1, h: 1 })).toEqual(layout)
})

// Starting from 2,2 4x2, the far edge holds: pulling 'w' by 9 stops at column 5 with one column
// left, and pulling 'e' by 9 stops at the twelfth column. A drag that is not a number counts as
// zero.
test.each([
  ['e', 9, 0, '2,2 10x2'],
  ['w', 9, 0, '5,2 1x2'],
  ['w', -9, 0, '0,2 6x2'],
  ['s', 0, -9, '2,2 4x1'],
  ['n', 0, 9, '2,3 4x1'],
  ['nw', -1, -1, '1,1 5x3'],
  ['se', Number.NaN, 1.4, '2,2 4x3'],
] as const)('puxada pela borda %s, em %s e %s, a peça fica %s', (bordas, dx, dy, esperada) => {
  const { x, y, w, h } = redimensionarPeca({ x: 2, y: 2, w: 4, h: 2 }, bordas, dx, dy)
  expect(`${x},${y} ${w}x${h}`).toBe(esperada)
})

test('um cartão novo entra onde couber, ou onde foi solto, sem cobrir nenhum', () => {
  const layout = grade('a 0,0 6x2', 'b 0,4 6x2')
  const [novo] = blocos('c', 'numero')
  expect(emTexto(adicionarPeca(layout, novo!)).at(-1)).toBe('c 6,0 3x1')
  // Dropped on row 1, 'c' pushes 'a' to row 2; 'a' then ends where 'b' begins, so 'b' stays.
  expect(emTexto(adicionarPeca(layout, novo!, { x: 0, y: 1 }))).toEqual(['a 0,2 6x2', 'b 0,4 6x2', 'c 0,1 3x1'])
  // With compacting, 'b' rises from row 4 to row 3, right under the new card, which itself does
  // not move.
  expect(emTexto(adicionarPeca(layout, novo!, { x: 0, y: 2 }, true))).toEqual(['a 0,0 6x2', 'b 0,3 6x2', 'c 0,2 3x1'])
  expect(adicionarPeca(layout, { ...novo!, id: 'a' })).toEqual(layout)
})

// The second 'a' is ignored. In 4 columns the 6-wide pieces are narrowed to 4, and an unknown
// arrangement uses the sizes of the formats.
test.each([
  ['destaque', 12, 'a 0,0 8x4|b 8,0 4x2|c 8,2 4x2'],
  ['duas-colunas', 4, 'a 0,0 4x2|b 0,2 4x2|c 0,4 4x2'],
  ['setor', 12, 'a 0,0 4x3|b 4,0 4x3|c 8,0 4x3'],
  ['outro' as never, 12, 'a 0,0 4x3|b 4,0 4x3|c 8,0 4x3'],
] as const)('o arranjo %s em %s colunas', (arranjo, colunas, esperado) =>
  expect(emTexto(arranjoPronto(arranjo, blocos('abca'), colunas)).join('|')).toBe(esperado),
)

test('a televisão própria mostra só o que se escolheu; sem ela, também os cartões novos', () => {
  // 'a@alfa' finds the card 'a' but keeps its own id, while 'x' matches no available card and is
  // dropped.
  const layoutTv = grade('b 0,0 4x2', 'a@alfa 4,0 4x2', 'x 8,0 4x2')
  const ids = (config: object) => layoutDaTv(config, blocos('abc'), blocos('bc')).layout.map(({ id }) => id)
  expect(ids({ layoutTv, layoutTvProprio: true })).toEqual(['b', 'a@alfa'])
  expect(ids({ layoutTv })).toEqual(['b', 'c'])
})

// In the first case 'a' and 'b' each take one column, then 'a' comes first again and takes the
// third. In the last, 'b' blocks half of the right edge of 'a', so 'b' grows upwards instead.
test.each([
  ['o da esquerda fica com a coluna que sobra', ['a 0,0 2x1', 'q 2,0 3x1', 'b 5,0 2x1'], ['a 0,0 4x1', 'b 4,0 3x1']],
  ['o que nunca teve cartão continua vazio', ['a 0,0 2x1', 'q 8,4 2x1'], ['a 0,0 2x1']],
  ['só se cresce com a borda inteira livre', ['a 0,0 2x2', 'q 2,0 2x1', 'b 2,1 2x1'], ['a 0,0 2x2', 'b 2,0 2x2']],
])('no buraco de quem está quieto, %s', (_, layout, esperado) =>
  expect(emTexto(preencherBuracos(grade(...layout), ['q']))).toEqual(esperado),
)

// The end index is exclusive: 7 items in threes leave a last page from 6 to 7. Page numbers
// outside the range land on the nearest page.
test.each([
  [[0, 5, 0, 0], { paginas: 1, pagina: 0, inicio: 0, fim: 0 }],
  [[7, 3, 0, 9], { paginas: 3, pagina: 2, inicio: 6, fim: 7 }],
  [[4, 3, 8, 1], { porPagina: 1, paginas: 4, inicio: 1, fim: 2 }],
  [[8, Number.NaN, 0, -1], { porPagina: 5, paginas: 2, inicio: 0, fim: 5 }],
] as const)('as páginas de %o', ([total, porPagina, corte, pagina], janela) =>
  expect(paginar(total, porPagina, corte, pagina)).toMatchObject(janela),
)

test('as linhas da tela enchem a altura da parede', () => {
  // Two halves and one gap fill each side: 600 + 16 + 600 = 1216 and 300 + 16 + 300 = 616.
  const metricas = metricasDaGrade(1216, 616, 6)
  expect(geometriaDoBloco({ x: 6, y: 3, w: 6, h: 3 }, metricas)).toEqual({
    left: 616,
    top: 316,
    width: 600,
    height: 300,
  })
})

/** "6x184" são seis colunas e 184 pixels; responde "coluna,linha x altura", com a linha e a altura em pixels. */
const encaixadas = (...pecas: string[]) =>
  encaixar(
    pecas.map(peca => {
      const [colunas, altura] = peca.split('x').map(Number) as [number, number]
      return { colunas, altura }
    }),
  ).map(({ coluna, linha, linhas }) => `${coluna},${linha * LINHA_PX} x${linhas * LINHA_PX - ENTRE_CARTOES_PX}`)

// Positions include the 16-pixel gap, so a card of 84 puts the next one at 100. A height of 81
// needs 97 / 4 = 24.25 rows, rounded up to 25, and so also ends at 84.
test.each([
  [
    'o curto não espera pelo comprido ao lado',
    ['6x184', '6x84', '6x84', '6x84'],
    ['0,0 x184', '6,0 x84', '6,100 x84', '0,200 x84'],
  ],
  [
    'os números lado a lado acabam juntos',
    ['6x84', '3x284', '3x84', '6x84'],
    ['0,0 x84', '6,0 x284', '9,0 x284', '0,100 x84'],
  ],
  [
    'os que caem em filas diferentes, não',
    ['6x84', '3x84', '6x84', '3x184'],
    ['0,0 x84', '6,0 x84', '0,100 x84', '6,100 x184'],
  ],
  [
    'nenhum passa à frente do anterior',
    ['9x84', '3x184', '12x84', '3x84'],
    ['0,0 x84', '9,0 x184', '0,200 x84', '0,300 x84'],
  ],
  ['a altura quebrada arredonda-se para cima', ['12x81', '12x84'], ['0,0 x84', '0,100 x84']],
])('na tela inicial, %s', (_, pecas, lugares) => expect(encaixadas(...pecas)).toEqual(lugares))

/*
 * Pins down how stored decks are read: what is repaired, what is dropped and which limits hold.
 * Most cases feed damaged data to `lerDeck` or to the normalizers behind it and compare the whole
 * result. The rest cover new slides, the default deck, the size limit and the collecting of image
 * ids.
 */
import { expect, test } from 'vitest'
import { avisoDeTamanhoDoDeck, deckPadrao, lerDeck, novoSlide } from './deck'
import { imagensDoDeck } from './imagens'
import { normalizarGeometria } from './normalizarElemento'
import { normalizarEspaco } from './normalizarEspaco'
import { capaDeTeste } from './paraTestes'
import type { ElementoLivre } from './tipos'

const livre = (outros: object) => ({ id: 'x', tipo: 'forma', forma: 'elipse', ...outros })
/**
 * Goes through `lerDeck` rather than a normalizer, so the elements pass the same path as those of
 * a stored deck.
 */
const comLivres = (...livres: object[]): ElementoLivre[] =>
  lerDeck({ slides: [capaDeTeste('a', { livres })] })!.slides[0]!.livres

test('só o que não tem lista de slides é ilegível', () => {
  for (const valor of [null, 'deck', [], {}, { slides: {} }]) expect(lerDeck(valor)).toBeNull()
  // An empty list is still a deck. An unknown format or theme falls back to the default, and
  // `numero: 0` becomes true because it is not a boolean.
  expect(lerDeck({ slides: [], formato: 'a3', tema: 'sumiu', rodape: { logo: false, numero: 0 } })).toEqual({
    versao: 1,
    formato: 'tela',
    tema: 'corporativo',
    ajustes: {},
    slides: [],
    rodape: { logo: false, numero: true, texto: '' },
  })
})

test('o slide repetido, o de um layout que não existe e o 61º caem; os outros ficam', () => {
  const slides = [
    capaDeTeste('a', { notas: 'primeiro' }),
    capaDeTeste('a'),
    capaDeTeste('b', { layout: 'sumiu' }),
    capaDeTeste('com espaço'),
    ...Array.from({ length: 60 }, (_, i) => capaDeTeste(`s${i}`)),
  ]
  const lidos = lerDeck({ slides })!.slides
  // The limit of 60 counts entries as stored, before bad ones are dropped: the first 60 are the
  // four above plus `s0` to `s55`, and three of those four fall, leaving 57.
  expect(lidos.map(({ id }) => id)).toEqual(['a', ...Array.from({ length: 56 }, (_, i) => `s${i}`)])
  expect(lidos[0]!.notas).toBe('primeiro')
})

// A missing `y` takes the default 100, but a `null` one becomes 0. Numeric strings are accepted,
// words take the default, and values out of range stop at the nearest limit.
test.each([
  [
    { x: '250', y: null, w: 1 },
    { x: 250, y: 0, w: 5, h: 120, rot: 0 },
  ],
  [
    { x: 9999, rot: -400, h: 'alto' },
    { x: 1500, y: 100, w: 300, h: 120, rot: -180 },
  ],
])('a geometria %o fica %o', (guardada, lida) => expect(normalizarGeometria(guardada)).toEqual(lida))

// Small damage is repaired and only an unusable space becomes null. A focus needs exactly two
// values, and a bad one becomes 50. A list item whose title is only a space falls unless it has
// something else, here a `marca`; an unknown icon is removed without losing its item.
test.each([
  [
    { t: 'texto', v: 'a\r\n\tb\u0000' },
    { t: 'texto', v: 'a\n\tb' },
  ],
  [{ t: 'bloco', id: 'slide.capa<' }, null],
  [
    { t: 'imagem', id: 'f', foco: [1, 2, 3] },
    { t: 'imagem', id: 'f', ajuste: 'cobrir' },
  ],
  [
    { t: 'imagem', id: 'f', ajuste: 'conter', foco: ['meio', 30] },
    { t: 'imagem', id: 'f', ajuste: 'conter', foco: [50, 30] },
  ],
  [
    { t: 'lista', itens: [{ titulo: ' ' }, { titulo: ' ', marca: ' ' }, { titulo: 'a', icone: 'nenhum' }] },
    {
      t: 'lista',
      itens: [
        { titulo: ' ', texto: '', marca: ' ' },
        { titulo: 'a', texto: '' },
      ],
    },
  ],
  [{ t: 'video', id: 'f' }, null],
])('o espaço %o se lê como %o', (guardado, lido) => expect(normalizarEspaco(guardado)).toEqual(lido))

test('um elemento livre fica nos limites, e o que não se sabe desenhar cai', () => {
  // The first two share the id `x` and both survive, unlike slides with a repeated id.
  const [forma, texto] = comLivres(
    livre({ preenchimento: 'url(#x)', borda: null, cor2: 3, espessura: 99 }),
    livre({ tipo: 'texto', v: 'oi', peso: 450, cor: '#ABCDEF', geoPorFormato: { tela: { x: 1 }, a3: { x: 2 } } }),
    livre({ tipo: 'icone', icone: 'nenhum' }),
    livre({ tipo: 'imagem', img: { t: 'texto', v: '' } }),
    livre({ id: '"><script>' }),
  )
  // A `null` border means no border and is kept, while an unknown fill is replaced by a theme
  // name.
  expect(forma).toMatchObject({ preenchimento: 'prim', borda: null, cor2: 'acento', espessura: 40 })
  expect(texto).toMatchObject({ peso: 400, cor: '#abcdef', geoPorFormato: { tela: { x: 1, y: 100 } } })
  expect(texto!.geoPorFormato).not.toHaveProperty('a3')
  expect(comLivres(livre({ tipo: 'icone', icone: 'nenhum' }), livre({ id: '<' }))).toEqual([])
})

test('a moldura só tem formas, e a que não tem lista delas não se desenha', () => {
  const moldura = { livres: [livre({}), livre({ tipo: 'texto', v: 'oi' })], recuo: { e: 900 } }
  // 900 is cut to 450 per side, so two opposite insets still leave a tenth of the slide.
  expect(lerDeck({ slides: [], moldura })!.moldura).toMatchObject({
    preset: 'personalizada',
    livres: [{ id: 'x' }],
    recuo: { e: 450, d: 0, t: 0, b: 0 },
    escala: 1,
  })
  // A frame that cannot be read becomes `null`; a deck that never had one does not gain the key.
  expect(lerDeck({ slides: [], moldura: {} })!.moldura).toBeNull()
  expect(lerDeck({ slides: [] })).not.toHaveProperty('moldura')
})

// Empty and `null` must not turn into 0, which would be a real corner value.
test.each([
  ['', undefined],
  [null, undefined],
  ['55', 40],
])('o canto guardado como %o vale %o', (raio, lido) =>
  expect(lerDeck({ slides: [], ajustes: { raio } })!.ajustes.raio).toBe(lido),
)

test('um slide novo começa pelo exemplo do layout, com o que se lhe dá por cima', () => {
  // `nenhuma` is not a variant, so the first one is used. The given title replaces the example's,
  // and the logo space still comes from the example.
  const slide = novoSlide('n', 'capa', 'nenhuma', { titulo: { t: 'vazio' } }, { soSe: 'abertura' })!
  expect(slide).toMatchObject({
    variante: 'marca',
    soSe: 'abertura',
    espacos: { titulo: { t: 'vazio' }, logo: { t: 'logo' } },
  })
  expect(novoSlide('n', 'sumiu', '')).toBeNull()
})

test('a apresentação da casa se lê como foi feita', () => {
  const deck = deckPadrao()
  expect(deck.slides[0]!.id).toBe('capa')
  // The trip through JSON imitates saving. Any default that the reader would alter or drop makes
  // this fail.
  expect(lerDeck(JSON.parse(JSON.stringify(deck)))).toEqual(deck)
})

test('um deck acima do limite diz por que não se grava', () => {
  const deck = { ...deckPadrao(), rodape: { logo: true, numero: true, texto: '' } }
  // Each `a` adds one character to the JSON, so the filler lands exactly on the limit and one more
  // passes it.
  const falta = 350_000 - JSON.stringify(deck).length
  deck.rodape.texto = 'a'.repeat(falta)
  expect(avisoDeTamanhoDoDeck(deck)).toBeNull()
  deck.rodape.texto += 'a'
  expect(avisoDeTamanhoDoDeck(deck)).toContain('(350 mil caracteres; o limite é 350 mil)')
})

test('as imagens do deck se acham em todo lugar onde um slide as cita, uma vez cada', () => {
  const imagem = (id: string) => ({ t: 'imagem', id })
  const deck = lerDeck({
    slides: [
      capaDeTeste('a', {
        espacos: { imagem: imagem('foto'), itens: { t: 'lista', itens: [{ titulo: 'x', img: 'item' }] } },
        livres: [livre({ tipo: 'imagem', img: imagem('livre') })],
        fundo: imagem('fundo'),
      }),
      capaDeTeste('b', { fundo: imagem('foto') }),
    ],
  })!
  // The order follows the search within a slide: spaces, list items, free elements, then
  // background. `foto` is cited again by the second slide and is not repeated.
  expect(imagensDoDeck(deck)).toEqual(['foto', 'item', 'livre', 'fundo'])
})

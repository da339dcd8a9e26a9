/*
 * Checks the studio's editing rules on plain data, without drawing a page: a deck or a box goes in
 * and the result is compared by value or by reference. The reference checks matter because an
 * operation with nothing to change hands back the very deck it received. Loose elements and slides
 * come first, then drag arithmetic, then frames, and the closing tables cover new shapes, icon
 * search, PDF names and cleaned text. Boxes are in thousandths of the slide, so 1000 is its full
 * width or its full height.
 */
import { describe, expect, test } from 'vitest'
import { deckPadrao, lerDeck } from '../apresentacao/deck'
import { iconesDoEstudio } from '../apresentacao/icones'
import type { ChaveDoFormato, DeckDaApresentacao, ElementoLivre, GeometriaDoElemento } from '../apresentacao/tipos'
import { nomeDoPdf } from './arquivoDaApresentacao'
import { procurarIcones } from './escolhas/icones'
import { PALAVRAS_DOS_ICONES } from './escolhas/palavrasDosIcones'
import { andarComEncaixe, anguloAte, redimensionarPelaAlca } from './folha/arrastar'
import { textoEscrito } from './folha/editarTextoNoSlide'
import { novaForma } from './formas'
import { decoracoesDoEstudio, montarMoldura } from './moldura/decoracoes'
import {
  editarMolduraNoSlide,
  escolherMoldura,
  inserirDecoracao,
  mostrarMoldura,
  mudarFormato,
  recuoDeBase,
  recuosProntos,
} from './moldura/molduraDoDeck'
import {
  acrescentarElementos,
  alinharElementos,
  andarComElementos,
  apagarSlide,
  colados,
  duplicarElementos,
  duplicarSlide,
  levarSlide,
  mudarGeometria,
  mudarOrdem,
  mudarSlide,
} from './operacoes'

/**
 * Starts from a real rectangle so that fields a test ignores are still filled in. `outros` is
 * spread last and wins over the fixed id and box.
 */
const forma = (id: string, x: number, outros: Partial<ElementoLivre> = {}): ElementoLivre =>
  ({
    ...novaForma('retangulo', 'tela', 0, false),
    id,
    geo: { x, y: 100, w: 100, h: 50, rot: 0 },
    ...outros,
  }) as ElementoLivre

const CAPA = 'capa'
/**
 * Elements enter through acrescentarElementos, so its limit holds here too: a list that does not
 * fit would leave the slide without them.
 */
function deckCom(livres: readonly ElementoLivre[], formato: ChaveDoFormato = 'tela'): DeckDaApresentacao {
  const deck = deckPadrao(formato)
  return acrescentarElementos(deck, CAPA, livres)
}
/**
 * Reads the first slide, so it depends on the default deck opening with the slide whose id is
 * CAPA.
 */
const livresDe = (deck: DeckDaApresentacao) => deck.slides[0]!.livres
const xs = (deck: DeckDaApresentacao) => livresDe(deck).map(({ geo }) => geo.x)

describe('os elementos de um slide', () => {
  test('uma operação não muda o deck que recebeu, nem os slides em que não mexe', () => {
    const antes = deckCom([forma('a', 0)])
    const copia = structuredClone(antes)
    // Width 1 rises to 5 and height 9000 falls to 2000, while x, y and rot pass unchanged.
    const depois = mudarGeometria(antes, CAPA, 'a', { x: 10, y: 0, w: 1, h: 9000, rot: 0 })
    expect(antes).toEqual(copia)
    expect(depois.slides[1]).toBe(antes.slides[1])
    // Nos limites do que se guarda: o que se vê agora é o que se lerá depois.
    expect(livresDe(depois)[0]!.geo).toEqual({ x: 10, y: 0, w: 5, h: 2000, rot: 0 })
    // An unknown id returns the same object, so a drag whose element was removed meanwhile changes
    // nothing.
    expect(mudarGeometria(antes, CAPA, 'não há', { x: 0, y: 0, w: 9, h: 9, rot: 0 })).toBe(antes)
  })

  test('um sozinho se alinha com o slide, vários entre si, e o travado não anda nem conta', () => {
    const deck = deckCom([forma('a', 0), forma('b', 300), forma('preso', 900, { travado: true })])
    // With the locked one left out, `a` is alone and centres on the slide: (1000 - 100) / 2 = 450.
    expect(xs(alinharElementos(deck, CAPA, ['a', 'preso'], 'centroH'))).toEqual([450, 300, 900])
    // The common right edge is that of `b`, 300 + 100 = 400, so `a` lands at 300. Were the locked
    // one counted, the edge would be 1000.
    expect(xs(alinharElementos(deck, CAPA, ['a', 'b', 'preso'], 'dir'))).toEqual([300, 300, 900])
    expect(alinharElementos(deck, CAPA, ['preso'], 'esq')).toBe(deck)
    expect(xs(andarComElementos(deck, CAPA, ['a', 'preso'], 10, 0))).toEqual([10, 300, 900])
  })

  test.each([
    ['frente', 'a', ['b', 'c', 'a']],
    ['tras', 'c', ['c', 'a', 'b']],
    ['subir', 'a', ['b', 'a', 'c']],
    ['subir', 'c', ['a', 'b', 'c']],
    ['descer', 'a', ['a', 'b', 'c']],
  ] as const)('levar para %s o elemento %s numera a pilha do fundo para a frente', (direcao, id, ordem) => {
    // The gaps in z show that the whole pile is renumbered: raising `c`, already on top, still
    // turns 3, 7, 9 into 0, 1, 2.
    const deck = deckCom([forma('a', 0, { z: 3 }), forma('b', 0, { z: 7 }), forma('c', 0, { z: 9 })])
    const livres = livresDe(mudarOrdem(deck, CAPA, id, direcao))
    expect(ordem.map(este => livres.find(elemento => elemento.id === este)!.z)).toEqual([0, 1, 2])
  })

  test('colar deixa a cópia em cima do copiado; duplicar, ao lado e noutro grupo', () => {
    const original = forma('a', 0, { travado: true, grupo: 'g' })
    const [colado] = colados([original])
    // A pasted copy keeps its place and its group but gets a new id and comes unlocked.
    expect(colado).toMatchObject({ geo: original.geo, travado: false, grupo: 'g' })
    expect(colado!.id).toMatch(/^l[\w-]+$/)
    const { deck, ids } = duplicarElementos(deckCom([original, forma('b', 5, { grupo: 'g' })]), CAPA, ['a', 'b'])
    const copias = livresDe(deck).filter(({ id }) => ids.includes(id))
    // Each copy moves 20 from its own original: 0 to 20 and 5 to 25.
    expect(copias.map(({ geo }) => geo.x)).toEqual([20, 25])
    // Copies of one group stay together under a new group. Sharing the old one would make
    // selecting a copy select the originals as well.
    expect(new Set(copias.map(({ grupo }) => grupo)).size).toBe(1)
    expect(copias[0]!.grupo).not.toBe('g')
  })

  test('um slide cheio não recebe mais nenhum, e o último slide não se apaga', () => {
    const cheio = deckCom(Array.from({ length: 40 }, (_, i) => forma(`f${i}`, i)))
    // Forty elements fill the slide; one more is refused and the same deck comes back.
    expect(acrescentarElementos(cheio, CAPA, [forma('mais', 0)])).toBe(cheio)
    const so = { ...cheio, slides: cheio.slides.slice(0, 1) }
    expect(apagarSlide(so, CAPA)).toBe(so)
    // The copy sits right after its source, and lerDeck must keep both when it reads the deck
    // back.
    const { deck, id } = duplicarSlide(so, CAPA)
    expect(deck.slides.map(slide => slide.id)).toEqual([CAPA, id])
    expect(lerDeck(deck)!.slides).toHaveLength(2)
  })
})

// The third column says on which side of the target the slide falls. Dropping `a` before `b`, or
// on itself, leaves abc and must return the same deck.
test.each([
  ['a', 'c', true, 'bca'],
  ['c', 'a', false, 'cab'],
  ['c', 'a', true, 'acb'],
  ['a', 'b', false, 'abc'],
  ['a', 'a', true, 'abc'],
])('o slide %s solto junto do %s (depois dele: %s) deixa %s', (levado, alvo, depois, ordem) => {
  const deck = deckPadrao()
  const tres = { ...deck, slides: ['a', 'b', 'c'].map(id => ({ ...deck.slides[0]!, id })) }
  const novo = levarSlide(tres, levado, alvo, depois)
  expect(novo.slides.map(({ id }) => id).join('')).toBe(ordem)
  // Sem mudança, não há o que salvar nem desfazer.
  expect(novo === tres).toBe(ordem === 'abc')
})

describe('o que se arrasta', () => {
  // The 5 degrees are there to be carried through: resizing must not touch the angle.
  const inicio: GeometriaDoElemento = { x: 100, y: 100, w: 200, h: 100, rot: 5 }
  // Pulling `w` by 500 would give 200 - 500, so the width stops at 10 and x becomes 100 + 200 - 10
  // = 290. For `nw` in proportion the width is 400, the height follows as 400 * 100 / 200 = 200,
  // and y is 100 + 100 - 200 = 0.
  test.each([
    ['e', { x: 50, y: 9 }, false, { x: 100, y: 100, w: 250, h: 100 }],
    ['w', { x: 500, y: 0 }, false, { x: 290, y: 100, w: 10, h: 100 }],
    ['nw', { x: -200, y: 3 }, true, { x: -100, y: 0, w: 400, h: 200 }],
    ['se', { x: 0, y: 60 }, false, { x: 100, y: 100, w: 200, h: 160 }],
  ])('pela alça %s a borda oposta fica no lugar', (alca, andou, proporcional, esperada) => {
    expect(redimensionarPelaAlca(inicio, alca, andou, proporcional)).toEqual({ ...esperada, rot: 5 })
  })

  // Angles past 180 wrap to negative: just left of straight down is about 180.6, which becomes
  // -179.4 and rounds to -179.
  test.each([
    [{ x: 10, y: 0 }, 90],
    [{ x: 0, y: 10 }, 180],
    [{ x: -0.1, y: 10 }, -179],
    [{ x: 0, y: -10 }, 0],
  ])('o ponteiro em %o gira a %i graus', (ponteiro, graus) => {
    expect(anguloAte({ x: 0, y: 0 }, ponteiro, false)).toBe(graus)
  })

  test('encaixa no centro do slide quando chega perto, e diz em que linha', () => {
    const tela = { largura: 1000, altura: 500 }
    const arrastado = { x: 0, y: 0, w: 100, h: 100, rot: 0 }
    // The box centre would stop at 445 + 50 = 495, five screen pixels from the middle, within the
    // reach of 7, so dx grows to 450. Vertically nothing is near and dy stays 200.
    expect(andarComEncaixe([arrastado], [], { x: 445, y: 200 }, tela)).toEqual({
      dx: 450,
      dy: 200,
      guias: [{ eixo: 'x', pos: 500 }],
    })
  })
})

describe('a moldura', () => {
  // Scale multiplies both bar and inset: 40 and 30 at scale 1 become 60 and 45 at 1.5. Mirroring
  // moves the bar to the opposite side, and the inset goes with it, as in 1000 - 40 = 960.
  test.each([
    ['faixaEsquerda', { formato: 'tela', escala: 1.5 }, { e: 45 }, [0, 0, 60, 1000]],
    ['painelLateral', { formato: 'tela' }, { e: 180 }, [0, 0, 162, 1000]],
    ['painelLateral', { formato: 'a4Retrato', escala: 3 }, { e: 470 }, [0, 0, 430, 1000]],
    ['cantos', { formato: 'tela' }, { e: 55, d: 55 }, [0, 0, 90, 160]],
    ['cantos', { formato: 'a4Retrato' }, { e: 55, d: 55 }, [0, 0, 90, 64]],
    ['barraBase', { formato: 'tela', espelhar: true }, { t: 45 }, [0, 0, 1000, 36]],
    ['faixaEsquerda', { formato: 'tela', espelhar: true }, { d: 30 }, [960, 0, 40, 1000]],
  ] as const)('%s com %o', (id, opcoes, recuo, [x, y, w, h]) => {
    const moldura = montarMoldura(id, opcoes)!
    // Sides a case does not name must be 0, so an inset on the wrong side fails too.
    expect(moldura.recuo).toEqual({ e: 0, d: 0, t: 0, b: 0, ...recuo })
    expect(moldura.livres[0]!.geo).toEqual({ x, y, w, h, rot: 0 })
  })

  test('toda decoração se guarda e se lê de novo igual, e trocar as cores duas vezes a devolve', () => {
    for (const { id } of decoracoesDoEstudio) {
      const moldura = montarMoldura(id, { formato: 'a4Paisagem' })!
      // The JSON trip drops undefined keys, so the deck read back is compared with the parsed copy
      // and not with the object first built.
      const guardada = JSON.parse(JSON.stringify({ ...deckPadrao(), moldura }))
      expect(lerDeck(guardada)!.moldura).toEqual(guardada.moldura)
      const trocada = montarMoldura(id, { formato: 'a4Paisagem', trocarCores: true })!
      expect(trocada.livres).not.toEqual(moldura.livres)
    }
    expect(montarMoldura('personalizada', { formato: 'tela' })).toBeNull()
  })

  test('editada num slide vira formas soltas dele, e voltar a ela as descarta', () => {
    const deck = escolherMoldura(deckPadrao('tela'), 'faixaDupla')
    const editado = editarMolduraNoSlide(deck, CAPA, '#112233')
    const [slide, outro] = editado.slides
    // The slide keeps the inset the frame asked for, so its content does not shift when the frame
    // becomes loose shapes.
    expect(slide).toMatchObject({ semMoldura: true, recuo: deck.moldura!.recuo })
    expect(slide!.livres).toMatchObject([
      { travado: false, atras: true, preenchimento: '#112233' },
      { preenchimento: 'acento' },
    ])
    expect(outro).toBe(deck.slides[1])
    // Equal by value, not the same object: the loose shapes, the flag and the slide's own inset
    // must all be gone.
    expect(mostrarMoldura(editado, CAPA)).toEqual(deck)
  })

  test('acompanha o formato; a que não é de nenhuma decoração fica como está', () => {
    const deck = escolherMoldura(deckPadrao('a4Paisagem'), 'painelLateral')
    // The frame is rebuilt for the new format, giving the 180 that the table above expects for
    // this decoration.
    expect(mudarFormato(deck, 'tela').moldura!.recuo.e).toBe(180)
    const personalizada = { ...deck, moldura: { ...deck.moldura!, preset: 'personalizada' } }
    expect(mudarFormato(personalizada, 'tela').moldura).toBe(personalizada.moldura)
  })

  test('os recuos prontos partem do que a moldura pede', () => {
    const deck = escolherMoldura(deckPadrao('tela'), 'circulos')
    // The frame asks for 150 on the right. Content on the right half keeps that 150, while content
    // on the left half already leaves 450 there.
    const [esquerda, direita] = recuosProntos(recuoDeBase(deck, deck.slides[0]!))
    expect(esquerda!.recuo).toEqual({ e: 0, d: 450, t: 0, b: 0 })
    expect(direita!.recuo).toEqual({ e: 450, d: 150, t: 0, b: 0 })
    const escondida = mudarSlide(deck, CAPA, { semMoldura: true })
    // With the frame hidden on the slide, its inset no longer counts.
    expect(recuoDeBase(escondida, escondida.slides[0]!)).toEqual({ e: 0, d: 0, t: 0, b: 0 })
  })

  test('uma decoração num slide só entra solta, atrás do conteúdo', () => {
    const { deck, ids } = inserirDecoracao(deckPadrao('tela'), CAPA, 'topoEBase')
    expect(livresDe(deck).map(({ id, travado, atras }) => [id, travado, atras])).toEqual(
      ids.map(id => [id, false, true]),
    )
    // Only the slide receives the shapes; the deck still has no frame of its own.
    expect(deck.moldura).toBeUndefined()
  })
})

// The ellipse's height follows the format so that it looks round: 160 wide needs 284 on the wide
// screen and 113 on upright A4. The arrow is centred: 400 + 200 / 2 = 500.
test.each([
  ['elipse', 'tela', { w: 160, h: 284 }],
  ['elipse', 'a4Retrato', { w: 160, h: 113 }],
  ['seta', 'tela', { x: 400, y: 350, w: 200, h: 300 }],
] as const)('a forma nova %s em %s', (qual, formato, geo) => {
  expect(novaForma(qual, formato, 0, false).geo).toMatchObject(geo)
})

test('um slide na cor da empresa recebe formas que se veem nele', () => {
  expect(novaForma('linha', 'tela', 0, true)).toMatchObject({ preenchimento: null, borda: 'acento', espessura: 4 })
  expect(novaForma('onda', 'tela', 0, true)).toMatchObject({ preenchimento: 'acento', cor2: 'claro', atras: true })
})

test('todo ícone se acha em português, com ou sem acento', () => {
  // No icon may lack words; with the equal count below, no word entry can be left without its icon
  // either.
  expect(iconesDoEstudio.filter(({ id }) => !PALAVRAS_DOS_ICONES[id])).toEqual([])
  expect(Object.keys(PALAVRAS_DOS_ICONES)).toHaveLength(iconesDoEstudio.length)
  expect(procurarIcones(' RELOGIO ').map(({ id }) => id)).toContain('clock')
})

// A run of characters outside plain letters becomes one hyphen, so two accented capitals give a
// single one. An empty name falls back to a fixed file name.
test.each([
  ['Condomínio', 'condom-nio.pdf'],
  ['ÁÉ', '-.pdf'],
  ['', 'apresentacao.pdf'],
])('o PDF de "%s"', (nome, arquivo) => expect(nomeDoPdf(nome)).toBe(arquivo))

test('do que se escreve no slide sai só o texto', () => {
  // The hard space becomes a common one, four line breaks shrink to two, and the final break goes.
  expect(textoEscrito('Dia\u00a0e noite\n\n\n\nSempre\n')).toBe('Dia e noite\n\nSempre')
})

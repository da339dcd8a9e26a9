/*
 * Exercises the studio's functions that work without a screen: stacking, dragging, resizing,
 * rotating, swapping fields, creating, aligning and converting points. The tests share one small
 * model, which works because the functions under test return new models instead of changing it.
 */
import { expect, test } from 'vitest'
import { normalizarModelo } from '../modelo/normalizarModelo'
import { alinharNoCartao } from './alinhar'
import { type Arrasto, anguloDoGiro, comecouAAndar, mover, redimensionarPeloCanto } from './arrastar'
import { moverNaPilha, novoElemento, trocarCampo } from './elementos'
import { dePontos, emPontos } from './pontos'

/**
 * The back element `v` sits between `a` and `b` on purpose, to show that stacking skips the other
 * face.
 */
const modelo = normalizarModelo({
  campos: [
    { id: 'a', campo: 'texto', conteudo: 'Olá', x: 10, y: 10, largura: 30, altura: 10 },
    { id: 'v', campo: 'rg', face: 'verso' },
    { id: 'b', campo: 'qrVerificacao', x: 50, y: 50, largura: 20, altura: 12 },
  ],
})
const [a, , b] = modelo.campos
const ordem = ({ campos }: typeof modelo) => campos.map(({ id }) => id).join('')

// Moving `b` forward changes nothing, as it is already the last of its face; neither does the
// unknown id `x`.
test.each([
  ['frente', 'a', 'bva'],
  ['frente', 'b', 'avb'],
  ['tras', 'b', 'bva'],
  ['fundo', 'b', 'bav'],
  ['topo', 'a', 'vba'],
  ['topo', 'x', 'avb'],
] as const)('%s %s', (para, id, esperada) => expect(ordem(moverNaPilha(modelo, id, para))).toBe(esperada))

test('arrastar encaixa no que está perto; com Alt, não', () => {
  // At 49.5 the element is close enough to 50 to snap, and the guide shows where.
  expect(mover(modelo, a!, { x: 49.5, y: 70 }, { semEncaixe: false })).toMatchObject({
    elemento: { x: 50 },
    guias: { x: 50 },
  })
  expect(mover(modelo, a!, { x: 49.5, y: 70 }, { semEncaixe: true })).toMatchObject({
    elemento: { x: 49.5 },
    guias: {},
  })
  // The ratio is 20 / 12. Dragging the corner to x 90 makes the width 90 - 50 = 40, and the height
  // follows as 24, whatever the pointer's y says.
  const proporcao = b!.largura / b!.altura
  const { elemento } = redimensionarPeloCanto(modelo, b!, { x: 90, y: 51 }, { proporcao, semEncaixe: false })
  expect([elemento.largura, elemento.altura]).toEqual([40, 24])
  // The pointer is left of the element, so the width stops at 1; 99.7 snaps to the edge at 100,
  // leaving a height of 100 - 10 = 90.
  const solto = redimensionarPeloCanto(modelo, a!, { x: 0, y: 99.7 }, { proporcao: null, semEncaixe: false })
  expect([solto.elemento.largura, solto.elemento.altura]).toEqual([1, 90])
})

// Near a right angle it snaps (2.5 to 0), otherwise it rounds to tenths; in steps of 15 the
// nearest one wins, and past 180 it wraps to negative, 190 - 360 = -170.
test.each([
  [2.5, false, 0],
  [-3.25, false, -3.2],
  [22, true, 15],
  [23, true, 30],
  [190, false, -170],
])('girar a %d° (de 15 em 15: %s) fica em %d°', (graus, deQuinze, esperado) => {
  // Zero degrees points up and y grows downwards, hence the 90 taken off: at 0 the pointer is at
  // (100, 50).
  const volta = ((graus - 90) * Math.PI) / 180
  const ponteiro = { x: 100 + 50 * Math.cos(volta), y: 100 + 50 * Math.sin(volta) }
  expect(anguloDoGiro({ x: 100, y: 100 }, ponteiro, deQuinze)).toBeCloseTo(esperado, 5)
})

test('trocar o campo de uma caixa de texto larga o que era do outro', () => {
  const comNome = trocarCampo(modelo, 'a', 'nome')
  expect(comNome.campos[0]).toMatchObject({ campo: 'nome', ajustar: true })
  expect(comNome.campos[0]).not.toHaveProperty('conteudo')
  // The original text does not come back, since the first swap dropped it.
  expect(trocarCampo(comNome, 'a', 'texto').campos[0]).toMatchObject({ conteudo: '', comRotulo: false })
  // `toBe` asks for the very same object: a refused swap must not look like an edit.
  expect(trocarCampo(modelo, 'a', 'foto')).toBe(modelo)
  expect(trocarCampo(modelo, 'b', 'nome')).toBe(modelo)
})

test('o elemento novo nasce no cartão, com a proporção certa', () => {
  const novo = (pedido: Parameters<typeof novoElemento>[2]) => novoElemento(modelo, 'verso', pedido, '#123456')
  // Turns percentages into a ratio of millimetres, width over height; an image with `proporcao`
  // 0.5, which is height over width, therefore gives 2.
  const emMm = ({ largura, altura }: { largura: number; altura: number }) =>
    (largura * modelo.larguraMm) / (altura * modelo.alturaMm)
  expect(emMm(novo({ tipo: 'campo', campo: 'foto' }))).toBeCloseTo(0.75)
  expect(emMm(novo({ tipo: 'campo', campo: 'qrVerificacao' }))).toBeCloseTo(1)
  expect(emMm(novo({ tipo: 'imagem', imagemUrl: 'https://a.example/x.png', proporcao: 0.5 }))).toBeCloseTo(2)
  expect(novo({ tipo: 'campo', campo: 'cnv' })).toMatchObject({ face: 'verso', comRotulo: true, rotulo: 'CNV' })
  expect(novo({ tipo: 'forma', forma: 'onda' })).toMatchObject({ preenchimento: '#123456', amplitude: 40 })
})

test('alinhar encosta no cartão, e os pontos vão e voltam', () => {
  expect(alinharNoCartao(modelo, 'a', 'direita').campos[0]!.x).toBeCloseTo(70)
  expect(alinharNoCartao(modelo, 'a', 'meio-v').campos[0]!.y).toBeCloseTo(45)
  expect(dePontos(emPontos(3.6, modelo), modelo)).toBeCloseTo(3.6)
})

test('apertar para escolher não arrasta; depois de andar, cada passo vale', () => {
  const arrasto: Arrasto = { tipo: 'mover', id: 'a', grupo: '', apertadoEm: { x: 50, y: 50 }, dx: 0, dy: 0 }
  // The same `arrasto` goes through the four calls in order. Two units are not enough and three
  // are; the final 51 counts because the walk had already begun.
  const passos = [51, 52, 53, 51].map(x => comecouAAndar(arrasto, { x, y: 50 }))
  expect(passos).toEqual([false, false, true, true])
})

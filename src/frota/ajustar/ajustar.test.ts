/*
 * Checks the limits of the monthly form and the cleaning and trimming of a logo, the latter on
 * images of six pixels.
 */
import { expect, it } from 'vitest'
import { errosDaMensal } from './mensal'
import { caixaDoQueSeVe, tirarOBranco } from './prepararLogo'

// A row is valid when no field has a message. 7 and 7 fails because the notice must be shorter
// than the interval, and 30,5 because only digits are accepted.
it.each([
  ['7', '7', false],
  ['8', '7', true],
  ['6', '0', false],
  ['30,5', '5', false],
  ['120', '15', true],
  ['120', '16', false],
])('a mensal a cada %s dias, com aviso %s dias antes: vale? %s', (intervaloDias, avisoAntesDias, vale) => {
  const erros = Object.values(errosDaMensal({ intervaloDias, avisoAntesDias, responsaveis: [] })).filter(Boolean)
  expect(!erros.length).toBe(vale)
})

it('a logo perde o fundo branco e as sobras em volta', () => {
  const [branco, azul] = [
    [255, 255, 255, 255],
    [0, 0, 200, 255],
  ]
  const imagem = (...pontos: (number[] | undefined)[]) => ({
    width: 3,
    height: 2,
    data: new Uint8ClampedArray(pontos.flatMap(ponto => ponto!)),
  })
  // White on the whole top row, then white, blue, blue: the box starts at column 1, row 1.
  const logo = imagem(branco, branco, branco, branco, azul, azul)
  tirarOBranco(logo)
  expect(caixaDoQueSeVe(logo)).toEqual({ x: 1, y: 1, largura: 2, altura: 1 })
  const vazia = imagem(branco, branco, branco, branco, branco, branco)
  tirarOBranco(vazia)
  expect(caixaDoQueSeVe(vazia)).toBeNull()
})

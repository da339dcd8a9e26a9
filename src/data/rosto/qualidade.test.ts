/*
 * Pins down the limits that decide whether a face is well framed, a capture is accepted, two
 * readings become one record and a stored photo raises a problem. The tables start from a good
 * case and change a measure or two, often to the last accepted value or the first refused one.
 */
import { expect, test } from 'vitest'
import { enquadrarRosto, mediaDeDuasLeituras, medirImagem, poseDaCabeca } from './enquadramentoFacial'
import { avaliarFotoGuardada } from './fotoGuardada'
import { motivoDaRecusa } from './qualidadeFoto'

// In a 100×100 frame pixels read as percentages: a width of 25 is too far and 26 is enough; a
// centre at 70 passes and 71 does not.
test.each([
  [25, 50, 'longe'],
  [26, 50, 'ok'],
  [79, 50, 'perto'],
  [40, 70, 'ok'],
  [40, 71, 'descentralizado'],
])('um rosto de %d%% da largura, com o centro em %d%%: %s', (lado, centro, situacao) =>
  expect(enquadrarRosto({ x: centro - lado / 2, y: 50 - lado / 2, width: lado, height: lado }, 100, 100).situacao).toBe(
    situacao,
  ),
)

/**
 * Four bytes per pixel, all with the same tone: byte 45 belongs to pixel 11, which is column 1 of
 * row 1.
 */
const imagem = (tom: (x: number, y: number) => number) => ({
  width: 10,
  height: 10,
  data: Array.from({ length: 400 }, (_, i) => tom((i >> 2) % 10, Math.floor(i / 40))),
})
/**
 * Neighbours alternate between 80 and 160, which gives contours everywhere and an average of 120.
 */
const xadrez = (x: number, y: number) => ((x + y) % 2 ? 80 : 160)
const pose = (narizX: number, desnivel = 0) =>
  poseDaCabeca({ x: 0, y: 0 }, { x: 100, y: desnivel }, { x: narizX, y: 40 })
/**
 * Face width and eyes sit exactly on their minimums, 96 and 0.16; the table shows that 95 and
 * 0.159 are refused.
 */
const BOA = { ...medirImagem(imagem(xadrez)), ...pose(50), pontosFora: 0, larguraRostoPx: 96, olhos: 0.16 }

// The row with a point outside also sets luz to 0: the cut face must be reported first.
test.each([
  ['boa', {}, /^$/],
  ['com um ponto fora', { pontosFora: 1, luz: 0 }, /^Rosto cortado/],
  ['de longe', { larguraRostoPx: 95 }, /^Rosto muito pequeno/],
  ['com 30% de branco', medirImagem(imagem((x, y) => (y < 3 ? 250 : xadrez(x, y)))), /contraluz/],
  ['toda cinza', medirImagem(imagem(() => 128)), /^Imagem escura/],
  ['com 40% de preto', medirImagem(imagem((x, y) => (y < 4 ? 5 : xadrez(x, y)))), /^Imagem escura/],
  ['sem nenhum contorno', medirImagem(imagem(x => 60 + 10 * x)), /^Imagem tremida/],
  ['de cabeça inclinada', pose(50, -28), /^Cabeça inclinada/],
  ['de lado', pose(30), /^Rosto de lado/],
  ['de olhos fechados', { olhos: 0.159 }, /^Olhos fechados/],
])('captura %s', (_, medidas, motivo) => expect(motivoDaRecusa({ ...BOA, ...medidas })).toMatch(motivo))

// The third argument is the distance as the caller measured it, and 0.35 still passes. The average
// goes number by number: 0 and 1 give 0.5.
test('só duas leituras que concordam viram um cadastro', () => {
  expect(mediaDeDuasLeituras([0, 1], [1, 1], 0.35)).toEqual(Float32Array.of(0.5, 1))
  expect(mediaDeDuasLeituras([0, 1], [1, 1], 0.351)).toBeNull()
})

// With someone else at 0.3 and the person's own record at 0.6, the problem is another person, not
// merely a record that no longer matches.
test.each([
  [{}, 'ok', false, 'Autentica'],
  [
    { divergencia: 0.6, distOutro: 0.3, nomeOutro: 'Bia' },
    'foto-de-outra-pessoa',
    true,
    'bate MAIS com Bia (distância 0.3)',
  ],
  [{ divergencia: 0.46 }, 'descolado-do-cadastro', true, 'distância 0.46, limite 0.45'],
  [
    { naBorda: true, proporcao: 0.17 },
    'rosto-parcial',
    false,
    'rosto encostado na borda · rosto pequeno (17% da largura)',
  ],
  [{ proporcao: 0.1, divergencia: null }, 'rosto-pequeno', false, 'não há biometria guardada para comparar'],
])('foto guardada com %o: %s', (medidas, problema, grave, recado) =>
  expect(
    avaliarFotoGuardada({
      proporcao: 0.4,
      naBorda: false,
      pontosFora: 0,
      divergencia: 0.2,
      distOutro: 0.7,
      ...medidas,
    }),
  ).toMatchObject({ problema, grave, recado: expect.stringContaining(recado) }),
)

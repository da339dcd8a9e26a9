/*
 * Runs resolverApresentacao over a table of sources, checking which origin wins and which notice
 * comes with it; null in the last column means no notice is expected.
 */
import { expect, test } from 'vitest'
import { deckPadrao } from './deck'
import { type ModeloDeApresentacao, resolverApresentacao } from './resolverApresentacao'

const bom = deckPadrao()
/**
 * It is truthy, so the resolver tries to read it and records a notice on failure; undefined would
 * skip that step silently.
 */
const ruim = {} as typeof bom
const daEmpresa: ModeloDeApresentacao = { id: '_empresa', nome: '', deck: bom }
const modelo = (deck: typeof bom): ModeloDeApresentacao => ({ id: 'm', nome: 'Curta', deck })

test.each([
  ['a própria', { daProposta: bom, modeloId: 'm', modelos: [modelo(bom)] }, 'proposta', null],
  [
    'o modelo, se a própria não se lê',
    { daProposta: ruim, modeloId: 'm', modelos: [modelo(bom)] },
    'modelo',
    /gravada nesta proposta/,
  ],
  [
    'a da empresa, se o modelo não se lê',
    { modeloId: 'm', modelos: [modelo(ruim), daEmpresa] },
    'empresa',
    /“Curta” não pôde/,
  ],
  ['a da empresa, se o modelo sumiu', { modeloId: 'm', modelos: [daEmpresa] }, 'empresa', /foi apagado/],
  ['a da empresa, escolhida como modelo', { modeloId: '_empresa', modelos: [daEmpresa] }, 'empresa', null],
  [
    'a da casa, com o primeiro aviso',
    { daProposta: ruim, modelos: [{ ...daEmpresa, deck: ruim }] },
    'padrao',
    /foi usado o modelo/,
  ],
])('vale %s', (_, onde, origem, aviso) => {
  // In the last row two sources fail, yet the expected notice is the first one, about the
  // proposal's own deck.
  const resolvida = resolverApresentacao(onde)
  expect(resolvida.origem).toBe(origem)
  expect(resolvida.deck.slides.length).toBeGreaterThan(0)
  if (aviso) expect(resolvida.aviso).toMatch(aviso)
  else expect(resolvida.aviso).toBeNull()
})

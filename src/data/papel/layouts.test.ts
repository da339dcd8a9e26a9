/*
 * Checks which layout a paper ends up with, where that layout came from, and how the company's
 * identity completes the paper's brand. The layouts and the identity live in module variables, so
 * each test sets what it needs and afterEach clears both.
 */
import { afterEach, expect, test } from 'vitest'
import {
  aplicarLayouts,
  definirIdentidadeDosPapeis,
  LAYOUT_GERAL,
  layoutDoPapel,
  marcaComIdentidade,
  origemDoLayout,
} from './layouts'
import { tiposDePapel } from './tiposDePapel'

afterEach(() => {
  aplicarLayouts([])
  definirIdentidadeDosPapeis(null)
})

/**
 * The model carries the record's own id, which lets the test see which record was chosen.
 */
const proprio = (id: string) => ({ id, modo: 'proprio' as const, layout: { topo: {}, modelo: id } })
const sistema = (id: string) => ({ id, modo: 'sistema' as const, layout: null })

// O recibo de férias segue o aviso de férias.
test.each([
  ['o dele', [proprio('recibo-ferias'), proprio('aviso-ferias')], 'recibo-ferias', 'proprio'],
  ['o do sistema, ainda que haja o geral', [sistema('recibo-ferias'), proprio(LAYOUT_GERAL)], null, 'sistema'],
  ['o do irmão', [proprio('aviso-ferias'), proprio(LAYOUT_GERAL)], 'aviso-ferias', 'irmao'],
  ['o do sistema, como o irmão', [sistema('aviso-ferias'), proprio(LAYOUT_GERAL)], null, 'irmao'],
  ['o geral', [proprio(LAYOUT_GERAL)], LAYOUT_GERAL, 'geral'],
  ['o do sistema, com o geral desligado', [{ ...proprio(LAYOUT_GERAL), modo: 'sistema' as const }], null, 'padrao'],
  [
    'o geral, quando o dele não presta',
    [{ ...proprio('recibo-ferias'), layout: 7 }, proprio(LAYOUT_GERAL)],
    '_geral',
    'geral',
  ],
])('o papel sai com %s', (_, registros, modelo, origem) => {
  // A record whose layout cannot be normalised, such as 7, is not stored at all, so the search
  // moves on as if the paper had none.
  aplicarLayouts(registros)
  expect(layoutDoPapel('recibo-ferias')?.modelo ?? null).toBe(modelo)
  expect(origemDoLayout('recibo-ferias')).toBe(origem)
})

// doIrmao looks up herdaDe a single time, so the layout of a sibling's sibling would never be
// found.
test('todo irmão existe e não tem irmão também: a herança é de um passo só', () => {
  const porId = new Map(tiposDePapel.map(tipo => [tipo.id, tipo]))
  for (const { herdaDe } of tiposDePapel) if (herdaDe) expect(porId.get(herdaDe)).not.toHaveProperty('herdaDe')
  expect(porId.size).toBe(tiposDePapel.length)
})

// "#4F46E5" is the default colour in capitals: it counts as no choice and gives way to the
// identity's, as do null and an invalid colour.
test.each([
  ['#0f766e', '#0f766e'],
  ['#4F46E5', '#123456'],
  [null, '#123456'],
  ['verde', '#123456'],
])('a marca de cor %s sai %s', (cor, sai) => {
  definirIdentidadeDosPapeis({ logoDataUrl: 'data:logo', cor: '#123456' })
  expect(marcaComIdentidade({ empresa: 'Ipê', cor })).toMatchObject({ cor: sai, logoDataUrl: 'data:logo' })
})

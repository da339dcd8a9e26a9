/*
 * Fixes the rules by which proposal texts are filled, cleaned and layered. The cases go from
 * single fields to the house defaults, then to the reader built by textosDaProposta and to the
 * layers that feed it. Block ids and limits come from the real block list, so changing a default
 * or a limit there can fail a test here.
 */
import { expect, test } from 'vitest'
import { BLOCOS_DE_TEXTO, blocoDoTexto, MAX_ITENS_DO_BLOCO } from './blocos'
import { camadaDeTextos, juntarCamadas } from './camadas'
import { camposDesconhecidos, preencherCampos } from './campos'
import { limparValorDoBloco, textosDaProposta } from './textosDaProposta'

/**
 * The key constructor has a value here and still must not be filled: a field counts by being
 * known, not by being found on the object.
 */
const valores = { cliente: 'Solar', numero: '7', local: 'Centro', constructor: 'x' }

test('um campo se preenche como foi escrito; o que não existe some do texto e é dito a quem edita', () => {
  const texto = '{{ CLIENTE }} nº {{numero}}{{xyz}}{{supervisor}}{{constructor}}'
  expect(preencherCampos(texto, valores)).toBe('Solar nº 7')
  // A bold pair left with nothing inside disappears with its asterisks; one that still holds text
  // keeps them.
  expect(preencherCampos('**A/C {{cliente.contato}}**, **{{cliente.contato}}**fim', {})).toBe('**A/C **, fim')
  // The repeated xyz is reported once. The field supervisor is absent from the result because it
  // is known and merely has no value.
  expect(camposDesconhecidos(`${texto}{{xyz}}`)).toEqual(['xyz', 'constructor'])
})

test('os textos da casa não citam campo que não existe, e têm a forma do bloco', () => {
  for (const bloco of BLOCOS_DE_TEXTO) {
    expect(camposDesconhecidos(JSON.stringify(bloco.padrao))).toEqual([])
    expect(limparValorDoBloco(bloco, bloco.padrao)).toEqual(bloco.padrao)
  }
})

test('o limite de itens conta antes de saírem os vazios', () => {
  // 31 entries with the blank one first: the cut keeps the blank, which then drops out, leaving
  // one below the limit.
  const lista = ['', ...Array.from({ length: 30 }, (_, i) => `item ${i}`)]
  expect(limparValorDoBloco(blocoDoTexto('escopo.inclui')!, lista)).toHaveLength(MAX_ITENS_DO_BLOCO - 1)
})

test('a proposta fala por cima da casa, e um texto na forma errada não vale', () => {
  const textos = { 'slide.capa.subtitulo': '**Para** {{cliente}} <b>', 'escopo.inclui': 'solto' }
  const T = textosDaProposta(textos, ['slide.metas.titulo'], valores)
  expect(T.html('slide.capa.subtitulo')).toBe('<b>Para</b> Solar &lt;b&gt;')
  expect(T.puro('slide.capa.subtitulo')).toBe('Para Solar <b>')
  expect([T.tem('slide.capa.subtitulo'), T.tem('escopo.inclui'), T.tem('slide.metas.titulo')]).toEqual([
    true,
    false,
    false,
  ])
  expect(T.lista('escopo.inclui').length).toBeGreaterThan(3)
  expect([T.oculto('slide.metas.titulo'), T.puro('escopo.inclui'), T.pares('sumiu')]).toEqual([true, '', []])
})

test('uma camada guarda só o que difere da de baixo, e pode mostrar de novo o que ela esconde', () => {
  // The edited layer's empty ocultos differs from the hidden block beneath, so it is kept as []
  // and shows the block again. With nothing beneath, the same [] becomes null.
  const daEmpresa = { textos: { 'escopo.inclui': ['Tudo'] }, ocultos: ['cond.reajuste'] }
  const editada = { textos: { 'escopo.inclui': ['Tudo'], 'cond.reajuste': 'IPCA', sumiu: 'x' }, ocultos: [] }
  expect(camadaDeTextos(editada, daEmpresa)).toEqual({ textos: { 'cond.reajuste': 'IPCA' }, ocultos: [] })
  expect(camadaDeTextos({ textos: { 'cond.reajuste': blocoDoTexto('cond.reajuste')!.padrao }, ocultos: [] })).toEqual({
    textos: {},
    ocultos: null,
  })
  expect(juntarCamadas(daEmpresa, { textos: { 'cond.reajuste': 'IPCA' } }, null)).toEqual({
    textos: { 'escopo.inclui': ['Tudo'], 'cond.reajuste': 'IPCA' },
    ocultos: ['cond.reajuste'],
  })
})

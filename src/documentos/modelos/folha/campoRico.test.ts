// @vitest-environment happy-dom

import { expect, test } from 'vitest'
import { lerCampoRico, textoColado, textoEmCampoRico } from './campoRico'

/**
 * Parses the markup in a detached element, so each case starts from HTML as a browser would hold
 * it.
 */
const ler = (html: string) => {
  const campo = document.createElement('div')
  campo.innerHTML = html
  return lerCampoRico(campo)
}

// The damaged label vanishes whole: its key has capitals and a space, and its visible text is
// never read. Weight 700 joins the neighbouring bold, while 500 stays below the threshold of 600.
test.each([
  ['parágrafos do navegador', 'um<div>dois</div><div><br></div><div>três</div><div><br></div>', 'um\ndois\n\ntrês'],
  ['etiqueta', 'Eu,&nbsp;<span data-campo="colaborador.nome">Nome</span>\u200b.', 'Eu, {{colaborador.nome}}.'],
  ['etiqueta estragada', 'a<span data-campo="Nome Dele">x</span>b', 'ab'],
  [
    'negrito de várias formas',
    '<b>a</b><span style="font-weight:700">b</span><i style="font-weight:500">c</i>',
    '**ab**c',
  ],
  ['negrito em duas linhas', '<strong>um<br><span data-campo="x">X</span></strong>', '**um**\n**{{x}}**'],
])('lê %s', (_, html, esperado) => expect(ler(html)).toBe(esperado))

test('o texto guardado volta igual depois de mostrado', () => {
  // `{{1a}}` starts with a digit and the last `**` has no pair, so both remain plain text; `{{
  // Hoje }}` returns trimmed and in lower case.
  const guardado = '**{{colaborador.nome}}**, "a" < b & c\n\n{{1a}} {{ Hoje }}**'
  expect(ler(textoEmCampoRico(guardado, []))).toBe('**{{colaborador.nome}}**, "a" < b & c\n\n{{1a}} {{hoje}}**')
})

test('do que se cola só fica o que o modelo guarda', () => {
  const colado = (tipos: Record<string, string>) => textoColado({ getData: tipo => tipos[tipo] ?? '' })
  const html = '<style>p{}</style><p>Um\n  <b>dois</b></p>\n<p>três<img src=x onerror=alert(1)></p>'
  expect(colado({ 'text/html': html })).toBe('Um **dois** \n\ntrês')
  expect(colado({ 'text/plain': 'a\r\nb' })).toBe('a\nb')
})

/*
 * Builds one paper with filled, blank and unknown fields and three people, then checks the title,
 * the missing fields and the HTML.
 */
import { expect, test } from 'vitest'
import { montarPapelDoTexto } from './papelDoTexto'

test('o papel leva os valores de quem recebe, o lugar de cada um que assina, e mostra o que falta', () => {
  const { html, titulo, faltaram } = montarPapelDoTexto({
    texto: {
      titulo: 'Termo de {{nome}}',
      corpo: 'Eu, **{{ NOME }}**, {{cargo}}, recebi o uniforme.\n\nDevolvo-o ao sair. {{constructor}}',
    },
    modo: 'ciencia',
    valores: { nome: 'Ana <b>Moura</b>', cargo: ' ' },
    marca: { empresa: 'Norte' },
    signatarios: [
      { nome: 'Ana', rotulo: 'Colaborador', papel: 'assinar' },
      { nome: 'Rui', rotulo: 'Cópia', papel: 'observador' },
      { nome: '', rotulo: 'Empresa', papel: 'aprovar' },
    ],
  })
  // The returned title is plain text; the body below has the same value escaped.
  expect(titulo).toBe('Termo de Ana <b>Moura</b>')
  // A blank value counts as missing, and "constructor" must not be found through the object's
  // prototype.
  expect(faltaram).toEqual(['cargo', 'constructor'])
  expect(html).toContain('<p>Eu, <b>Ana &lt;b&gt;Moura&lt;/b&gt;</b>, [cargo], recebi o uniforme.</p><p>Devolvo-o')
  // The observer gets no place and uses up no number, so the company is `assinatura_2`, with its
  // label standing in for the empty name.
  expect(
    [...html.matchAll(/data-lugar="(\w+)".*?<b>(.*?)<\/b><div class="cargo">(.*?)</g)].map(([, ...achado]) => achado),
  ).toEqual([
    ['assinatura_1', 'Ana', 'Colaborador — ciente'],
    ['assinatura_2', 'Empresa', 'ciente'],
  ])
})

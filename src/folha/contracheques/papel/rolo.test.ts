// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { contrachequeDeExemplo } from '../contrachequeDeExemplo'
import { escoparCss } from './escoparCss'
import { acharModelo, normalizarEstilo } from './modelosDaEmpresa'
import { ordenarParaImpressao } from './ordemDeImpressao'
import { montarRoloDeImpressao } from './rolo'

/**
 * The id doubles as the colour, so a becomes #aaaaaa. The name tries to close the body and open a
 * style, which would upset the cutting of the page if it were not escaped.
 */
const item = (empresa: string, modelo = 'classico') => ({
  modelo: acharModelo(modelo)!,
  doc: contrachequeDeExemplo('mensal', { id: empresa, nome: `</body><style>${empresa}`, cor: `#${empresa.repeat(6)}` }),
})

test.each([
  ['html, body{margin:0}', '.g{margin:0}'],
  ['body .a,tbody tr,:is(b, i){content:"}"}', '.g .a, .g tbody tr, .g :is(b, i){content:"}"}'],
  ['@import "x";@page{size:A4}@media print{p{top:0}}', '@media print{.g p{top:0}}'],
])('o estilo %s, preso ao seu trecho', (css, preso) => expect(escoparCss(css, '.g')).toBe(preso))

test('cada empresa fica com a sua cor, escrita uma vez só', () => {
  // Order a, a, b, a makes three stretches: the last a is not joined to the first two, because b
  // is printed between them, yet it reuses their class.
  const { html, trechos, documentos } = montarRoloDeImpressao(['a', 'a', 'b', 'a'].map(id => item(id)))
  expect([documentos, trechos]).toEqual([4, 3])
  expect(html.match(/(?<=rolo-trecho )rolo-g\d/g)).toEqual(['rolo-g1', 'rolo-g2', 'rolo-g1'])
  // Two companies, two colour rules, although a appears in two stretches.
  expect(html.match(/\S+--cor:#\w+/g)).toEqual(['.rolo-g1{--cor:#aaaaaa', '.rolo-g2{--cor:#bbbbbb'])
  // One opening style tag and one closing body tag mean that the company names stayed text;
  // without a landscape model the named page is not mentioned.
  expect(html.match(/<style|<\/body|deitada/g)).toEqual(['<style', '</body'])
  // Same company, another model: the key differs, so it gets a second class and the landscape page
  // applies to that class only.
  expect(montarRoloDeImpressao([item('a'), item('a', 'ficha-anual')]).html).toContain('.rolo-g2 .folha{page:deitada}')
})

test('em duas vias, o modelo da empresa leva o estilo junto', () => {
  // The base is moderno on purpose: with two copies it gives way to duas-vias, while colour and
  // hidden CPF must survive the change.
  const modelo = {
    id: 'x',
    nome: 'X',
    base: 'moderno',
    estilo: normalizarEstilo({ cor: '#123456', mostrarCpf: false }),
  }
  const { html } = montarRoloDeImpressao([{ ...item('a'), modelo }], { vias: 2, detalhe: '<todos>' })
  expect(html.match(/class="recibo"/g)).toHaveLength(2)
  // The colour is the model's, not the company's #aaaaaa, and the bar counts one document even
  // though two copies are printed.
  expect(html).toMatch(/\.rolo-g1\{--cor:#123456.*1 documento · &lt;todos&gt;/s)
  expect(html).not.toContain('***.')
})

test.each([1, 2] as const)(
  'em %i via(s), uma folha separa-se da seguinte por uma quebra só: duas deixariam uma em branco',
  vias => {
    const { html } = montarRoloDeImpressao(
      ['a', 'a', 'a', 'b', 'b', 'a'].map(id => item(id)),
      { vias },
    )
    const { body, head } = new DOMParser().parseFromString(html, 'text/html')
    // Collects each rule that forces a page break, with its selector and the side on which it
    // breaks.
    const regras = [...head.querySelector('style')!.textContent.matchAll(/([^{}]+)\{[^{}]*break-(before|after):page/g)]
    // Counts the rules that break on the given side of a sheet, whether they match the sheet
    // itself or an element around it.
    const quebras = (lado: string, folha: Element, vizinha: Element) =>
      regras.filter(([, seletor = '', onde]) => {
        const alvo = onde === lado && folha.closest(seletor.trim())
        // An element that also contains the neighbour does not end between the two sheets, so its
        // break is not counted there.
        return alvo && !alvo.contains(vizinha)
      }).length
    const folhas = [...body.querySelectorAll('.folha')]
    const entreElas = folhas
      .slice(1)
      .map((folha, i) => quebras('after', folhas[i]!, folha) + quebras('before', folha, folhas[i]!))
    // Six sheets have five boundaries, inside a company's stretch as well as between stretches,
    // and each must have exactly one break.
    expect(entreElas).toEqual([1, 1, 1, 1, 1])
  },
)

// By workplace only C has one, and A and B then follow by name. By registration number 9 comes
// before 10, and C, without one, is last.
test.each([
  ['posto', 'CAB'],
  ['matricula', 'BAC'],
] as const)('por %s, quem não tem fica no fim', (ordem, nomes) => {
  const itens = [
    ['B', '9', ''],
    ['A', '10', ''],
    ['C', '', 'Sede'],
  ].map(([nome = '', matricula, posto]) => ({
    posto,
    doc: { ...item('a').doc, pessoa: { nome, matricula } },
  }))
  expect(ordenarParaImpressao(itens, ordem).map(({ doc }) => doc.pessoa.nome)).toEqual([...nomes])
})

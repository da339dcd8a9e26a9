// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { assinaturasDoPapel, destaquesDoPapel, lugaresDeAssinatura, secaoDoPapel, tabelaDoPapel } from './blocos'
import { elementosDoTopoPadrao, normalizarLayout } from './desenho'
import { costurarPapeis, montarPapel, type Papel, valoresDoLayout } from './documentoLayout'
import { layoutDesenhado } from './faixas'

/**
 * A null `layout` asks for the system header; leaving it undefined would send `montarPapel` to the
 * design saved for `relatorio`, and the results would depend on it.
 */
const papel: Papel = {
  relatorio: 'x',
  marca: { empresa: 'Ipê' },
  titulo: 'Recibo',
  corpo: '<p>corpo</p>',
  layout: null,
}
const ler = (html: string) => new DOMParser().parseFromString(html, 'text/html')
/**
 * `outros` come first in the list, ahead of the standard elements, and `mudancas` is merged only
 * into the element whose `id` matches; an unknown `id` leaves the standard header as it is.
 */
const comCampo = (id: string, mudancas: object, ...outros: object[]) =>
  normalizarLayout({
    topo: { elementos: [...outros, ...elementosDoTopoPadrao().map(e => (e.id === id ? { ...e, ...mudancas } : e))] },
  })!

const MAU = `"'><img src=x onerror=alert(1)></style></title><script>alert(2)</script>`

test('nada que vem de um cadastro vira marcação no papel', () => {
  const marca = { empresa: MAU, sublinha: MAU, logoDataUrl: `data:image/png;base64,AA"onerror="x`, cor: MAU }
  const corpo =
    secaoDoPapel(MAU, '') +
    destaquesDoPapel([{ rotulo: MAU, valor: MAU, apoio: MAU }]) +
    tabelaDoPapel([{ cabecalho: MAU, largura: MAU }], []) +
    assinaturasDoPapel([
      { nome: MAU, cargo: MAU, rubricaDataUrl: MAU, detalhes: [MAU], declaracao: MAU },
      { nome: MAU },
    ]) +
    lugaresDeAssinatura([{ marca: MAU, nome: MAU, dica: MAU }])
  const tudo = {
    ...papel,
    marca,
    titulo: MAU,
    identificacao: MAU,
    selo: { texto: MAU, cor: MAU },
    tituloJanela: MAU,
    corpo,
  }
  const layout = comCampo('titulo', {}, { id: 'logo', tipo: 'imagem' }, { id: 't', tipo: 'texto', conteudo: MAU })
  // One pass takes the system header and the other the drawn one, since they write the same fields
  // through different code; the second also tries to end the style sheet early through
  // `estiloExtra`.
  for (const html of [montarPapel(tudo), montarPapel({ ...tudo, layout, estiloExtra: `</style>${MAU}` })]) {
    const documento = ler(html)
    expect(documento.querySelectorAll('[onerror]')).toHaveLength(0)
    // The paper carries its own scripts for fitting and printing, so only those holding `alert`
    // count.
    expect([...documento.querySelectorAll('script')].filter(s => s.textContent?.includes('alert'))).toHaveLength(0)
  }
})

// 01:30 UTC on the 31st is 22:30 on the 30th three hours behind, so day and hour move together; a
// bare date has no hour and must keep its day. Each row sets `emitidoEm`, so the 0 given as the
// current time is not used.
test.each([
  ['2026-12-30', '30/12/2026', ''],
  ['2026-12-31T01:30:00Z', '30/12/2026', '22:30'],
  [new Date('2026-12-31T01:30:00Z'), '30/12/2026', '22:30'],
])('o cabeçalho de um papel emitido em %s diz o dia certo', (emitidoEm, data, hora) =>
  expect(valoresDoLayout({ ...papel, emitidoEm }, 0)).toMatchObject({ data, hora }),
)

test('cada via é uma folha com o cabeçalho e o rodapé do papel', () => {
  const documento = ler(montarPapel({ ...papel, rodape: 'fim', vias: true, paginas: ['<i>um</i>', '<i>dois</i>'] }))
  const folhas = [...documento.querySelectorAll('.folha')]
  expect(folhas.map(f => f.querySelector('.corpo')?.textContent)).toEqual(['um', 'dois'])
  for (const folha of folhas) {
    expect(folha.querySelector('.nome')?.textContent).toBe('Ipê')
    expect(folha.querySelector('.rodape-tela')?.textContent).toBe('fim')
  }
  // One copy is enough: it is fixed to the page in print, and browsers repeat fixed boxes on each
  // sheet.
  expect(documento.querySelectorAll('.rodape-papel')).toHaveLength(1)
})

test('papéis costurados guardam cada um o seu rodapé e imprimem uma vez só', () => {
  const html = costurarPapeis(['Um', 'Dois', 'Três'].map(rodape => montarPapel({ ...papel, rodape })))
  const documento = ler(html)
  expect(documento.body.classList.contains('costurado')).toBe(true)
  expect([...documento.querySelectorAll('.rodape-tela')].map(r => r.textContent)).toEqual(['Um', 'Dois', 'Três'])
  // Two pieces mean one occurrence: `costurarPapeis` drops the scripts of every paper but the
  // last.
  expect(html.split('window.print()')).toHaveLength(2)
  expect(costurarPapeis([])).toBe('')
})

// Positions are tenths of a millimetre: going from 120 to 180 lowers the label by 6 mm.
test.each([
  ['desce para baixo do número', { y: 120 }, 180],
  ['sobe quando embaixo não cabe', { y: 150, h: 80 }, 10],
  ['fica onde está quando não cabe em lugar nenhum', { y: 110, h: 120 }, 110],
  ['fica onde está quando não encosta nele', { y: 175 }, 175],
])('a etiqueta %s', (_, selo, y) => {
  const elementos = layoutDesenhado(comCampo('selo', selo)).topo.elementos
  expect(elementos.find(e => e.id === 'selo')?.y).toBe(y)
})

test.each([
  ['escuro sobre forma escura', '#111827', [{ preenchimento: '#0f172a' }], '#ffffff'],
  ['branco sobre forma escura', '#ffffff', [{ preenchimento: '#0f172a' }], '#ffffff'],
  ['branco no papel branco', '#ffffff', [], '#0f172a'],
])('o título %s continua legível', (_, cor, formas, sai) => {
  // At 190 by 25 mm the shape spans the whole portrait width, and it is listed before the title so
  // that the title lies over it.
  const atras = formas.map((forma, i) => ({ id: `f${i}`, tipo: 'forma', x: 0, y: 0, w: 1900, h: 250, ...forma }))
  const documento = ler(montarPapel({ ...papel, layout: comCampo('titulo', { cor }, ...atras) }))
  expect(documento.querySelector<HTMLElement>('[data-el=titulo] .tx')?.style.color).toBe(sai)
})

/*
 * Prints papers in a real browser and checks the result, either in the text of the PDF pages or in
 * measures taken from the page. One browser page serves all the tests, so each one loads its own
 * paper with montar, directly or through imprimir, before measuring. The adjustment functions are
 * sent to the browser as source text and run there on the document.
 */
import type { Browser, Page } from '@playwright/test'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirNavegador } from '../../../ferramentas/base/navegador'
import { linhasDosItens } from '../pdf/leitor'
import { ajustarTextos, apertarTabelas, marcarFolhasCurtas } from './ajuste'
import { assinaturasDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from './blocos'
import { normalizarLayout } from './desenho'
import { montarPapel, type Papel } from './documentoLayout'
import { semScripts } from './html'

let navegador: Browser
let pagina: Page
beforeAll(async () => {
  navegador = await abrirNavegador()
  pagina = await navegador.newPage()
})
// The browser may be undefined here if opening it failed in beforeAll.
afterAll(() => navegador?.close())

const layout = normalizarLayout({
  topo: {},
  rodape: { elementos: [{ id: 'pe', tipo: 'texto', conteudo: 'Central 24 horas', w: 900 }] },
  numeracao: { ativo: true },
})
/**
 * Rows are numbered from 0, so each has a text of its own and the last one is pessoa-(linhas - 1).
 * That is how the tests notice a lost or repeated row.
 */
const papelCom = (linhas: number): Papel => ({
  relatorio: 'extras-a-pagar',
  marca: { empresa: 'Ipê Portaria' },
  titulo: 'Extras',
  layout,
  rodape: 'Conferido com as escalas.',
  corpo:
    tabelaDoPapel(
      [{ cabecalho: 'Pessoa' }],
      Array.from({ length: linhas }, (_, i) => `<tr><td>pessoa-${i}</td></tr>`),
    ) + assinaturasDoPapel([{ nome: 'Direção' }]),
})

async function montar(papel: Papel): Promise<void> {
  // The paper's own scripts are removed, so that the adjustments run when the test calls for them.
  await pagina.setContent(semScripts(montarPapel(papel)))
  // The template string inserts the function's source, so the function has to stand by itself:
  // imports and outer variables do not exist in the browser page.
  await pagina.evaluate(`(${marcarFolhasCurtas})(document)`)
}

/** O texto de cada página que sai da impressora. */
async function imprimir(papel: Papel): Promise<string[][]> {
  await montar(papel)
  const bytes = await pagina.pdf({ preferCSSPageSize: true, printBackground: true })
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const pdf = await getDocument({ data: new Uint8Array(bytes), verbosity: 0 }).promise
  const paginas: string[][] = []
  for (let n = 1; n <= pdf.numPages; n++) {
    const { items } = await (await pdf.getPage(n)).getTextContent()
    // pdf.js also returns marks that carry no text, and those are dropped. Positions 4 and 5 of
    // the transform are the x and y from which linhasDosItens rebuilds the lines.
    const itens = items.flatMap(i => ('str' in i ? [{ str: i.str, x: i.transform[4], y: i.transform[5] }] : []))
    paginas.push(linhasDosItens(itens, n).map(linha => linha.texto))
  }
  return paginas
}

test('cabeçalho, rodapé, alto da tabela e número saem em todas as páginas, e cada linha uma vez só', async () => {
  const paginas = await imprimir(papelCom(90))
  expect(paginas.length).toBeGreaterThanOrEqual(3)
  for (const [i, linhas] of paginas.entries()) {
    expect(linhas[0]).toContain('Extras')
    expect(linhas.join('\n')).toContain('Ipê Portaria')
    expect(linhas).toContain('Pessoa')
    // The order at the foot is fixed: the paper's own footer, the layout's footer, then the page
    // number.
    expect(linhas.slice(-3)).toEqual([
      'Conferido com as escalas.',
      'Central 24 horas',
      `Página ${i + 1} de ${paginas.length}`,
    ])
  }
  const pessoas = paginas.flat().filter(linha => linha.startsWith('pessoa-'))
  // Comparing the whole list in order catches a row that is missing, printed twice or out of place
  // at a page break.
  expect(pessoas).toEqual(Array.from({ length: 90 }, (_, i) => `pessoa-${i}`))
})

test('um papel curto toma uma página só, com as assinaturas no pé', async () => {
  const [unica, ...outras] = await imprimir(papelCom(3))
  expect(outras).toEqual([])
  // These two lines sit right above the three footer lines, hence the slice from -5 to -3.
  expect(unica!.slice(-5, -3)).toEqual(['Direção', 'assinatura, nome e cargo'])
  // imprimir leaves the paper loaded, so the same document can be measured after printing. Three
  // rows are far too short to fill 500 pixels, so the gap shows that the signatures were pushed
  // down.
  const vao = await pagina.evaluate(() => {
    const topoDe = (seletor: string) => document.querySelector(seletor)!.getBoundingClientRect().top
    return topoDe('.assinaturas') - topoDe('.dados')
  })
  expect(vao).toBeGreaterThan(500)

  // O Firefox somaria o cabeçalho e o rodapé à altura que a linha do corpo pedisse, e abriria outra folha.
  await pagina.emulateMedia({ media: 'print' })
  // computedStyleMap gives the height as declared, "auto", where getComputedStyle would give the
  // pixels in use and hide the difference.
  const alturas = await pagina.evaluate(() =>
    ['tbody', 'tbody>tr', 'tbody>tr>td'].map(parte =>
      String(document.querySelector(`.quadro>${parte}`)!.computedStyleMap().get('height')),
    ),
  )
  // The page is shared, so the print media must not remain for the next tests.
  await pagina.emulateMedia({ media: null })
  expect(alturas).toEqual(['auto', 'auto', 'auto'])
})

test('o que termina rente ao fim da página não abre uma folha vazia', async () => {
  // Heights 4 mm apart make the content end at different distances from the page's edge. A blank
  // sheet at the end would have no "Fim" in it.
  for (const altura of [236, 240, 244, 248]) {
    const corpo = `<div style="height:${altura}mm"></div>${secaoDoPapel('', notaDoPapel('Fim'))}`
    const paginas = await imprimir({ ...papelCom(0), layout: null, corpo })
    expect(paginas.at(-1), `${altura} mm`).toContain('Fim')
  }
})

test('as assinaturas não saem sozinhas numa página, nem uma palavra comprida põe colunas para fora', async () => {
  const ultimas = []
  // Varying the number of rows moves the end of the table around the page break. In each case the
  // last page has to hold the last row too, so the signatures have company.
  for (const linhas of [25, 27, 29, 31, 33]) {
    const paginas = await imprimir(papelCom(linhas))
    ultimas.push(paginas.at(-1)!.some(linha => linha === `pessoa-${linhas - 1}`))
  }
  expect(ultimas).not.toContain(false)

  const colunas = ['Cliente', 'Posto', 'Valor'].map(cabecalho => ({ cabecalho }))
  // It has 51 characters with no space or hyphen, beyond the 28 from which partirPalavrasCompridas
  // allows a break.
  const nome = 'financeiro.contas.a.pagar@vigilancia.exemplo.com.br'
  await montar({
    ...papelCom(1),
    corpo: tabelaDoPapel(colunas, [`<tr><td>${nome}</td><td>${nome}</td><td>${nome}</td></tr>`]),
  })
  expect(await pagina.evaluate(() => document.querySelector<HTMLElement>('.dados')!.offsetWidth)).toBeLessThanOrEqual(
    719,
  )
})

test.each([
  ['que a letra deste aparelho faz larga demais diminui até caber', 26, true],
  ['que cabe fica como está', 5, false],
  ['que nem assim caberia também', 90, false],
])('a tabela %s', async (_, quantias, diminui) => {
  const colunas = Array.from({ length: quantias }, () => ({ cabecalho: 'Mês' }))
  const linha = `<tr>${'<td>100</td>'.repeat(quantias)}</tr>`
  await montar({ ...papelCom(1), corpo: tabelaDoPapel(colunas, [linha]) })
  // Measures the table's width and the letters of a heading and of a cell, before and after
  // apertarTabelas.
  const medir = () =>
    pagina.evaluate(() => {
      const tabela = document.querySelector<HTMLElement>('.dados')!
      const letras = ['th', 'td'].map(qual => Number.parseFloat(getComputedStyle(tabela.querySelector(qual)!).fontSize))
      return { largura: tabela.offsetWidth, letras }
    })
  const antes = await medir()
  await pagina.evaluate(`(${apertarTabelas})(document)`)
  const depois = await medir()
  // Equality covers width and letters together: a table that cannot fit even when reduced must not
  // end up with smaller letters for nothing.
  if (!diminui) return expect(depois).toEqual(antes)
  expect(antes.largura).toBeGreaterThan(719)
  expect(depois.largura).toBeLessThanOrEqual(719)
  for (const [i, letra] of depois.letras.entries()) expect(letra).toBeLessThan(antes.letras[i]!)
})

test('o texto comprido encolhe até caber, e o que nem assim cabe é dito', async () => {
  // Each box is 40 mm by 6 mm with letters of 10 points, so the amount of text alone decides what
  // happens.
  const caixa = (id: string, conteudo: string) => ({ id, tipo: 'texto', conteudo, w: 400, h: 60, tamanho: 100 })
  const topo = {
    elementos: [caixa('cabe', 'Ipê'), caixa('encolhe', 'palavra '.repeat(6)), caixa('sobra', 'palavra '.repeat(60))],
  }
  await montar({ ...papelCom(1), layout: normalizarLayout({ topo }) })
  const sobram = await pagina.evaluate(`(${ajustarTextos})(document)`)
  // ajustarTextos returns the ids of the texts that still overflow.
  expect(sobram).toEqual(['sobra'])
  const tamanhos = await pagina.evaluate(() =>
    ['cabe', 'encolhe', 'sobra'].map(id =>
      Number.parseFloat(document.querySelector<HTMLElement>(`[data-el=${id}] .tx`)!.style.fontSize),
    ),
  )
  expect(tamanhos[0]).toBe(10)
  expect(tamanhos[1]).toBeLessThan(10)
  expect(tamanhos[1]).toBeGreaterThan(6)
  // Shrinking stops at 6 points, even though the text still overflows.
  expect(tamanhos[2]).toBe(6)
})

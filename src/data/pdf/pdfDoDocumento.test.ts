/*
 * Builds the PDF module into a script, runs it in a real browser page and compares its PDFs with
 * what the browser itself prints. One build and one browser serve the whole run, while each call
 * to naPagina opens a page of its own and closes it. Papers come from montarPapel, with a shared
 * base whose body or orientation a test replaces, or from HTML written out in the test. Checks
 * read the raw PDF text by regular expressions, or the signature places returned along with the
 * blob.
 */
import type { Browser } from '@playwright/test'
import { build } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirNavegador } from '../../../ferramentas/base/navegador'
import { assinaturasDoPapel, lugaresDeAssinatura, secaoDoPapel, tabelaDoPapel } from '../papel/blocos'
import { montarPapel, type Papel } from '../papel/documentoLayout'
import type { LugarDeAssinatura } from './paginas'

let navegador: Browser
let modulo: string

beforeAll(async () => {
  // The build stays in memory and comes out as an iife named pdf, so once the script is added to a
  // page, the code passed to evaluate can call pdf.pdfDoDocumento directly.
  const saida = await build({
    configFile: false,
    logLevel: 'silent',
    publicDir: false,
    build: {
      write: false,
      minify: false,
      lib: { entry: 'src/data/pdf/pdfDoDocumento.ts', formats: ['iife'], name: 'pdf' },
    },
  })
  const [primeira] = Array.isArray(saida) ? saida : []
  modulo = primeira!.output[0].code
  navegador = await abrirNavegador()
})
// When the setup fails before the browser opens, navegador is still undefined and there is nothing
// to close.
afterAll(() => navegador?.close())

/**
 * Rows differ in height: row 0 repeats the sentence once and row 3 four times, so page breaks
 * don't fall at a regular step.
 */
const linha = (i: number) => `<tr><td>${i}</td><td>${'A ronda terminou sem alteração. '.repeat(1 + (i % 4))}</td></tr>`
const papel: Papel = {
  relatorio: 'documento-da-empresa',
  marca: { empresa: 'Ipê Portaria' },
  titulo: 'Contrato',
  layout: null,
  rodape: 'Uma via para cada parte.',
  corpo:
    secaoDoPapel(
      'Rondas',
      tabelaDoPapel(
        [{ cabecalho: 'Nº' }, { cabecalho: 'Relato' }],
        Array.from({ length: 55 }, (_, i) => linha(i)),
      ),
    ) +
    `<p>${'A contratada responde pelos danos que a sua equipe causar. '.repeat(120)}</p>` +
    lugaresDeAssinatura([
      { marca: 'assinatura_1', nome: 'Zuleica Prado', dica: 'contratante' },
      { marca: 'assinatura_2', nome: 'Ipê Portaria', dica: 'contratada' },
    ]) +
    assinaturasDoPapel([{ nome: 'Testemunha' }]),
}
/**
 * The word boundary leaves out the /Pages tree node, because the s after Page is no boundary. With
 * no match the result is undefined.
 */
const paginasDe = (pdf: string) => pdf.match(/\/Type\s*\/Page\b/g)?.length

/** O que a página da tela devolve, com o módulo dos PDFs dentro dela. */
async function naPagina<T>(chamada: string, html: string): Promise<{ resposta: T; impresso: string }> {
  const pagina = await navegador.newPage()
  await pagina.setContent('<!doctype html><body></body>')
  await pagina.addScriptTag({ content: modulo })
  // The HTML travels as a JSON string literal inside the evaluated code, with each closing-tag
  // slash escaped; the call sees it as html and can use texto to turn a blob into latin1 text, one
  // character per byte.
  const resposta = (await pagina.evaluate(
    `(async html => { const texto = async blob => new TextDecoder('latin1').decode(await blob.arrayBuffer()); ${chamada} })(${JSON.stringify(html).replaceAll('</', '<\\/')})`,
  )) as T
  // The same page is then loaded with the paper itself and printed by the browser, which gives the
  // reference. The print call is swapped for void 0 so that loading the paper does not start a
  // print.
  await pagina.setContent(html.replaceAll('window.print()', 'void 0'))
  const impresso = (await pagina.pdf({ preferCSSPageSize: true, printBackground: true })).toString('latin1')
  await pagina.close()
  return { resposta, impresso }
}

test.each([
  ['em pé', undefined],
  ['deitado', 'paisagem'],
] as const)(
  'o PDF de um papel %s tem as páginas da impressão, com os lugares de assinar inteiros',
  async (_, orientacao) => {
    const html = montarPapel({ ...papel, ...(orientacao && { orientacao }) })
    const {
      resposta: { lugares, pdf },
      impresso,
    } = await naPagina<{ lugares: LugarDeAssinatura[]; pdf: string }>(
      'const { blob, lugares } = await pdf.pdfDoDocumentoComLugares(html); return { lugares, pdf: await texto(blob) }',
      html,
    )

    expect(paginasDe(pdf)).toBe(paginasDe(impresso))
    // This also rules out two undefined counts passing as equal in the comparison before it.
    expect(paginasDe(pdf)).toBeGreaterThan(2)
    const [um, dois] = lugares
    expect(um!.pagina).toBeGreaterThan(2)
    // Both places must share page, top and height, with the second to the right of the first:
    // neither was moved or cut without the other.
    expect(dois).toMatchObject({ marca: 'assinatura_2', pagina: um!.pagina, y: um!.y, h: um!.h })
    expect(um!.x + um!.w).toBeLessThan(dois!.x)
    // h is a fraction of the page height, so a 16 mm place gives about 0.054 on a 297 mm page and
    // 0.076 on a 210 mm one.
    expect(um!.h).toBeCloseTo(16 / (orientacao ? 210 : 297), 2)
  },
)

/**
 * Eleven rows of 20 mm take 220 mm, and the total row brings the table to 240 mm, which leaves too
 * little of a 297 mm page for what follows.
 */
const LINHAS = Array.from({ length: 11 }, (_, i) => `<tr style="height:20mm"><td>${i}</td></tr>`)
test.each([
  [
    'as assinaturas levam o total e a última linha',
    secaoDoPapel('', tabelaDoPapel([{ cabecalho: 'Nº' }], LINHAS, '<tr style="height:20mm"><td>Total</td></tr>')),
  ],
  [
    'um desenho desce inteiro',
    '<div style="height:200mm"></div><div><svg style="width:90mm;height:70mm"></svg></div><p>Sem avaria</p>',
  ],
])('na quebra da página, %s', async (_, corpo) => {
  const assinatura = lugaresDeAssinatura([{ marca: 'assinatura_1', nome: 'Zuleica Prado', dica: 'contratante' }])
  const { resposta } = await naPagina<LugarDeAssinatura[]>(
    'return (await pdf.pdfDoDocumentoComLugares(html)).lugares',
    montarPapel({ ...papel, corpo: corpo + assinatura }),
  )
  expect(resposta[0]!.pagina).toBe(2)
  // y times 297 is the distance in millimetres from the top of the second page. More than 60 means
  // that something tall came down before the signature, instead of the signature moving alone.
  expect(resposta[0]!.y * 297).toBeGreaterThan(60)
})

test('um papel com o tamanho dele sai como na impressora, uma página para cada quebra', async () => {
  // At zoom .70086 a 1600 by 900 slide measures about 1121 by 631 pixels, just within 297 by
  // 167.06 mm at 96 per inch. With the screen rules, the 3000 px nav and the .3 zoom would give
  // other pages, so three pages show that the print rules were applied.
  const slide = '<section><h1>Proposta</h1></section>'
  const html = `<!doctype html><style>
    @page{size:297mm 167.06mm;margin:0}
    body{margin:0}
    section{width:1600px;height:900px;background:#1e3a8a;zoom:.3}
    @media print{nav{display:none}section{zoom:.70086}section:not(:last-of-type){break-after:page}}
    </style><body><nav style="height:3000px">Apresentar</nav><main style="display:flex;flex-direction:column;gap:28px">${slide.repeat(3)}</main></body>`
  const { resposta, impresso } = await naPagina<string>('return texto(await pdf.pdfDoDocumento(html))', html)
  expect([paginasDe(resposta), paginasDe(impresso)]).toEqual([3, 3])
  // MediaBox is in points, 72 per inch, hence the division by 72 and the product with 25.4 to get
  // back to millimetres.
  const [, largura, altura] = /MediaBox \[0 0 ([\d.]+) ([\d.]+)\]/.exec(resposta)!.map(Number)
  expect([largura! / 72, altura! / 72].map(polegadas => polegadas * 25.4)).toEqual([
    expect.closeTo(297, 1),
    expect.closeTo(167.06, 1),
  ])
})

const PONTO = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'

// The replaced drawImage skips a drawing unless the photos are marked decoding="sync" and the same
// position was first drawn over 150 ms earlier. On a first pass the lookup gives undefined, the
// comparison is false and the page stays blank, so only a rehearsal followed by a wait fills the
// pages.
test('no Safari, o primeiro PDF já leva as fotos e os fundos de todas as páginas; e uma extensão não lhe muda as cores nem o texto', async () => {
  // Como o Safari: uma página fica em branco com fotos que se abrem à parte, ou sem que já se tenha desenhado igual há um instante.
  const chamada = `
    const normal = await texto(await pdf.pdfDoDocumento(html))
    const { drawImage } = CanvasRenderingContext2D.prototype
    const desenhadas = new Map()
    let papel
    CanvasRenderingContext2D.prototype.drawImage = function (imagem, x, y) {
      papel = decodeURIComponent(imagem.src)
      const igual = [this.getTransform(), x, y].join()
      const abertas = !/<img(?![^>]* decoding="sync")/.test(papel) && performance.now() - desenhadas.get(igual) > 150
      if (abertas) drawImage.call(this, imagem, x, y)
      if (!desenhadas.has(igual)) desenhadas.set(igual, performance.now())
    }
    Object.defineProperty(navigator, 'vendor', { value: 'Apple Computer, Inc.' })
    try {
      return { normal, noSafari: await texto(await pdf.pdfDoDocumento(html)), papel }
    } finally {
      CanvasRenderingContext2D.prototype.drawImage = drawImage
    }`
  const corpo = `${papel.corpo}<img src="${PONTO}" style="width:36mm">`
  const { resposta } = await naPagina<Record<'normal' | 'noSafari' | 'papel', string>>(
    chamada,
    montarPapel({ ...papel, corpo }),
  )
  // Stream lengths stand in for the page images: a page left blank would compress to another size
  // than its normal counterpart.
  const tamanhos = (pdf: string) => pdf.match(/\/Length \d+/g)
  expect(paginasDe(resposta.noSafari)).toBeGreaterThan(2)
  expect(tamanhos(resposta.noSafari)).toEqual(tamanhos(resposta.normal))
  expect(resposta.papel).toMatch(/<html[^>]* translate="no"/)
  expect(resposta.papel).toMatch(/<head><meta name="darkreader-lock"/)
})

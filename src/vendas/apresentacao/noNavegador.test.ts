/*
 * Opens the exported deck in a real browser and drives it as a presenter, a phone user and a
 * client would. The first and last tests share one page and one list of errors, which must still
 * be empty at the end of each; the phone test opens its own context. The same four-slide deck
 * serves them all, with one slide hidden, so three are expected on screen, on paper and in the
 * reading times.
 */
import type { Browser, Frame, Page } from '@playwright/test'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirNavegador } from '../../../ferramentas/base/navegador'
import { letrasQueNaoEncolhem } from '../../../ferramentas/percursos/defeitos'
import { layoutsPorId } from '../layouts/catalogo'
import { htmlDoDeck } from './exportar'
import { capaDeTeste, contextoDeTeste, FOTO_DE_TESTE } from './paraTestes'
import type { LeituraDoDeck } from './roteiros'
import { paginaDoCliente } from './servidor/paginaDoCliente'

const SITE = 'http://apresentacao.teste'

let navegador: Browser
let pagina: Page
/**
 * Filled by the listeners set before the tests and not emptied between them: an error in the first
 * test would also show up in the last.
 */
const erros: string[] = []
beforeAll(async () => {
  navegador = await abrirNavegador()
  pagina = await navegador.newPage({ viewport: { width: 1000, height: 600 } })
  pagina.on('console', mensagem => mensagem.type() === 'error' && erros.push(mensagem.text()))
  pagina.on('pageerror', erro => erros.push(String(erro)))
})
afterAll(() => navegador?.close())

/**
 * The note with `</script>` would close the page's script early if it were written there
 * unescaped. Slides "a" and "b" both carry the logo, which shows whether repeated images are
 * joined.
 */
const contexto = contextoDeTeste([
  capaDeTeste('a', { espacos: { titulo: { t: 'texto', v: 'Um' }, logo: { t: 'logo' } }, notas: 'Respire. </script>' }),
  capaDeTeste('escondido', { oculto: true }),
  capaDeTeste('b', { espacos: { titulo: { t: 'texto', v: 'Dois' }, logo: { t: 'logo' } } }),
  capaDeTeste('c', { espacos: { titulo: { t: 'texto', v: 'Três' } }, notas: 'Fim.' }),
])

const noPalco = (onde: Page | Frame) => onde.locator('.tk-palco h1').textContent()

test('o arquivo se apresenta pelas teclas e pelo toque, mostra as notas e imprime uma folha por slide', async () => {
  const html = htmlDoDeck(contexto, layoutsPorId, { titulo: 'Proposta', presenter: true })
  // Two pieces after the split mean the photo's data occurs exactly once, though two slides show
  // it.
  expect(html.split(FOTO_DE_TESTE)).toHaveLength(2)
  await pagina.setContent(html)
  // The written tag holds only a placeholder, so finding the photo here proves that the page's
  // script has put it back.
  expect(await pagina.locator('.tk-pilha .cp-logo img').first().getAttribute('src')).toBe(FOTO_DE_TESTE)

  await pagina.getByRole('button', { name: 'Apresentar' }).click()
  expect(await noPalco(pagina)).toBe('Um')
  await pagina.keyboard.press('n')
  expect(await pagina.locator('.tk-notas').innerText()).toBe('Respire. </script>')
  await pagina.keyboard.press('Space')
  expect(await pagina.locator('.tk-notas').innerText()).toBe('Sem notas neste slide.')
  // A click on the notes must not change the slide: the presenter may want to scroll or select
  // there.
  await pagina.locator('.tk-notas').click()
  expect(await noPalco(pagina)).toBe('Dois')
  await pagina.keyboard.press('End')
  // Going forward from the last slide stays there.
  await pagina.keyboard.press('ArrowRight')
  expect(await noPalco(pagina)).toBe('Três')
  // At 100 of 1000 points across, the click falls on the left side, which goes back.
  await pagina.mouse.click(100, 200)
  expect(await noPalco(pagina)).toBe('Dois')
  await pagina.keyboard.press('Escape')
  expect(await pagina.locator('.tk-palco > *').count()).toBe(0)

  const pdf = (await pagina.pdf({ preferCSSPageSize: true })).toString('latin1')
  // The word boundary leaves out `/Pages`, the tree node, so only the sheets are counted.
  expect(pdf.match(/\/Type\s*\/Page\b/g)).toHaveLength(3)
  expect(erros).toEqual([])
})

test('no celular os slides cabem na largura, a apresentação se fecha com o dedo, e aberta ela imprime a pilha', async () => {
  const celular = await navegador.newContext({ viewport: { width: 390, height: 700 }, isMobile: true, hasTouch: true })
  const folha = await celular.newPage()
  await folha.setContent(htmlDoDeck(contexto, layoutsPorId, { titulo: 'Proposta', presenter: true }))
  const primeiro = folha.locator('.tk-pilha .tk-sl').first()
  // A margin of 24 on each side leaves 390 − 48 = 342.
  await expect.poll(() => primeiro.boundingBox()).toMatchObject({ x: 24, width: 342 })
  expect(await letrasQueNaoEncolhem(folha)).toEqual([])
  await folha.getByRole('button', { name: 'Apresentar' }).tap()
  const dedos = await celular.newCDPSession(folha)
  // Touches go through the browser's protocol because `tap` uses one finger, and a gesture with
  // two must be tried as well: it should leave the slide where it is.
  const tocar = async (...touchPoints: { x: number; y: number }[]) => {
    await dedos.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
    await dedos.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }
  await tocar({ x: 300, y: 300 }, { x: 350, y: 400 })
  expect(await noPalco(folha)).toBe('Um')
  await tocar({ x: 300, y: 300 })
  expect(await noPalco(folha)).toBe('Dois')
  // Printed while the presentation is still open, the file must hold the whole pile and not just
  // the slide on stage.
  const pdf = (await folha.pdf({ preferCSSPageSize: true })).toString('latin1')
  expect(pdf.match(/\/Type\s*\/Page\b/g)).toHaveLength(3)
  const sair = folha.getByRole('button', { name: 'Sair da apresentação' })
  await sair.tap()
  expect(await primeiro.isVisible()).toBe(true)

  // Um toque num slide da pilha abre-o virado, do tamanho da tela: quem lê vira o celular.
  await folha.locator('.tk-pilha .tk-sl').nth(1).tap()
  expect(await noPalco(folha)).toBe('Dois')
  // Turned on its side, a 16:9 slide 390 wide is 390 × 16 / 9 = 693 high.
  expect(await folha.locator('.tk-palco .tk-sl').boundingBox()).toMatchObject({
    width: expect.closeTo(390, 0),
    height: expect.closeTo(693, 0),
  })
  // With the slide turned, the lower part of the screen is its forward side and the upper part
  // goes back.
  await tocar({ x: 195, y: 600 })
  expect(await noPalco(folha)).toBe('Três')
  await tocar({ x: 195, y: 100 })
  expect(await noPalco(folha)).toBe('Dois')
  await sair.tap()
  await celular.close()
})

test('a cópia do cliente roda presa num quadro, com as fontes dela, e diz quanto de cada slide se leu', async () => {
  const resposta = await paginaDoCliente(contexto, 'Proposta', {})
  const corpo = await resposta.text()
  expect(corpo).not.toContain('Respire')
  // The fake clock has to be in place before the page loads, so that the page's timers run on it.
  await pagina.clock.install()
  // The copy is served with the headers of the real answer, so the browser applies the same limits
  // to it. The outer page just collects the messages that the frame sends.
  await pagina.route(`${SITE}/**`, rota =>
    rota.request().url().endsWith('/pa/1')
      ? rota.fulfill({ body: corpo, headers: Object.fromEntries(resposta.headers) })
      : rota.fulfill({
          contentType: 'text/html',
          body: `<body style="margin:0"><script>leituras=[];onmessage=e=>leituras.push(e.data)</script><iframe src="/pa/1" style="width:1000px;height:600px;border:0">`,
        }),
  )
  await pagina.goto(SITE)
  const quadro = pagina.frames()[1]!
  await quadro.getByRole('button', { name: 'Apresentar' }).click()
  await pagina.keyboard.press('ArrowRight')
  expect(await noPalco(quadro)).toBe('Dois')
  expect(await quadro.evaluate(() => document.fonts.check('600 20px Inter'))).toBe(true)

  // Numa máquina ocupada, chegar ao segundo slide também leva segundos: conta o que se leu entre dois relatos.
  await pagina.clock.runFor(30_500)
  const leituras = await pagina.evaluate<LeituraDoDeck[]>('leituras')
  // The difference between the last two reports leaves out the time spent on the first slide: 15
  // seconds, all on the second.
  const [antes, depois] = leituras.slice(-2).map(({ tkLeitura }) => tkLeitura)
  expect(depois!.fim).toBe(false)
  expect(depois!.ms.map((ms, i) => Math.round((ms - antes!.ms[i]!) / 1000))).toEqual([0, 15, 0])
  expect(erros).toEqual([])
})

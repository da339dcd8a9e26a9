/*
 * Draws a signature in a real browser and measures the image that comes out. The component is
 * bundled in memory together with a small entry script, and the resulting code is injected into a
 * bare page. The image comes back through a global variable, and its pixels are then read inside
 * the page to find where the drawing lies.
 */
import type { Browser, Page } from '@playwright/test'
import { build } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirNavegador } from '../../../ferramentas/base/navegador'

/**
 * Source of the virtual module that mounts the component in the page's main element. Confirming
 * leaves the image in globalThis.imagem, where the test picks it up.
 */
const ENTRADA = `
import { createElement } from 'react'
import { createRoot } from 'react-dom/client'
import { AssinaturaPad } from '/src/assinaturas/pad/AssinaturaPad'
const pad = createElement(AssinaturaPad, {
  titulo: 'Sua assinatura',
  confirmarLabel: 'Usar esta assinatura',
  aoConfirmar: imagem => { globalThis.imagem = imagem },
  aoCancelar: () => {},
})
createRoot(document.querySelector('main')).render(pad)`

let navegador: Browser
let codigo: string

beforeAll(async () => {
  // Nothing is written to disk. The iife format gives one plain script that can be injected into a
  // page without a module loader. NODE_ENV is replaced at build time because the browser has no
  // process object for React to read.
  const saida = await build({
    configFile: false,
    logLevel: 'silent',
    publicDir: false,
    resolve: { tsconfigPaths: true },
    oxc: { jsx: { runtime: 'automatic', development: false } },
    define: { 'process.env.NODE_ENV': '"production"' },
    plugins: [
      {
        name: 'entrada',
        // The entry may arrive as a full path, so the end of the id is compared and mapped to the
        // short name that load recognises.
        resolveId: id => (id.endsWith('entrada') ? 'entrada' : undefined),
        load: id => (id === 'entrada' ? ENTRADA : undefined),
      },
    ],
    build: { write: false, minify: false, lib: { entry: 'entrada', formats: ['iife'], name: 'pad' } },
  })
  const [primeira] = Array.isArray(saida) ? saida : []
  codigo = primeira!.output[0].code
  navegador = await abrirNavegador()
})
// The optional call covers a beforeAll that failed before the browser was open.
afterAll(() => navegador?.close())

/**
 * Draws one stroke through points given as fractions of the canvas, so the same list works at any
 * size: 0.5 on a canvas 300 pixels wide is 150 pixels from its left edge. The pointer goes to the
 * first point before the button is pressed, and each move is split into 12 steps so that the
 * canvas receives intermediate positions.
 */
async function riscar(pagina: Page, pontos: readonly (readonly [x: number, y: number])[]): Promise<void> {
  const { x, y, width, height } = (await pagina.locator('canvas').boundingBox())!
  const ir = (i: number) => pagina.mouse.move(x + pontos[i]![0] * width, y + pontos[i]![1] * height, { steps: 12 })
  await ir(0)
  await pagina.mouse.down()
  for (let i = 1; i < pontos.length; i++) await ir(i)
  await pagina.mouse.up()
}

/** O retângulo que o desenho ocupa na imagem, em partes dela, e o tamanho da imagem. */
const lugarDoDesenho = (pagina: Page, imagem: string) =>
  pagina.evaluate(async endereco => {
    const foto = new Image()
    foto.src = endereco
    await foto.decode()
    const tela = Object.assign(document.createElement('canvas'), { width: foto.width, height: foto.height })
    const pincel = tela.getContext('2d')!
    pincel.drawImage(foto, 0, 0)
    const { data } = pincel.getImageData(0, 0, foto.width, foto.height)
    // Keeps the columns with at least one pixel that is not transparent. Each pixel takes four
    // bytes and the fourth is the alpha, hence the + 3. The measure relies on the undrawn
    // background being transparent.
    const colunas = Array.from({ length: foto.width }, (_, x) => x).filter(x =>
      Array.from({ length: foto.height }, (_, y) => data[(y * foto.width + x) * 4 + 3]!).some(Boolean),
    )
    // The first and last such columns are divided by the width: column 120 of 600 gives 0.2.
    return { tamanho: [foto.width, foto.height], de: colunas[0]! / foto.width, ate: colunas.at(-1)! / foto.width }
  }, imagem)

test('o desenho sai inteiro numa imagem de 600 por 200, também depois de o telefone girar', async () => {
  const pagina = await navegador.newPage({ viewport: { width: 360, height: 740 } })
  await pagina.setContent(
    '<!doctype html><style>canvas{display:block;width:100%;max-width:600px;aspect-ratio:3}</style><main></main>',
  )
  await pagina.addScriptTag({ content: codigo })
  const usar = pagina.getByRole('button', { name: 'Usar esta assinatura' })
  // A click without movement is not a signature, so the button must stay disabled.
  await pagina.locator('canvas').click()
  expect(await usar.isDisabled()).toBe(true)

  await pagina.getByRole('button', { name: 'Apagar' }).click()
  await riscar(pagina, [
    [0.2, 0.5],
    [0.5, 0.2],
    [0.8, 0.7],
  ])
  // Turns the screen after the stroke and before confirming, so the drawing has to survive the
  // change in canvas size.
  await pagina.setViewportSize({ width: 740, height: 360 })
  // Enquanto a tela gira, o botão ainda está fora dela.
  await pagina.waitForFunction(
    botao => botao!.getBoundingClientRect().bottom <= innerHeight,
    await usar.elementHandle(),
  )
  await usar.click()
  const imagem = await pagina.evaluate(() => (globalThis as unknown as { imagem: string }).imagem)
  expect(imagem).toMatch(/^data:image\/png;base64,/)
  // closeTo with one digit accepts a difference below 0.05, which leaves room for the thickness of
  // the line and for rounding. The stroke went from 0.2 to 0.8 of the width and must be found
  // there.
  expect(await lugarDoDesenho(pagina, imagem)).toEqual({
    tamanho: [600, 200],
    de: expect.closeTo(0.2, 1),
    ate: expect.closeTo(0.8, 1),
  })
})

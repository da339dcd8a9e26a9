import { CELULAR, percurso } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

/** Aperta o botão, e só solta depois de a tela andar. */
async function apertarEnquantoAnda(pagina: Page, nome: string, comODedo: boolean, andar: () => Promise<unknown>) {
  const { x, y, width, height } = (await pagina.getByRole('button', { name: nome, exact: true }).boundingBox())!
  const ponto = { x: x + width / 2, y: y + height / 2 }
  if (!comODedo) {
    await pagina.mouse.move(ponto.x, ponto.y)
    await pagina.mouse.down()
    await andar()
    return pagina.mouse.up()
  }
  const tela = await pagina.context().newCDPSession(pagina)
  await tela.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [ponto] })
  await andar()
  await tela.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

for (const [com, aparelho] of [
  ['o mouse', {}],
  ['o dedo', CELULAR],
] as const)
  percurso(`com ${com}, o clique é do botão apertado, ainda que a tela ande antes de soltar`, async ({ abrir }) => {
    const pagina = await abrir('admin', '/app/empresas', aparelho)
    await pagina.getByRole('button', { name: 'Nova empresa' }).waitFor()
    await apertarEnquantoAnda(pagina, 'Nova empresa', com === 'o dedo', () =>
      pagina.evaluate(() => {
        document.querySelector('main')!.style.paddingTop = '80px'
      }),
    )
    await expect(pagina.getByRole('dialog', { name: 'Nova empresa' })).toBeVisible()
  })

percurso('os campos de uma janela ficam no lugar quando chega a resposta que a faz crescer', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/beneficios-conta-corrente')
  let responder = () => {}
  const resposta = new Promise<void>(pronto => {
    responder = pronto
  })
  await rh.route('**/beneficioApurar', async rota => {
    await resposta
    await rota.continue()
  })
  await rh.getByRole('button', { name: 'Apurar um mês' }).click()
  const janela = rh.getByRole('dialog')
  const alto = async () => (await janela.getByRole('combobox', { name: 'Empresa' }).boundingBox())!.y
  await janela.evaluate(nela => Promise.all(nela.getAnimations().map(({ finished }) => finished)))
  const esperando = await alto()
  responder()
  await janela.locator('summary').first().waitFor()
  expect(await alto()).toBe(esperando)
})

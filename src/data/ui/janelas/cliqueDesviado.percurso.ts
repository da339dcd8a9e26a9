import { CELULAR, percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'

for (const [gesto, aparelho] of [
  ['click', {}],
  ['tap', CELULAR],
] as const)
  percurso(`o ${gesto} é do botão apertado, ainda que a tela ande antes de soltar`, async ({ abrir }) => {
    const pagina = await abrir('admin', '/app/empresas', aparelho)
    const botao = pagina.getByRole('button', { name: 'Nova empresa' })
    await botao.waitFor()
    await pagina.evaluate(() => {
      const andar = () => {
        document.querySelector('main')!.style.paddingTop = '80px'
      }
      document.addEventListener('pointerdown', andar, { capture: true, once: true })
    })
    await botao[gesto]()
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

/*
 * Presses a button with the mouse and then by touch while the page slides 80px between press and
 * release, and expects that button's dialog to open in both cases.
 */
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
      // With once, the page moves for the first press alone.
      document.addEventListener('pointerdown', andar, { capture: true, once: true })
    })
    await botao[gesto]()
    await expect(pagina.getByRole('dialog', { name: 'Nova empresa' })).toBeVisible()
  })

/*
 * Drives the home screen at 1280 by 800 to check that the cards fit, do not overlap and can be
 * read in full. The two helpers measure real boxes in the page, one for the cards and one for the
 * menu labels, and the scenario polls the card count because cards fill in as their data arrives.
 */
import { percurso } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

percurso.use({ agora: '2026-11-18 10:00' })

const COMPUTADOR = { viewport: { width: 1280, height: 800 } }

/** Quantos se veem inteiros; e nenhum, se um cobre outro. */
const inteirosAVista = (pagina: Page) =>
  pagina.locator('[data-bloco]:not(:empty)').evaluateAll(cartoes => {
    const lugares = cartoes.map(cartao => cartao.getBoundingClientRect())
    // Each card is compared with the ones after it. The inequalities are strict, so cards that
    // merely touch do not overlap; the test expects a later card of the same column to lie lower
    // down.
    const seCobrem = lugares.some((um, i) =>
      lugares.slice(i + 1).some(outro => outro.top < um.bottom && outro.left < um.right && um.left < outro.right),
    )
    return seCobrem ? 0 : lugares.filter(({ bottom }) => bottom <= innerHeight).length
  })

/** Onde começam os textos do menu, das telas do alto às seções. */
const comecosDoMenu = (pagina: Page) =>
  pagina
    .getByRole('navigation', { name: 'Telas' })
    .locator(':is(a, button) > svg:first-child + span:visible')
    .evaluateAll(textos => [...new Set(textos.map(texto => texto.getBoundingClientRect().x))])

percurso('às dez da manhã veem-se seis cartões sem rolar, e lê-se até ao fim o miúdo de cada um', async ({ abrir }) => {
  for (const quem of ['rh', 'operacoes']) {
    const inicio = await abrir(quem, '/app/dashboard', COMPUTADOR)
    await expect(inicio.locator('[data-bloco="presenca-agora"]')).toContainText(/\d+\/\d+/)
    await expect.poll(() => inteirosAVista(inicio)).toBeGreaterThanOrEqual(6)
    expect(await comecosDoMenu(inicio), 'os textos do menu começam todos na mesma linha').toHaveLength(1)
  }

  const caixa = await abrir('financeiro', '/app/dashboard', COMPUTADOR)
  const rodape = caixa.locator('[data-bloco="recebido-no-mes"] footer')
  // Height over 16 gives a count of lines, which holds while a footer line is 16 px high.
  const linhas = () => rodape.locator('p').evaluate(frase => frase.clientHeight / 16)
  await rodape.getByRole('button', { name: 'ver mais' }).click()
  await expect.poll(linhas).toBeGreaterThan(3)
  // A Set of the first four heights has size 1 when all are equal, so opening one footer must not
  // leave its neighbours shorter.
  const alturas = () =>
    caixa
      .locator('[data-cartao]')
      .evaluateAll(cartoes => new Set(cartoes.slice(0, 4).map(({ clientHeight }) => clientHeight)).size)
  await expect.poll(alturas).toBe(1)
  await rodape.getByRole('button', { name: 'mostrar menos' }).click()
  await expect.poll(linhas).toBe(2)
})

/*
 * Opens the contador page twice, fires pagehide by hand both times, and checks the two outcomes:
 * usage lands in uso_dados under 'sem-ambiente', or, once an environment is stored in the browser,
 * the batch stays waiting.
 */
import { percurso } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

const naPorta = (pagina: Page) => expect(pagina.getByText('Ligue os dois fatores')).toBeVisible()
const sair = (pagina: Page) => pagina.evaluate(() => dispatchEvent(new Event('pagehide')))

percurso(
  'o que o contador usa à porta conta-se; o do cliente que escolheu espera que ele o abra',
  async ({ abrir, servidor }) => {
    const pagina = await abrir('contador', '/contador')
    await naPorta(pagina)
    await sair(pagina)
    const deQuem = async () =>
      (await servidor.meios.banco.buscar<{ orgId: string }>('uso_dados')).map(({ orgId }) => orgId)
    await expect.poll(deQuem).toContain('sem-ambiente')

    await pagina.evaluate(() => localStorage.setItem('tarvo.ambienteDoContador', 'demonstracao'))
    await pagina.reload()
    await naPorta(pagina)
    // Listening starts before pagehide is fired; otherwise the message could pass before anyone
    // waits for it.
    const dito = pagina.waitForEvent('console', aviso => aviso.text().startsWith('[medição]'))
    await sair(pagina)
    expect((await dito).text()).toContain('o lote espera o próximo envio')
  },
)

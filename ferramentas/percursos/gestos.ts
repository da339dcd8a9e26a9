import type { Locator, Page } from '@playwright/test'
import { assentar } from './assentar'

/** No campo da janela aberta, e não no filtro de mesmo nome da tela de trás. */
export async function escolher(pagina: Page, campo: string, opcao: string): Promise<void> {
  await pagina.getByRole('combobox', { name: campo }).last().click()
  await pagina.getByRole('option', { name: opcao, exact: true }).click()
}

/** Um traço, como o de quem assina ou risca uma foto. */
export async function riscar(quadro: Locator): Promise<void> {
  const { x, y, width, height } = (await quadro.boundingBox())!
  const { mouse } = quadro.page()
  await mouse.move(x + width * 0.2, y + height * 0.6)
  await mouse.down()
  await mouse.move(x + width * 0.7, y + height * 0.3, { steps: 5 })
  await mouse.up()
}

/** Como quem clica no menu: um `goto` recarrega a página, e custa segundos. */
export const navegar = (pagina: Page, endereco: string) =>
  pagina.evaluate(para => {
    history.pushState({ idx: (history.state?.idx ?? 0) + 1 }, '', para)
    dispatchEvent(new PopStateEvent('popstate'))
  }, endereco)

/** O trabalhador guarda os pedaços aos poucos; os que passam por ele, na hora. */
async function guardarOsPedacosAbertos(): Promise<void> {
  const { serviceWorker } = navigator
  await serviceWorker.ready
  if (!serviceWorker.controller) await new Promise(pronto => serviceWorker.addEventListener('controllerchange', pronto))
  const pedacos = document.querySelectorAll<HTMLLinkElement>('link[rel=modulepreload], link[rel=stylesheet]')
  await Promise.all([...pedacos].map(async ({ href }) => (await fetch(href)).blob()))
}

/** Numa máquina ocupada a página adia a cópia por até meio minuto; ao sair de vista, guarda-a logo. */
function sairDeVistaPorUmInstante(): void {
  Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true })
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
  Reflect.deleteProperty(document, 'visibilityState')
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
}

/** Sem rede, depois de o aparelho guardar a página e o que ela mostra. Pede `percurso.use({ serviceWorkers: 'allow' })`. */
export async function cortarRede(pagina: Page): Promise<void> {
  await assentar(pagina)
  await pagina.evaluate(guardarOsPedacosAbertos)
  await pagina.evaluate(sairDeVistaPorUmInstante)
  await pagina.waitForTimeout(3_000)
  await pagina.context().setOffline(true)
}

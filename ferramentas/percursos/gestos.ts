import type { Page } from '@playwright/test'

/** No campo da janela aberta, e não no filtro de mesmo nome da tela de trás. */
export async function escolher(pagina: Page, campo: string, opcao: string): Promise<void> {
  await pagina.getByRole('combobox', { name: campo }).last().click()
  await pagina.getByRole('option', { name: opcao, exact: true }).click()
}

/** Sem rede, depois de o aparelho guardar a página e o que ela mostra. */
export async function cortarRede(pagina: Page): Promise<void> {
  await pagina.evaluate(() => navigator.serviceWorker.ready)
  // A cópia do aparelho é guardada um instante depois de a tela ficar pronta.
  await pagina.waitForTimeout(3_000)
  await pagina.context().setOffline(true)
}

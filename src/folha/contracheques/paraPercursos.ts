/*
 * Opens the payslip dialogs in browser tests through the page menu: it clicks the button, then the
 * item, and returns the dialog's locator for the test to act on.
 */
import type { Locator, Page } from '@playwright/test'

async function peloMenu(pagina: Page, item: RegExp, janela: RegExp): Promise<Locator> {
  await pagina.getByRole('button', { name: 'Contracheques', exact: true }).click()
  await pagina.getByRole('menuitem', { name: item }).click()
  return pagina.getByRole('dialog', { name: janela })
}

export const abrirPublicacao = (pagina: Page) => peloMenu(pagina, /^Publicar/, /^Publicar os contracheques/)

export const abrirModelos = (pagina: Page) => peloMenu(pagina, /^Imprimir/, /^Modelos de contracheque/)

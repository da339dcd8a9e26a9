/*
 * Signs the term as the venue would on its phone: it waits for the title, fills in the name, draws
 * on the canvas and confirms, returning once the signed notice is visible.
 */
import { riscar } from '@ferramentas/percursos/gestos'
import { expect, type Page } from '@playwright/test'

/** Na página do termo, no celular da casa. */
export async function assinarPelaCasa(casa: Page): Promise<void> {
  await expect(casa.getByText('Termo de execução de serviço')).toBeVisible()
  await casa.getByLabel(/^Seu nome completo/).fill('Rita Lopes')
  await casa.getByRole('button', { name: 'Conferi, quero assinar' }).click()
  await riscar(casa.locator('canvas'))
  await casa.getByRole('button', { name: 'Confirmar assinatura ✔' }).click()
  await expect(casa.getByText('Termo assinado ✔')).toBeVisible()
}

import type { SmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { expect, type Page } from '@playwright/test'

/** Na página do link: pede o código por e-mail e escreve o que chegou. */
export async function confirmarCodigo(pagina: Page, smtp: SmtpDeTeste): Promise<void> {
  const antes = smtp.cartas.length
  await pagina.getByRole('button', { name: 'Receber por E-mail' }).click()
  await expect(pagina.getByLabel('Código de 6 números')).toBeVisible()
  const codigo = /\b\d{6}\b/.exec(smtp.cartas.slice(antes).at(-1)!.texto)![0]
  await pagina.getByLabel('Código de 6 números').fill(codigo)
}

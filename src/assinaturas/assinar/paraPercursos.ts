import type { SmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { expect, type Page } from '@playwright/test'

/** O da última carta que traz um: os links de outras pessoas podem estar a sair ao mesmo tempo. */
export const codigoQueChegou = ({ cartas }: SmtpDeTeste, desde = 0): string =>
  cartas
    .slice(desde)
    .flatMap(({ texto }) => /(?<![\w/-])\d{6}\b/.exec(texto)?.[0] ?? [])
    .at(-1)!

/** Na página do link: pede o código por e-mail e escreve o que chegou. */
export async function confirmarCodigo(pagina: Page, smtp: SmtpDeTeste): Promise<void> {
  const antes = smtp.cartas.length
  await pagina.getByRole('button', { name: 'Receber por E-mail' }).click()
  await expect(pagina.getByLabel('Código de 6 números')).toBeVisible()
  await pagina.getByLabel('Código de 6 números').fill(codigoQueChegou(smtp, antes))
}

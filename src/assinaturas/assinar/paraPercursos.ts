import type { SmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { expect, type Page } from '@playwright/test'

/** O da última carta de código: ao mesmo tempo podem estar a sair outras, e um link também tem seis números seguidos. */
export const codigoQueChegou = ({ cartas }: SmtpDeTeste, desde = 0): string => {
  const carta = cartas.slice(desde).findLast(({ assunto }) => assunto.endsWith('o seu código'))!
  return /\b\d{6}\b/.exec(carta.texto)![0]
}

/** Na página do link: pede o código por e-mail e escreve o que chegou. */
export async function confirmarCodigo(pagina: Page, smtp: SmtpDeTeste): Promise<void> {
  const antes = smtp.cartas.length
  await pagina.getByRole('button', { name: 'Receber por E-mail' }).click()
  await expect(pagina.getByLabel('Código de 6 números')).toBeVisible()
  await pagina.getByLabel('Código de 6 números').fill(codigoQueChegou(smtp, antes))
}

/** Enquanto o documento se abre, ele empurra para baixo o que vem depois, e o toque seguinte cairia ao lado. */
export async function continuar(pagina: Page): Promise<void> {
  await pagina
    .getByText(/^Página 1 de \d+$/)
    .first()
    .waitFor()
  await pagina.getByRole('button', { name: 'Continuar', exact: true }).click()
}

/** Depois de posta a assinatura. */
export async function concluir(pagina: Page, cpf = ''): Promise<void> {
  const botao = (name: string | RegExp) => pagina.getByRole('button', { name, exact: true })
  await continuar(pagina)
  if (cpf) await pagina.getByLabel('O seu CPF').fill(cpf)
  await pagina.getByLabel('Li o documento inteiro.').check()
  await pagina.getByLabel(/Concordo em assinar eletronicamente/).check()
  await botao('Assinar o documento').click()
  await expect(pagina.getByRole('heading', { name: 'Você assinou o documento' })).toBeVisible()
}

export async function assinarDigitando(pagina: Page, smtp: SmtpDeTeste, cpf = ''): Promise<void> {
  await confirmarCodigo(pagina, smtp)
  await pagina.getByRole('button', { name: 'Assinar aqui', exact: true }).last().click()
  await pagina.getByRole('dialog').getByRole('button', { name: 'Digitar meu nome' }).click()
  await pagina.getByRole('button', { name: 'Usar esta assinatura', exact: true }).click()
  await concluir(pagina, cpf)
}

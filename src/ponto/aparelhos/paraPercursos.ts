/*
 * Playwright steps that create a clock at the central and pair a tablet with it. `criarRelogio`
 * reads the new credentials off the pairing card and returns them in the shape `digitarPareamento`
 * takes. `parearComo` gets the credentials of an existing clock straight from the database
 * instead, then follows the same typing path and waits for the clock screen.
 */
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { escolher } from '@ferramentas/percursos/gestos'
import { RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { DispositivoPareado } from '../tipos'

type Credenciais = Pick<DispositivoPareado, 'deviceId' | 'codigo'>

/** Em "/app/dispositivos". O cartão de pareamento fica aberto. */
export async function criarRelogio(central: Page, nome: string, cliente: string): Promise<Credenciais> {
  await central.getByRole('button', { name: 'Novo relógio', exact: true }).click()
  await central.getByRole('dialog').getByLabel('Nome').fill(nome)
  await escolher(central, 'Cliente', cliente)
  await central.getByRole('button', { name: 'Criar relógio', exact: true }).click()
  const cartao = central.getByRole('dialog', { name: nome }).getByRole('definition')
  // With an array the assertion retries until there are exactly two definitions of eight word
  // characters each. `allTextContents` does not wait, so without this it could read a card that is
  // not filled yet.
  await expect(cartao).toHaveText([/^\w{8}$/, /^\w{8}$/])
  // The card lists the ID before the code, and the destructuring relies on that order.
  const [deviceId, codigo] = (await cartao.allTextContents()).map(texto => texto.toLowerCase())
  return { deviceId, codigo }
}

export async function digitarPareamento(tablet: Page, { deviceId = '', codigo = '' }: Credenciais): Promise<void> {
  await tablet.getByLabel('ID do aparelho').fill(deviceId)
  await tablet.getByLabel('Código').fill(codigo)
  await tablet.getByRole('button', { name: 'Parear', exact: true }).click()
}

/** Faz de uma página aberta em "/parear" o relógio dado: "dispositivo-01" é o do posto-08, do cliente-03. */
export async function parearComo(tablet: Page, servidor: ServidorProprio, dispositivoId: string): Promise<void> {
  await servidor.meios.gatilhos.esperar()
  const relogio = await servidor.meios.banco.ler(`${RAIZ}/dispositivos/${dispositivoId}`)
  await digitarPareamento(tablet, relogio as Credenciais)
  await expect(tablet).toHaveURL(/relogio$/)
}

import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { DispositivoPareado } from '../tipos'

type Credenciais = Pick<DispositivoPareado, 'deviceId' | 'codigo'>

export async function digitarPareamento(tablet: Page, { deviceId = '', codigo = '' }: Credenciais): Promise<void> {
  await tablet.getByLabel('ID do aparelho').fill(deviceId)
  await tablet.getByLabel('Código').fill(codigo)
  await tablet.getByRole('button', { name: 'Parear', exact: true }).click()
}

/** Faz de uma página aberta em "/parear" o relógio dado: "dispositivo-01" é o do posto-08, do cliente-03. */
export async function parearComo(tablet: Page, servidor: ServidorProprio, dispositivoId: string): Promise<void> {
  await servidor.casa.gatilhos.esperar()
  const relogio = await servidor.casa.banco.ler(`${RAIZ}/dispositivos/${dispositivoId}`)
  await digitarPareamento(tablet, relogio as Credenciais)
  await expect(tablet).toHaveURL(/relogio$/)
}

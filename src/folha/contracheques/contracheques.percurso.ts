/*
 * Walks through the payslip models in the browser with two roles, in an order that matters: RH
 * saves a default model, and Financeiro must then find it already chosen in a closed month. It
 * also checks what stays out of reach: publishing and printing while the month is open, and
 * changing the default as Financeiro.
 */
import { percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { papelDoBotao } from '@/escalas/relatorios/paraPercursos'
import { abrirModelos, abrirPublicacao } from './paraPercursos'

// The clock is pinned so that which months are open or paid doesn't depend on the day of the run.
percurso.use({ agora: '2026-11-30 18:00' })

percurso('o RH escolhe o modelo das empresas, e o Financeiro imprime o mês pago nele', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/prefolha')
  const publicacao = await abrirPublicacao(rh)
  await expect(publicacao).toContainText('De fora: o mês ainda não foi fechado')
  await expect(publicacao.getByRole('button', { name: /^Publicar/ })).toHaveCount(0)
  await publicacao.getByRole('button', { name: 'Fechar' }).last().click()

  const modelos = await abrirModelos(rh)
  await expect(modelos).toContainText('estes valores são uma prévia')
  await modelos.getByRole('button', { name: /Férias/ }).click()
  await expect(modelos.frameLocator('iframe').getByText('Período aquisitivo')).toBeVisible()
  await expect(modelos.getByRole('button', { name: /^Imprimir/ })).toBeDisabled()
  await modelos.getByRole('button', { name: /Lote do posto/ }).click()
  await modelos.getByRole('button', { name: 'Usar como padrão destas empresas' }).click()
  await expect(rh.getByText('Padrão gravado.')).toBeVisible()

  const financeiro = await abrir('financeiro', '/app/prefolha?mes=2026-09')
  const doMesPago = await abrirModelos(financeiro)
  await expect(doMesPago).toContainText('Valores do mês FECHADO — o que foi pago.')
  await expect(doMesPago.getByRole('button', { name: /Lote do posto padrão/, pressed: true })).toBeVisible()
  await expect(doMesPago.getByRole('button', { name: /^Usar como padrão/ })).toHaveCount(0)
  const imprimir = doMesPago.getByRole('button', { name: /^Imprimir os/ })
  // Dropping all but the digits leaves the number of people, which works as long as the label has
  // no other number.
  const pessoas = Number((await imprimir.innerText()).replace(/\D/g, ''))
  const papel = await papelDoBotao(imprimir)
  // The paper must hold as many receipts as the button promised.
  await expect(papel.locator('.recibo')).toHaveCount(pessoas)
})

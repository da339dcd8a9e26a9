/*
 * Filters, searches and pages a contracts list, then checks that its address restores the same
 * rows, both on going back from a record and for another user.
 */
import { assentar } from '@ferramentas/percursos/assentar'
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'

percurso('quem volta de um registro acha a lista como a deixou, e quem recebe o link vê a mesma', async ({ abrir }) => {
  const pagina = await abrir('financeiro', '/app/contratos')
  await escolher(pagina, 'Situação', 'Ativo')
  await pagina.getByPlaceholder('Cliente, número ou objeto…').fill('ct-00')
  // A lista se refaz um instante depois da última letra.
  await assentar(pagina)
  await pagina.getByRole('button', { name: 'Próxima página' }).click()
  await assentar(pagina)
  const linhas = pagina.locator('tbody tr')
  await linhas.last().scrollIntoViewIfNeeded()
  const vistas = await linhas.allTextContents()
  const rolagem = () => pagina.locator('main').evaluate(({ scrollTop }) => scrollTop)
  const ateOnde = await rolagem()
  // At zero, the scroll comparison further down would pass even if nothing had been restored.
  expect(ateOnde).toBeGreaterThan(0)
  // Taken before the record opens, because that click puts `contrato=` in the address.
  const endereco = pagina.url()

  await linhas.last().click()
  await expect(pagina).toHaveURL(/contrato=/)
  await pagina.goBack()
  await expect(linhas).toHaveText(vistas)
  // Polled, since the scroll position may come back a moment after the rows.
  await expect.poll(rolagem).toBe(ateOnde)

  const colega = await abrir('admin', endereco)
  await expect(colega.locator('tbody tr')).toHaveText(vistas)
  await expect(colega.getByText('(filtrado)')).toBeVisible()
})

/*
 * Follows a typed name in the browser from the supplier page to the printed position, checking the
 * stored expense along the way.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Despesa } from '@/data/lancamentos/despesa'

percurso('um nome digitado nas contas vira fornecedor e entra na posição impressa', async ({ abrir, servidor }) => {
  const pagina = await abrir('financeiro', '/app/fornecedores')
  await pagina.getByRole('button', { name: 'Ligar ao cadastro' }).click()
  await pagina.getByRole('dialog').getByText('Chaveiro do Largo').click()
  await pagina.getByRole('button', { name: 'Cadastrar e unificar' }).click()
  await expect(pagina.getByText('Chaveiro do Largo: 2 lançamentos unificados.')).toBeVisible()
  // Reads the stored expense, since the message on screen does not prove that the link was
  // written.
  expect((await servidor.meios.banco.ler<Despesa>(`${RAIZ}/despesas/conta-antiga-1`))?.fornecedorId).toBeTruthy()

  // The wait for the popup must start before the click, or the window could open unnoticed.
  const [papel] = await Promise.all([
    pagina.waitForEvent('popup'),
    pagina.getByRole('button', { name: 'Imprimir' }).click(),
  ])
  await expect(papel.getByRole('row', { name: /Chaveiro do Largo/ })).toContainText('505,00')
  await expect(papel.getByRole('row', { name: /Passo Firme/ })).toContainText('CND federal vencida')
})

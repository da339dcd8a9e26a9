import type { Page } from '@playwright/test'

/** O que a folha lê em cada mês pergunta desde quando vale. */
export async function salvarComoCorrecao(pagina: Page) {
  await pagina.getByRole('button', { name: 'Salvar', exact: true }).click()
  const pergunta = pagina.getByRole('dialog', { name: 'Desde quando valem os novos valores?' })
  await pergunta.getByLabel('Sempre foi assim').click()
  await pergunta.getByRole('button', { name: 'Salvar', exact: true }).click()
}

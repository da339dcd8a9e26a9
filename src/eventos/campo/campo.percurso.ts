/*
 * Walks through the field events page in a phone-sized browser. It covers what the back button
 * does with an open window, a half-filled form and an inner screen, and what the invite button
 * leaves on the clipboard.
 */
import { CELULAR, percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'

percurso('o botão de voltar do celular fecha o que está aberto, e pergunta pelo que se digitou', async ({ abrir }) => {
  const celular = await abrir('operacoes', '/app/eventos-campo', CELULAR)
  // Goes back through the browser's history, as the phone's own button does.
  const voltar = () => celular.evaluate(() => history.back())
  const editar = celular.getByRole('button', { name: 'Editar' }).first()
  const janela = celular.getByRole('dialog', { name: 'Editar o evento' })
  await editar.click()
  await expect(janela).toBeVisible()
  await voltar()
  await expect(janela).toBeHidden()

  await editar.click()
  // Typing is what makes the difference from the first round: going back now asks before closing,
  // and choosing to continue must keep the 7.
  await janela.getByLabel('Vigilante').fill('7')
  await voltar()
  await celular.getByRole('button', { name: 'Continuar editando' }).click()
  await expect(janela.getByLabel('Vigilante')).toHaveValue('7')
  await janela.getByRole('button', { name: 'Fechar' }).click()
  await celular.getByRole('button', { name: 'Sair sem salvar' }).click()

  await celular.getByRole('button', { name: 'Abrir a noite' }).first().click()
  await expect(celular.getByText('Quem está na casa')).toBeVisible()
  await voltar()
  await expect(editar).toBeVisible()
})

percurso('o convite vai para a área de transferência com o link da noite', async ({ abrir }) => {
  // The test reads the clipboard itself at the end, and the browser refuses that without these
  // permissions.
  const celular = await abrir('admin', '/app/eventos-campo', {
    ...CELULAR,
    permissions: ['clipboard-read', 'clipboard-write'],
  })
  await celular.getByRole('button', { name: 'Convite' }).last().click()
  await expect(celular.getByText('Convite copiado com o link — cole no grupo do WhatsApp.')).toBeVisible()
  expect(await celular.evaluate(() => navigator.clipboard.readText())).toMatch(/\/confirmar\/\S+/)
})

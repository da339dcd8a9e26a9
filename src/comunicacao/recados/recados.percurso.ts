import { CELULAR, percurso } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

percurso.use({ agora: '2026-11-30 18:00' })

async function escrever(pagina: Page, texto: string) {
  await pagina.getByLabel('Escreva a mensagem').fill(texto)
  await pagina.keyboard.press('Enter')
}
const ultima = (pagina: Page) => pagina.getByRole('list', { name: 'Mensagens' }).getByRole('listitem').last()

percurso('o que se escreve na rua sem sinal chega à central, que responde', async ({ abrir }) => {
  const rua = await abrir('colaborador', '/app/mensagens', CELULAR)
  await expect(ultima(rua)).toContainText('Já pedi um novo ao almoxarifado')
  await rua.context().setOffline(true)
  await escrever(rua, 'O cadeado novo não serve')
  await expect(ultima(rua).getByRole('img', { name: 'saindo' })).toBeVisible()
  await rua.context().setOffline(false)
  await expect(ultima(rua).getByRole('img', { name: 'enviada' })).toBeVisible({ timeout: 30_000 })

  const central = await abrir('operacoes', '/app/mensagens')
  const conversa = central.getByRole('navigation', { name: 'Conversas' }).getByText('O cadeado novo não serve')
  await conversa.click()
  await expect(ultima(rua).getByRole('img', { name: 'lida' })).toBeVisible()
  await escrever(central, 'Levo outro hoje à noite')
  await expect(ultima(rua)).toContainText('Levo outro hoje à noite')
  await expect(ultima(central).getByRole('img', { name: 'lida' })).toBeVisible()
})

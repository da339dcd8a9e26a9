/*
 * Follows one chamado through the browser in two sessions: a client opens it, operations concludes
 * it with an answer, and the client sees that answer without reloading. The same account is then
 * moved to a different client in the database, and after a reload the chamado must be gone. The
 * steps build on each other, since TITULO is what finds the chamado again on both screens and in
 * the database.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { Chamado } from './chamado'

const TITULO = 'A cancela do percurso não abre'

percurso('o cliente pede, a equipe conclui, e outro cliente nunca lê', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const cliente = await abrir('cliente', '/app/portal-financeiro', CELULAR)
  // A fatura sem papel leva ao pedido já escrito.
  await cliente.getByRole('link', { name: 'peça em Chamados' }).first().click()
  await expect(cliente.getByLabel('O que precisa')).toHaveValue(/^2ª via da fatura nº \d+$/)
  await cliente.getByRole('button', { name: 'Cancelar' }).click()
  await cliente.getByRole('button', { name: 'Novo chamado' }).click()
  // last() takes the final match, so another Posto selector earlier in the page does not make the
  // locator ambiguous.
  await cliente.getByRole('combobox', { name: 'Posto' }).last().click()
  // nth counts from zero: this is the second option.
  await cliente.getByRole('option').nth(1).click()
  await cliente.getByLabel('O que precisa').fill(TITULO)
  await cliente.getByLabel('O que aconteceu').fill('Parou hoje cedo.')
  await cliente.getByRole('button', { name: 'Abrir chamado' }).click()
  await expect(cliente.getByText(TITULO)).toBeVisible()

  const central = await abrir('operacoes', '/app/chamados')
  await central.getByText(TITULO).click()
  await escolher(central, 'Situação', 'Concluído')
  await central.getByRole('textbox', { name: 'Resposta' }).fill('Trocamos o motor.')
  await central.getByRole('button', { name: 'Salvar' }).click()
  await expect(cliente.getByText('Resposta: Trocamos o motor.')).toBeVisible()

  // A mesma conta, agora de outro cliente.
  const { uid } = QUEM_ENTRA.cliente
  const [chamado] = await banco.buscar<Chamado>(`${RAIZ}/chamados`, { filtros: [['titulo', '==', TITULO]] })
  // Needs at least two clients in the data; the first one that does not own the chamado will do.
  const outro = (await banco.buscar<{ id: string }>(`${RAIZ}/clientes`, {})).find(({ id }) => id !== chamado!.clienteId)
  await banco.mesclar(`${RAIZ}/usuarios/${uid}`, { clienteId: outro!.id })
  await cliente.reload()
  // Waiting for the button proves the page has rendered; on a page still blank, a count of zero
  // would pass at once.
  await expect(cliente.getByRole('button', { name: 'Novo chamado' })).toBeVisible()
  await expect(cliente.getByText(TITULO)).toHaveCount(0)
})

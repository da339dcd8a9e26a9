/*
 * Browser journeys through access control: a visitor sent to the login returns to the screen first
 * asked for, and a signed-in person without permission is told so.
 */
import { entradaDe } from '@ferramentas/base/entradas'
import { percurso } from '@ferramentas/percursos/percurso'

percurso('quem entra volta à tela que tinha pedido', async ({ abrir, servidor }) => {
  const entrada = entradaDe(servidor, 'rh')
  // Also narrows the type, so that entrada.senha can be read further down.
  if (!('senha' in entrada)) throw new Error('A entrada do RH não tem senha.')
  const pagina = await abrir('ninguem', '/app/funcionarios')
  await pagina.getByText('E-mail', { exact: true }).click()
  await pagina.locator('[name=email]').fill(entrada.email)
  await pagina.locator('[name=senha]').fill('errada')
  await pagina.getByRole('button', { name: 'Entrar' }).click()
  // Waits for an alert with visible text, so the right password is typed after the refusal has
  // arrived.
  await pagina.getByRole('alert').filter({ hasText: /\S/ }).waitFor()
  await pagina.locator('[name=senha]').fill(entrada.senha)
  await pagina.getByRole('button', { name: 'Entrar' }).click()
  await pagina.waitForURL('**/app/funcionarios')
})

percurso('quem não pode abrir uma tela fica sabendo', async ({ abrir }) => {
  const financeiro = await abrir('financeiro', '/app/usuarios')
  await financeiro.getByText('O seu acesso não inclui').waitFor()
})

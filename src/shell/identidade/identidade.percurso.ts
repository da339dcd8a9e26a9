/*
 * Opens two pages under different roles and checks that a name saved in one reaches the other
 * without a reload.
 */
import { percurso } from '@ferramentas/percursos/percurso'

percurso('o que um muda aparece na hora na tela do outro', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/funcionarios')
  const admin = await abrir('admin', '/app/identidade')
  await admin.getByLabel('Nome de exibição').fill('Nome trocado agora')
  await admin.keyboard.press('Enter')
  await rh.getByText('Nome trocado agora').first().waitFor()
})

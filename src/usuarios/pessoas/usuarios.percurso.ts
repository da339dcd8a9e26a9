/*
 * Walks through the life of an access with two browser sessions open at once: the admin creates it
 * and adjusts it, and the new person enters through the invitation link. The person's page then
 * stays open while the admin changes the role, which shows permissions taking effect without a
 * reload. The last part limits the admin to one company and checks that they can no longer grant
 * more than they have. Each step relies on the state left by the one before.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'

percurso('quem recebe o convite entra, e o que pode muda na hora', async ({ abrir, servidor }) => {
  const admin = await abrir('admin', '/app/usuarios')
  await admin.getByRole('button', { name: 'Nova pessoa' }).click()
  await admin.getByLabel(/^Nome/).fill('Sueli Andrade Rocha')
  await admin.getByLabel('Usuário', { exact: true }).fill('sueli')
  await admin.getByLabel(/^Senha provisória/).fill('entrada2026')
  await escolher(admin, 'Papel', 'RH')
  await admin.getByRole('button', { name: 'Criar acesso' }).click()
  await admin.getByRole('button', { name: 'Ajustar o acesso antes' }).click()
  // The user name changes after the access exists but before the invitation is sent, so the
  // invitation must show the new one.
  await admin.getByLabel('Usuário', { exact: true }).fill('sueli.rocha')
  await admin.getByRole('button', { name: 'Atualizar usuário e e-mail' }).click()
  await admin.getByText('Acesso atualizado!').waitFor()
  // Leaves the adjustment form and returns to the invitation, which the next line reads.
  await admin.getByRole('button', { name: 'Cancelar' }).click()
  await expect(admin.getByRole('dialog').getByText('Usuário: *sueli.rocha*')).toBeVisible()
  const convite = await admin.getByRole('dialog').getByText('Pelo computador').innerText()
  // Takes the first link out of the invitation text and opens it in a session with nobody signed
  // in. With no link in the text, the test stops here.
  const sueli = await abrir('ninguem', /http\S+/.exec(convite)![0])
  await sueli.locator('[name=usuario]').fill('sueli.rocha')
  await sueli.locator('[name=senha]').fill('entrada2026')
  await sueli.getByRole('button', { name: 'Entrar' }).click()
  await sueli.getByRole('button', { name: 'Pessoas' }).click()
  // This link is the probe for the role: it shows for RH, goes away for Financeiro and returns
  // with RH, all on the page Sueli already has open.
  const importar = sueli.getByRole('link', { name: 'Importar colaboradores' })
  await importar.waitFor()
  await admin.getByRole('button', { name: 'Fechar' }).click()
  await admin.getByRole('button', { name: 'Editar o acesso de Sueli Andrade Rocha' }).click()
  await escolher(admin, 'Papel', 'Financeiro')
  await admin.getByRole('button', { name: 'Salvar permissões' }).click()
  await importar.waitFor({ state: 'hidden' })

  const soUmaEmpresa = { permissoes: { empresasPermitidas: ['empresa-vigilancia'] } }
  // Written straight to the database, because the point is the admin's own limit and not the
  // screen that sets it.
  await servidor.meios.banco.atualizar(`${RAIZ}/usuarios/${QUEM_ENTRA.admin.uid}`, soUmaEmpresa)
  await admin.getByRole('button', { name: 'Editar o acesso de Sueli Andrade Rocha' }).click()
  await escolher(admin, 'Papel', 'RH')
  // RH with no company chosen reaches all companies, more than the admin now has, so the form
  // warns.
  await expect(admin.getByText('este acesso alcança mais do que o seu')).toBeVisible()
  // Playwright refuses a click that matches several elements, so this also requires that a single
  // company be on offer. Choosing it brings the access within the admin's limit.
  await admin.getByRole('group', { name: 'Empresas', exact: true }).getByRole('button').click()
  await admin.getByRole('button', { name: 'Salvar permissões' }).click()
  await importar.waitFor()
})

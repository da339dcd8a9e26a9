/*
 * Drives the benefits page in a browser through the whole life of one profile: created for a
 * function, given to one person and then to a group, raised, undone and finally removed. The steps
 * build on each other, since each relies on what the previous ones left in the database and on the
 * open page, so they cannot be reordered. Checks alternate between what the page shows and what
 * was stored.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'

/**
 * Without the exact match, Playwright would accept any button whose name merely contains the text.
 */
const clicar = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).click()

percurso('um perfil nasce, é dado, reajustado, e só o Admin o remove em uso', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const ficha = (id: string) => banco.ler<Funcionario>(`${RAIZ}/funcionarios/${id}`)
  // Looks the profile up by name because its id is created during the run and is not known here.
  const guardado = async () =>
    (await banco.ler<ParametrosDoDp>(`${RAIZ}/config/dp`))!.perfis.find(({ nome }) => nome === 'Piscineiro')
  // One person has no profile and the other already has one: the first can be given the new
  // profile directly, the second has to go through an exchange.
  await banco.atualizar(`${RAIZ}/funcionarios/pessoa-060`, { cargo: 'Piscineiro', perfilBeneficioId: '' })
  await banco.atualizar(`${RAIZ}/funcionarios/pessoa-061`, { cargo: 'Piscineiro', perfilBeneficioId: 'asg' })
  const rh = await abrir('rh', '/app/beneficios?aba=beneficios')
  // Locators are resolved when used, so these can be declared before the profile exists.
  const linha = rh.getByRole('row', { name: /^Piscineiro/ })
  const naLista = rh.getByRole('list', { name: 'Perfis' }).getByRole('button', { name: /^Piscineiro/ })

  await escolher(rh, 'Perfil para a função Piscineiro', '+ Criar perfil para esta função')
  await rh.getByLabel('Valor do VR').fill('3000')
  // An unsaved profile cannot be handed out yet.
  await expect(linha).toContainText('salve para dar')
  await expect(naLista).toContainText('novo')
  // Um colega muda outro perfil da mesma lista enquanto isso.
  const { perfis } = (await banco.ler<ParametrosDoDp>(`${RAIZ}/config/dp`))!
  // Writes straight to the database while the page holds an unsaved draft, so the save that
  // follows happens on a list that has changed underneath it.
  await banco.atualizar(`${RAIZ}/config/dp`, { perfis: perfis.with(0, { ...perfis[0]!, nome: 'Do colega' }) })
  // Waiting here makes sure the other change has reached the page before saving.
  await expect(rh.getByRole('list', { name: 'Perfis' })).toContainText('Do colega')
  await clicar(rh, 'Salvar')
  await linha.getByRole('button', { name: 'dar a 1' }).click()
  await clicar(rh, 'Dar o perfil a 1 pessoa')
  await expect(naLista).toContainText('1 ficha')

  await clicar(rh, 'Dar a um grupo…')
  const grupo = rh.getByRole('dialog', { name: 'Dar o perfil a um grupo' })
  await grupo.getByText('Todos', { exact: true }).click()
  await grupo.getByPlaceholder('Buscar nome ou função').fill('piscineiro')
  // The filter finds both people, but the next button says 1 because the first already has this
  // profile.
  await grupo.getByLabel('Marcar a lista (2)').press('Space')
  await clicar(rh, 'Dar o perfil a 1 pessoa')
  await clicar(rh, 'Confirmar a troca')
  await expect(grupo).toContainText('dado a 1 pessoa.')
  await grupo.getByText('Fechar', { exact: true }).click()
  await expect(naLista).toContainText('2 fichas')
  // Polls because the page can report success before the stored record is read back. The old
  // profile must remain in the history.
  await expect
    .poll(() => ficha('pessoa-061'))
    .toMatchObject({
      perfisAnteriores: [{ perfilId: 'asg' }],
      perfilBeneficioOrigem: { tipo: 'lote' },
    })

  await clicar(rh, 'Reajustar…')
  await rh.getByLabel('Reajuste (%)').fill('4,5')
  await clicar(rh, 'Reajustar 1 perfil')
  await clicar(rh, 'Salvar')
  // 3000 raised by 4.5% is 3135, and the value from before is kept as a version.
  await expect.poll(guardado).toMatchObject({ vrValorDiaCentavos: 3135, anteriores: [{ vrValorDiaCentavos: 3000 }] })
  await clicar(rh, 'Desfazer a última versão')
  await clicar(rh, 'Salvar')
  // The empty list is a real check: toMatchObject compares array lengths, so a leftover version
  // would fail.
  await expect.poll(guardado).toMatchObject({ vrValorDiaCentavos: 3000, anteriores: [] })

  // The refusal must also leave the profile in the list.
  await clicar(rh, 'Remover o perfil')
  await expect(rh.getByText('Só o administrador remove um perfil em uso.')).toBeVisible()
  await expect(naLista).toBeVisible()

  const admin = await abrir('admin', '/app/beneficios?aba=beneficios')
  await clicar(admin, 'Piscineiro')
  await clicar(admin, 'Remover o perfil')
  await clicar(admin, 'Remover mesmo assim')
  await clicar(admin, 'Salvar')
  // This looks at the first user's page, still open, so the removal has to arrive there. Both
  // people keep the id of a profile that no longer exists.
  await expect(linha.getByTitle('2 com perfil apagado')).toBeVisible()
})

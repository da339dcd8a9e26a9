/*
 * Runs the field app in real browser pages against a test server, with several people signed in at
 * once. The first journey goes from the administrator's editor to the phone's header, and then
 * raises an alarm on that same phone. The other two check what must be absent for a shared post
 * phone and for someone without a roster, so they first wait for something that must be present.
 */
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'

/**
 * The browser gives computed colours as rgb(), whatever form the style was written in, so the
 * expectations use that form.
 */
const corDoAlto = (pagina: Page) => pagina.locator('header').evaluate(alto => getComputedStyle(alto).backgroundColor)

percurso('o Admin faz um tema, e o app de campo o veste ao recarregar', async ({ abrir, servidor }) => {
  const [admin, celular] = await Promise.all([
    abrir('admin', '/app/aparencia-campo'),
    abrir('colaborador', '/app/campo', CELULAR),
  ])
  const barra = celular.getByRole('navigation', { name: 'Aplicativo de campo' })
  await expect(barra.getByRole('link', { name: 'Início' })).toHaveAttribute('aria-current', 'page')
  await expect.poll(() => corDoAlto(celular)).toBe('rgb(11, 37, 69)')

  await admin.getByRole('button', { name: 'Novo modelo a partir deste' }).click()
  // In rgb() this is 124, 58, 237, the value expected after the reload: 7c is 124, 3a is 58 and ed
  // is 237.
  await admin.getByLabel('Barra do alto: código da cor').fill('#7c3aed')
  await admin.getByRole('button', { name: 'Tornar padrão da empresa' }).click()
  await admin.getByRole('button', { name: 'Salvar aparência' }).click()
  await expect(admin.getByText('Aparência salva.')).toBeVisible()

  // Read once, without polling: the page already open must still wear the old colour after the
  // save. Only the reload brings the new one.
  expect(await corDoAlto(celular)).toBe('rgb(11, 37, 69)')
  await celular.reload()
  await expect.poll(() => corDoAlto(celular)).toBe('rgb(124, 58, 237)')

  const { uid } = QUEM_ENTRA.colaborador
  // Taken from the server's clock, so the alert is dated in the time the server lives in.
  const criadoEm = new Date(servidor.agora()).toISOString()
  const aviso = { texto: 'Volte à base agora', de: 'Central', criadoEm, lidoEm: null, alarme: true }
  await servidor.meios.banco.gravar(`${RAIZ}/equipe_avisos/${uid}`, aviso)
  const alarme = celular.getByRole('alertdialog', { name: 'ALARME DA CENTRAL' })
  await expect(alarme).toBeVisible()
  // The alarm must start at the corner and fill the whole phone screen.
  expect(await alarme.boundingBox()).toMatchObject({ x: 0, y: 0, ...CELULAR.viewport })
  await alarme.getByRole('button', { name: 'Entendi' }).tap()
  await expect(alarme).toBeHidden()
  // Has to come after the alarm is closed, since until then it covers the bar.
  await barra.getByRole('button', { name: 'Mais' }).tap()
  await expect(celular.getByRole('button', { name: 'Sair' })).toBeVisible()
})

percurso('o telefone do posto, que é de todos, não oferece o que é de uma pessoa', async ({ abrir }) => {
  const posto = await abrir('posto', '/app/campo', CELULAR)
  const oQueFazer = posto.getByRole('navigation', { name: 'O que fazer' })
  // Also proves the menu is drawn. Without this wait, the zero count below would pass on a page
  // still loading.
  await expect(oQueFazer.getByRole('link', { name: 'Minha Ronda' })).toBeVisible()
  await expect(oQueFazer.getByRole('link', { name: /Holerite|espelho|escala|ponto|despesa/i })).toHaveCount(0)
})

percurso('quem não tem posto não está de folga: o turno de hoje só aparece para quem tem escala', async ({ abrir }) => {
  const [supervisor, colaborador] = await Promise.all([
    abrir('supervisor', '/app/campo', CELULAR),
    abrir('colaborador', '/app/campo', CELULAR),
  ])
  const turno = (pagina: typeof supervisor) => pagina.getByRole('region', { name: 'Seu turno de hoje' })
  await expect(turno(colaborador)).toBeVisible()
  await expect(supervisor.getByRole('navigation', { name: 'O que fazer' })).toBeVisible()
  // A count of zero is true before the data arrives, so the check waits for the network to go
  // quiet.
  await supervisor.waitForLoadState('networkidle')
  await expect(turno(supervisor)).toHaveCount(0)
})

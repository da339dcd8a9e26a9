/*
 * Walks the tax-regime baseline from the accountant's draft to the lock it puts on the company.
 * The accountant imports the current values, changes the regime and sends the draft; the
 * administrator then reviews and approves it in a second session. The order matters: the company
 * record is changed between sending and approving, so the approval has to show a difference. The
 * last steps check the lock both on the company form and against the database.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { expect, type Page } from '@playwright/test'
import { abrirClienteProprio, abrirComoContador, SUL } from '../paraPercursos'
import { ligarACentral, vincularContador } from '../paraTestes'

/**
 * The exact match keeps "Aprovar" from also finding "Ver e aprovar", and last() settles on one
 * element when several buttons share a name.
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).last()

percurso('a linha de base conferida e aprovada trava o regime da empresa', async ({ servidor, abrir, nuvemDe }) => {
  const { meios } = servidor
  const { orgId, raiz, admin: contaDoAdmin } = await abrirClienteProprio(servidor)
  const sul = `${raiz}/empresas/${SUL}`
  // Fixes the starting CNAE, which later appears as the left side of "8011101 → 8121400".
  await meios.banco.atualizar(sul, { cnaePreponderante: '8011101' })
  await ligarACentral(meios, orgId)
  const conta = await vincularContador(meios, orgId, { empresas: [SUL] })

  const rita = await abrirComoContador({ servidor, abrir }, conta, orgId)
  await rita.getByRole('link', { name: 'Abrir a linha de base' }).click()
  await botao(rita, 'Importar o que o sistema já usa').click()
  await botao(rita, 'Conferir Regime tributário').click()
  await expect(botao(rita, 'Usar Lucro Presumido')).toHaveAttribute('aria-pressed', 'true')
  await escolher(rita, 'Valor', 'Lucro Real')
  await rita.getByLabel('Justificativa (com ela').fill('Optou pelo Lucro Real neste ano.')
  await botao(rita, 'Guardar').click()
  await expect(rita.getByText('Digite o nome da empresa para confirmar o regime.')).toBeVisible()
  // Typed without capitals or accent on purpose: the confirmation must still accept it for "Sul
  // Vigilância Ltda".
  await rita.getByLabel('Digite o nome da empresa para confirmar').fill('sul vigilancia ltda')
  await botao(rita, 'Guardar').click()
  await expect(rita.getByText('Decisão do contador')).toBeVisible()
  await expect(rita.getByText('regimeTributario presumido → real')).toBeVisible()
  await botao(rita, 'Enviar ao administrador').click()
  await expect(rita.getByText('Esperando o administrador do cliente aprovar')).toBeVisible()

  // Changes the company after the draft was sent, so the first "Aprovar" reports the new CNAE and
  // a second click is needed.
  await meios.banco.atualizar(sul, { cnaePreponderante: '8121400' })
  const admin = await abrir(contaDoAdmin, '/app/central-contador')
  await botao(admin, 'Ver e aprovar').click()
  // Approval stays disabled until the administrator has opened "Ver o que muda".
  await expect(botao(admin, 'Aprovar')).toBeDisabled()
  await botao(admin, 'Ver o que muda').click()
  await expect(admin.getByText(/^Regime tributário: Lucro Real · a partir de 01\//)).toBeVisible()
  await expect(admin.getByText('1 empresa mudam')).toBeVisible()
  await botao(admin, 'Aprovar').click()
  await expect(admin.getByText('CNAE preponderante: 8011101 → 8121400')).toBeVisible()
  await botao(admin, 'Aprovar mesmo assim').click()
  await expect(admin.getByText('Nenhuma publicação espera por você.')).toBeVisible()
  await expect(rita.getByText(/^Linha de base publicada em/)).toBeVisible()
  await botao(admin, 'O que trava').click()
  await expect(admin.getByText('Hoje: a trava está LIGADA')).toBeVisible()

  await navegar(admin, '/app/empresas')
  await admin.getByRole('main').getByText('Sul Vigilância Ltda').first().click()
  const regime = admin.getByRole('combobox', { name: 'Regime tributário' })
  await expect(regime).toBeDisabled()
  await expect(regime).toContainText(/Lucro Real/i)

  const empresa = documentoPorCaminho((await nuvemDe(contaDoAdmin)).banco, sul)
  // Writes with the administrator's own connection, proving that the database refuses the change
  // and not just the disabled field.
  await expect(atualizarDocumento(empresa, { regimeTributario: 'simples' })).rejects.toMatchObject({
    code: 'permission-denied',
  })
  // Another field of the same document still saves, so the lock covers the regime and not the
  // whole company.
  await atualizarDocumento(empresa, { nomeFantasia: 'Sul' })
  expect(await meios.banco.ler(sul)).toMatchObject({ regimeTributario: 'real', nomeFantasia: 'Sul' })
})

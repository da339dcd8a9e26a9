/*
 * Takes one lead from spreadsheet to loss in a real browser, with one session acting and a second
 * one watching the same data. The steps share the two pages and the database and must run in
 * order: the lead created in the second step is the one annotated offline in the third and lost in
 * the fourth.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'

// All the steps belong to one test, so this limit has to cover the whole path and not a single
// step.
percurso.describe.configure({ timeout: 180_000 })

const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })
const coluna = (pagina: Page, name: string) => pagina.getByRole('region', { name, exact: true })

percurso('da planilha à perda, com outra pessoa vendo o quadro e os números', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  // Reads the database again on each call, so a count taken later sees what the pages wrote
  // meanwhile.
  const leads = () => banco.buscar<Oportunidade>(`${RAIZ}/oportunidades`)
  // Needs at least one stored lead with a CNPJ: the import and the form both reuse that number to
  // provoke a duplicate.
  const [existente] = await leads()
  const vendedor = await abrir('financeiro', '/app/vendas')
  const chefe = await abrir('admin', '/app/vendas')

  await percurso.step('importa um CSV do Excel, com uma linha repetida e uma ilegível', async () => {
    // One good row, one with a CNPJ already stored and one whose value is not a number, which is
    // why the button below offers to import 1 lead.
    const csv = `Empresa;CNPJ;Valor\nEdifício São João;;4.500,00\nOutro nome;${existente!.cnpj};\nSem preço;;a combinar\n`
    await botao(vendedor, 'Importar planilha').click()
    // The bytes are Latin-1, where "ã" is not what it is in UTF-8. Finding "Edifício São João" on
    // the board later proves that the import decoded them.
    await vendedor
      .getByLabel('Planilha de leads')
      .setInputFiles({ name: 'prospects.csv', mimeType: 'text/csv', buffer: Buffer.from(csv, 'latin1') })
    const janela = vendedor.getByRole('dialog')
    await expect(janela.getByText(`Mesmo CNPJ que`)).toBeVisible()
    await expect(janela.getByText('Valor ilegível: "a combinar" (use 1.234,56)')).toBeVisible()
    await botao(vendedor, 'Importar 1 lead').click()
    await botao(vendedor, 'Ver os leads').click()
    // Looked up on the other session's page, which was not reloaded.
    await expect(coluna(chefe, 'Lead').getByText('Edifício São João')).toBeVisible()
  })

  await percurso.step('cadastra um lead e anota uma ligação', async () => {
    await botao(vendedor, 'Novo lead').click()
    const painel = vendedor.getByRole('dialog')
    await painel.getByLabel('Nome da empresa').fill('Clínica Aurora')
    await painel.getByLabel('CNPJ ou CPF').fill(existente!.cnpj!)
    await botao(vendedor, 'Criar lead').click()
    // É de um lead já fechado, que o quadro não leu: quem o diz é o servidor.
    await expect(painel.getByText('Este CNPJ já está no CRM:')).toBeVisible()
    // One more edit before leaving for the other lead, so that the panel has something to ask
    // about and "Continuar editando" appears.
    await painel.getByLabel('Segmento').fill('Clínica')
    await botao(vendedor, 'Abrir esse lead').click()
    await botao(vendedor, 'Continuar editando').click()
    // Without the repeated document nothing stops the creation any more.
    await painel.getByLabel('CNPJ ou CPF').fill('')
    await botao(vendedor, 'Criar lead').click()
    await painel.getByLabel('O que aconteceu').fill('Quer uma visita na terça.')
    await botao(vendedor, 'Registrar').click()
    await expect(painel.getByRole('list', { name: 'Histórico' })).toContainText('Quer uma visita na terça.')
    await escolher(vendedor, 'Etapa', 'Visita')
    await expect(coluna(chefe, 'Visita').getByText('Clínica Aurora')).toBeVisible()
  })

  await percurso.step('sem rede, o que se anotou espera, e fechar o painel não diz que se perdeu', async () => {
    // Cuts the network of the seller's browser context only.
    await vendedor.context().setOffline(true)
    await vendedor.getByLabel('O que aconteceu').fill('Visita feita no subsolo.')
    await botao(vendedor, 'Registrar').click()
    await vendedor.getByTitle('Fechar').click()
    await expect(vendedor.getByText('Fechar sem esperar a internet?')).toBeVisible()
    await botao(vendedor, 'Esperar').click()
    await vendedor.context().setOffline(false)
    // The field empties once the note is through, and reconnecting may take a while, hence the
    // longer wait.
    await expect(vendedor.getByLabel('O que aconteceu')).toHaveValue('', { timeout: 30_000 })
  })

  await percurso.step('perde o lead, e os números de quem olha acompanham', async () => {
    await chefe.getByRole('radio', { name: 'Agenda e números' }).click()
    const motivos = coluna(chefe, 'Por que perdemos')
    // Counted before the loss, so the check holds whatever number of such losses was already
    // stored.
    const antes = (await leads()).filter(({ motivoPerda }) => motivoPerda === 'Parou de responder').length
    await escolher(vendedor, 'Etapa', 'Perdeu')
    await vendedor.getByRole('radio', { name: 'Parou de responder' }).click()
    await botao(vendedor, 'Registrar perda').click()
    await expect(vendedor.getByText('Clínica Aurora foi marcado como perdido (Parou de responder).')).toBeVisible()
    await expect(motivos.getByRole('listitem').filter({ hasText: 'Parou de responder' })).toContainText(
      String(antes + 1),
    )
  })
})

/*
 * Browser journeys through the benefit reports and the current account, run as two different
 * roles. The first reads the same total from the screen, the printout, the spreadsheet and the
 * CSV, and demands that two reports agree in all of them. The second records a month's closing
 * through the dialog, checks it in the database and makes sure the budget is not shown to that
 * role. The helpers choose options, catch downloads and read totals.
 */
import { readFile } from 'node:fs/promises'
import { read, utils } from '@e965/xlsx'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { centavosDoTexto } from '@/data/calendario/textos'
import { celulasDaLinha } from '@/data/csv/celulasDaLinha'
import { papelDoBotao } from '@/escalas/relatorios/paraPercursos'
import { APURACOES, type ApuracaoBeneficio } from '../contaCorrente/tipos'

/**
 * A number picks the option by its position, starting at 0; a text or pattern takes the first one
 * whose name matches.
 */
async function escolher(pagina: Page, campo: string, opcao: string | RegExp | number) {
  await pagina.getByRole('combobox', { name: campo, exact: true }).click()
  const opcoes = pagina.getByRole('listbox').getByRole('option', typeof opcao === 'number' ? {} : { name: opcao })
  await opcoes.nth(typeof opcao === 'number' ? opcao : 0).click()
}

async function baixado(pagina: Page, botao: string): Promise<Buffer> {
  // Waiting for the download starts before the click; otherwise a quick download could fire its
  // event with nobody listening.
  const [arquivo] = await Promise.all([
    pagina.waitForEvent('download'),
    pagina.getByRole('button', { name: botao, exact: true }).click(),
  ])
  return readFile(await arquivo.path())
}

/** O total de uma coluna na tela, no papel, na planilha e no CSV. */
async function totaisDe(pagina: Page, titulo: string): Promise<number[]> {
  await expect(pagina.getByRole('columnheader', { name: titulo })).toBeVisible()
  // Na tela, as colunas que não cabem descem para baixo do nome: cada saída tem a sua no seu lugar.
  const noPe = async (tabela: string, onde: Page) => {
    // The position is taken from the header of that same output, by its exact text, and then used
    // in the last row, where the total is.
    const coluna = (await onde.locator(`${tabela} thead th`).allTextContents()).indexOf(titulo)
    return centavosDoTexto(await onde.locator(`${tabela} tr`).last().locator('td').nth(coluna).textContent())
  }
  const papel = await papelDoBotao(pagina.getByRole('button', { name: 'Imprimir' }))
  const noPapel = await noPe('table.dados', papel)
  await papel.close()
  // cellNF keeps the number format in the cell's `z`, which the check on the currency format below
  // depends on.
  const livro = read(await baixado(pagina, 'Planilha'), { cellNF: true })
  const aba = livro.Sheets[livro.SheetNames[0]!]!
  const naPlanilha = utils.sheet_to_json<string[]>(aba, { header: 1 })
  // The spreadsheet header adds the unit to the title, while the CSV has the bare title.
  const c = naPlanilha[0]!.indexOf(`${titulo} (R$)`)
  const celula = aba[utils.encode_cell({ r: naPlanilha.length - 1, c })]
  expect(celula.z).toBe('#,##0.00')
  const csv = String(await baixado(pagina, 'CSV'))
    .split('\r\n')
    .map(linha => celulasDaLinha(linha, ';'))
  // Relies on the total being the last line, with no line break after it.
  const noCsv = centavosDoTexto(csv.at(-1)![csv[0]!.indexOf(titulo)])
  // The spreadsheet holds reais and the others are read in cents. Rounding is needed because 19.99
  // * 100 gives 1998.9999999999998 in floating point.
  return [await noPe('table', pagina), noPapel, Math.round(celula.v * 100), noCsv]
}

percurso('o Financeiro abre os treze relatórios, e o custo bate com os pedidos em toda saída', async ({ abrir }) => {
  const pagina = await abrir('financeiro', '/app/beneficios-relatorios')
  const doCusto = await totaisDe(pagina, 'Pago à operadora')
  const titulo = pagina.getByRole('main').getByRole('heading', { level: 3 })
  // Starts at 1 because the report at position 0 is already open.
  for (let i = 1; i < 13; i++) {
    const anterior = await titulo.textContent()
    await escolher(pagina, 'Relatório', i)
    // Waits for the heading to change, so the next turn doesn't read the previous report's title.
    await expect(titulo).not.toHaveText(anterior!)
  }
  await escolher(pagina, 'Relatório', 'Pedidos e prazos')
  const dosPedidos = await totaisDe(pagina, 'Entra no custo (comprado)')
  // Without this, eight totals of zero would agree and the comparison below would pass.
  expect(doCusto[0]).toBeGreaterThan(0)
  expect([...doCusto, ...dosPedidos]).toEqual(Array(8).fill(doCusto[0]))
})

percurso('o RH apura um mês na tela, lê o porquê de um saldo e não vê o orçado', async ({ abrir, servidor }) => {
  const pagina = await abrir('rh', '/app/beneficios-conta-corrente')
  await pagina.getByRole('row').nth(1).click()
  await expect(pagina.getByRole('dialog')).toContainText(/Apuração de .*Comprado R\$/)
  await pagina.keyboard.press('Escape')
  await expect(pagina.getByRole('dialog')).toBeHidden()

  await pagina.getByRole('button', { name: 'Apurar um mês' }).click()
  // Position 1 is the second month on the list, which the check on the database expects to be two
  // months before the current one: in May, March.
  await escolher(pagina, 'Mês', 1)
  await pagina.getByRole('dialog').getByRole('combobox', { name: 'Empresa' }).click()
  await pagina
    .getByRole('listbox')
    .getByRole('option', { name: /Serviços/ })
    .click()
  // A search that finds nobody, followed by Enter, must leave the dialog open for the recording
  // that comes next.
  await pagina.getByLabel('Buscar pessoa', { exact: true }).fill('zzz')
  await pagina.keyboard.press('Enter')
  await pagina.getByText('Ninguém com este nome no mês.').waitFor()
  await pagina.getByRole('button', { name: 'Gravar a apuração' }).click()
  await expect(pagina.getByText(/apurado: \d+ pessoa\(s\)/)).toBeVisible()
  const gravadas = await servidor.meios.banco.buscar<ApuracaoBeneficio>(`${RAIZ}/${APURACOES}`, {
    filtros: [['empresaId', '==', SERVICOS]],
  })
  // Matching against an array also fixes its length, so there must be exactly one closing for this
  // company, in its first version.
  expect(gravadas).toMatchObject([
    { competencia: mesAnterior(mesAnterior(diaNoFuso(servidor.agora()).slice(0, 7))), versao: 1 },
  ])

  await pagina.getByRole('radio', { name: 'Por posto' }).click()
  // Waiting for the column first matters: the absence of the budget would also hold on a screen
  // not yet drawn.
  await expect(pagina.getByRole('columnheader', { name: 'VT comprado → realizado' })).toBeVisible()
  await expect(pagina.getByText(/orçado/i)).toHaveCount(0)
})

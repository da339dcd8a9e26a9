/*
 * Browser journeys through the payslip centre as the HR user: publishing a month, importing a
 * spreadsheet twice, and deleting a model that was the default. Each one drives the real screens,
 * and the first two also read the database to confirm what was stored. Expected counts are derived
 * from the seeded data or from the rows the test itself builds.
 */
import { readFile } from 'node:fs/promises'
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { Lote } from '@nuvem/servidor/banco'
import { expect } from '@playwright/test'
import type { Funcionario } from '@/cadastro/tipos'
import { papelDoBotao } from '@/escalas/relatorios/paraPercursos'
import type { LinhaDaFolhaFechada } from '../../folhaFechada'
import type { Contracheque } from '../contracheque'
import { type PessoaDaPlanilha, planilhaDeContracheques } from '../importacao/paraTestes'
import type { ContrachequeImportado } from '../importacao/tipos'
import { abrirModelos } from '../paraPercursos'

// Fixes the clock for these journeys, so that what depends on today does not vary between runs.
percurso.use({ agora: '2026-11-02 18:00' })

/**
 * Query for one month; the cast keeps the filter a three-item tuple instead of a loose array of
 * strings.
 */
const doMes = (mes: string) => ({ filtros: [['competencia', '==', mes] as [string, '==', string]] })

percurso(
  'o RH imprime, exporta e publica o mês de duas empresas; o que não fecha fica de fora',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const publicados = () => banco.buscar<Contracheque>(`${RAIZ}/contracheques`, doMes('2026-09'))
    // Read before the deletion below, because its length is the number of documents expected in
    // the rest of the journey.
    const antes = await publicados()
    const lote = new Lote()
    // The first closed payroll row of the month, chosen to become the one that does not close.
    const [torta] = await banco.buscar<LinhaGuardada<LinhaDaFolhaFechada>>(
      `${RAIZ}/folhas_fechadas_linhas`,
      doMes('2026-09'),
    )
    for (const { id } of antes) lote.apagar(`${RAIZ}/contracheques/${id}`)
    // Deletes the month's published payslips and sets this row's net to 1, which no longer agrees
    // with its items. Both go in one batch before the page is opened, so the screen starts with
    // everything unpublished and one bad row.
    await servidor.semear(lote.atualizar(`${RAIZ}/folhas_fechadas_linhas/${torta!.id}`, { 'linha.r.liquido': 1 }))

    const rh = await abrir('rh', '/app/contracheques')
    await rh.getByRole('button', { name: 'Imprimir', exact: true }).click()
    // Nothing is marked, so printing covers all rows, including the one that does not close: the
    // count is `antes.length`, not one less.
    const rolo = await papelDoBotao(rh.getByRole('button', { name: `Imprimir ${antes.length} documentos` }))
    await expect(rolo.locator('.folha')).toHaveCount(antes.length)
    // Two sections, in line with the two companies in the journey's title.
    await expect(rolo.locator('.rolo-trecho')).toHaveCount(2)
    // The browser's print dialog cannot be observed from the page, so `print` is replaced by a
    // visible trace on the body. This must happen before the click.
    await rolo.evaluate(() => {
      window.print = () => document.body.setAttribute('data-impresso', 'sim')
    })
    await rolo.getByRole('button', { name: 'Imprimir ou salvar em PDF' }).click()
    await expect(rolo.locator('body')).toHaveAttribute('data-impresso', 'sim')
    await rolo.close()
    await rh.getByRole('dialog').getByRole('button', { name: 'Fechar' }).click()

    // The wait for the download starts together with the click; waiting only afterwards could miss
    // the event.
    const [csv] = await Promise.all([
      rh.waitForEvent('download'),
      rh.getByRole('button', { name: 'Exportar CSV' }).click(),
    ])
    expect(csv.suggestedFilename()).toBe('contracheques-2026-09.csv')
    // Exactly one row carries the warning. With no match, `match` returns null and the length
    // check fails as well.
    expect((await readFile(await csv.path(), 'utf8')).match(/não fecha — conferir/g)).toHaveLength(1)

    // `exact` is needed because names match by substring, and the plan window has its own
    // "Publicar N contracheques" button. The locator is used again for the second attempt.
    const publicar = rh.getByRole('button', { name: 'Publicar', exact: true })
    await publicar.click()
    await expect(rh.getByRole('dialog')).toContainText(torta!.linha.funcionarioNome)
    // One fewer than the total, since the row that does not close is left out; the dialog has just
    // shown that person's name.
    await rh.getByRole('button', { name: `Publicar ${antes.length - 1} contracheques` }).click()
    await expect(rh.getByText(`${antes.length - 1} documentos publicados no app e no portal.`)).toBeVisible()
    // On the second try the good documents are equal to the published ones and the bad row still
    // cannot go out, so only the notice appears.
    await publicar.click()
    await expect(rh.getByText('Nada novo para publicar: todos já estavam iguais.')).toBeVisible()
    expect((await publicados()).map(({ funcionarioId }) => funcionarioId)).not.toContain(torta!.linha.funcionarioId)
  },
)

percurso('o RH importa uma planilha e, depois, só o que mudou nela', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  // Takes three registered employees who have both a CPF and a company, since the import looks
  // people up by CPF. The names are just roles in this test.
  const [ana, bia, caio] = (await banco.buscar<Funcionario>(`${RAIZ}/funcionarios`))
    .filter(({ cpf, empresaId }) => cpf && empresaId)
    .map(({ nome, cpf, matricula }) => ({ nome, cpf, matricula }) as PessoaDaPlanilha)
  const rh = await abrir('rh', '/app/contracheques?aba=importar')
  async function importar(salario: number) {
    // Four cases in one sheet: a salary that changes between imports, a row that stays the same, a
    // net of 5 that does not close, and a CPF nobody in the register has.
    const pessoas = [{ ...ana!, salario }, bia!, { ...caio!, liquido: 5 }, { nome: 'Estranho', cpf: '00000000191' }]
    const buffer = Buffer.from(planilhaDeContracheques('01/2026', pessoas))
    await rh.getByLabel('Planilhas de contracheques').setInputFiles({ name: 'folha.csv', mimeType: 'text/csv', buffer })
    await expect(rh.getByText('4 pessoas · janeiro de 2026 · parece folha mensal')).toBeVisible()
    await expect(rh.getByRole('row', { name: /Estranho/ })).toContainText('Ninguém no cadastro tem este CPF.')
    await rh.getByRole('button', { name: 'Gravar e publicar' }).click()
  }
  await importar(2000)
  // Ana, Bia and Caio are stored, but Caio's does not close and is not published: 3 stored, 2
  // published. The stranger enters none of these counts.
  await expect(rh.getByText('3 gravados · 2 publicados · 1 não fecha')).toBeVisible()
  await expect(rh.getByText('Importação gravada e publicada no portal.')).toBeVisible()
  await importar(2100)
  // Only Ana's salary went from 2000 to 2100, so 1 is stored and 1 published; Caio's unchanged row
  // is still reported as not closing.
  await expect(rh.getByText('1 gravado · 1 publicado · 1 não fecha')).toBeVisible()
  const guardados = await banco.buscar<ContrachequeImportado>(`${RAIZ}/contracheques_importados`, doMes('2026-01'))
  // Ana's document reaches version 2 while the other two stay at 1. Sorting removes any dependence
  // on the order the query returns.
  expect(guardados.map(({ versao }) => versao).sort()).toEqual([1, 1, 2])

  await rh.getByRole('button', { name: 'Ver os contracheques' }).click()
  await expect(rh.getByRole('row', { name: ana!.nome })).toContainText(/2\.000,00.*Publicado/)
  // Not closing does not discard the import: the row is listed, but remains unpublished.
  await expect(rh.getByRole('row', { name: caio!.nome })).toContainText(/não fecha.*Não publicado/)
})

percurso('apagado o modelo da empresa que era o padrão, volta a valer o de fábrica', async ({ abrir }) => {
  const rh = await abrir('rh', '/app/contracheques?aba=modelos')
  const aba = (name: string) => rh.getByRole('radio', { name }).click()
  await rh.getByRole('button', { name: 'Criar um modelo a partir deste' }).click()
  await rh.getByLabel('Nome do modelo').fill('Da casa')
  await rh.getByRole('button', { name: 'Salvar' }).click()
  await expect(rh.getByText('Modelo gravado.')).toBeVisible()

  await aba('Padrões')
  const mensal = rh.getByRole('listitem').filter({ hasText: 'Folha mensal' })
  await escolher(rh, 'Modelo padrão — Folha mensal', 'Da casa (da empresa)')
  await expect(mensal).toContainText('Vale hoje: Da casa')

  // Goes to another screen to prove that the default chosen in the settings also holds where the
  // payroll is prepared.
  await navegar(rh, '/app/prefolha')
  await expect((await abrirModelos(rh)).getByRole('button', { name: /^Da casa padrão/, pressed: true })).toBeVisible()

  await navegar(rh, '/app/contracheques?aba=modelos')
  await rh.getByRole('button', { name: 'Da casa' }).click()
  // `exact` separates this button from "Apagar o modelo", which confirms the deletion after the
  // window shows where the model is in use.
  await rh.getByRole('button', { name: 'Apagar', exact: true }).click()
  await expect(rh.getByText('Folha mensal — todas as empresas')).toBeVisible()
  await rh.getByRole('button', { name: 'Apagar o modelo' }).click()
  await expect(rh.getByRole('button', { name: '1. Clássico', pressed: true })).toBeVisible()
  await aba('Padrões')
  // The default pointed to the deleted model, so the monthly payroll goes back to the factory one.
  await expect(mensal).toContainText('Vale hoje: Clássico')
})

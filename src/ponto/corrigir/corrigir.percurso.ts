/*
 * Drives browser sessions of the `rh` role against a seeded server and follows one night
 * watchman's only working day through the screens that show it. Before each scenario the employee,
 * his assignment and a single clocked entry are written straight to the database. The first
 * scenario is one long chain in which every step starts from what the previous one saved: missing
 * exit, typed exit, corrected entry, audit, exported file, timesheet and print. The other two
 * cover a closed month, where writing needs consent, and a month opened while offline.
 */
import { readFile } from 'node:fs/promises'
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { Empresa } from '@/cadastro/tipos'
import { papelDoBotao } from '@/escalas/relatorios/paraPercursos'
import type { Ponto } from '../tipos'

// Late on the last day of November: the 10th is already past, and November is the month the record
// opens on, since `FICHA` names none.
percurso.use({ agora: '2026-11-30 18:00' })

const FICHA = '/app/funcionarios?ficha=noturno&aba=frequencia'
const VIGIA = { nome: 'Nestor Noturno', status: 'Ativo', admissao: '2026-11-10', pontoDesde: '2026-11-10' }
/**
 * With no interval, 22:00 to 06:00 is a full 8h00, the figure every balance below is measured
 * against.
 */
const DA_NOITE = { tipoJornada: '6x1', horaEntrada: '22:00', horaSaida: '06:00', intervaloMin: 0 }
/**
 * 01:20:37 UTC on the 11th is 22:20:37 on the 10th in Brazil, so the stored date and the working
 * day differ.
 */
const ENTRADA = {
  funcionarioId: 'noturno',
  postoId: 'posto-08',
  tipo: 'Entrada',
  data: '2026-11-11T01:20:37.000Z',
  metodo: 'facial',
  dispositivoId: 'dispositivo-01',
  nsr: 900_001,
  hash: 'A'.repeat(24),
}
/** Uma noite só de trabalho, em que ele chegou às 22h20 e não bateu a saída. */
const REGISTROS = {
  'funcionarios/noturno': { ...VIGIA, pis: '123.45678.90-0', desligamentoEm: '2026-11-10' },
  'escalas/noturno': { funcionarioId: 'noturno', postoId: 'posto-08', status: 'Ativo', ...DA_NOITE },
  'pontos/entrada-do-noturno': ENTRADA,
}

/**
 * Anchored only at the start, because the rest of the accessible name carries the day's situation
 * and changes as it is corrected.
 */
const dia10 = (pagina: Page) => pagina.getByRole('button', { name: /^10 de novembro de 2026/ })
const apertar = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).click()
const banco = (pagina: Page) => pagina.locator('[data-indicador="Banco Total"]')

percurso.beforeEach(async ({ servidor }) => {
  for (const [caminho, dados] of Object.entries(REGISTROS))
    await servidor.meios.banco.gravar(`${RAIZ}/${caminho}`, dados)
})

percurso(
  'o RH lança a saída de um turno da noite e corrige a entrada, sem perder a batida original',
  async ({ abrir, servidor }) => {
    const rh = await abrir('rh', FICHA)
    // A locator is evaluated at each use, so this same constant serves later to prove that the
    // notice has gone.
    const debito = rh.getByText('10/11 (sem a saída). Esse dia conta 0h, e 8h00 do débito do mês vêm dele')
    await expect(debito).toBeVisible()
    await expect(banco(rh)).toContainText('-8h00')
    // A second page, opened before any correction and not reloaded before its rows are checked
    // again: it has to pick up the changes by itself.
    const auditoria = await abrir('rh', '/app/ponto-auditoria?pessoa=noturno')
    const excecao = auditoria.getByText('1× dia sem saída')
    await expect(excecao).toBeVisible()

    await apertar(rh, '10/11 (sem a saída)')
    await rh.getByLabel('Saída', { exact: true }).fill('0600')
    await expect(rh.getByText('no dia seguinte')).toBeVisible()
    await apertar(rh, 'Salvar horários')
    // From 22:20 to 06:00 is 7h40, so the day stops being a debt of 8h00 but is still late.
    await expect(dia10(rh)).toHaveAccessibleName('10 de novembro de 2026, terça: Atraso 7h40')
    await expect(debito).toBeHidden()

    await dia10(rh).click()
    await rh.getByRole('dialog').getByLabel('Entrada', { exact: true }).fill('2200')
    await apertar(rh, 'Salvar horários')
    await expect(dia10(rh)).toHaveAccessibleName('10 de novembro de 2026, terça: Presente 8h00')
    await expect(banco(rh)).toContainText('+0h00')
    await dia10(rh).click()
    // Correcting the entry adds a manual one at 22:00 and leaves the clocked 22:20 in the list,
    // marked as disregarded.
    await expect(rh.getByRole('list', { name: 'Batidas do dia' }).getByRole('listitem')).toHaveText([
      /22:00 EntradaInclusão manual/,
      /22:20 EntradaDesconsiderada por /,
      /06:00 \(\+1\) SaídaInclusão manual/,
    ])
    // A second exit, at 06:30 local time, that keeps the device data of the entry but has no
    // `nsr`.
    const repetida = { ...ENTRADA, tipo: 'Saída', data: '2026-11-11T09:30:00.000Z', nsr: null }
    await servidor.meios.banco.gravar(`${RAIZ}/pontos/saida-repetida`, repetida)
    await rh.getByRole('button', { name: 'Desconsiderar Saída das 06:30' }).click()
    await expect(rh.getByText(/^06:30.+Desconsiderada por /)).toBeVisible()
    // Polled until the stored record matches: each original field must be intact, with the mark
    // merely added to them.
    await expect
      .poll(() => servidor.meios.banco.ler<Ponto>(`${RAIZ}/pontos/entrada-do-noturno`))
      .toMatchObject({ ...ENTRADA, desconsiderada: expect.anything() })

    await expect(auditoria.getByRole('row', { name: /22:20:37.+Desconsiderada.+900001/ })).toBeVisible()
    await expect(excecao).toBeHidden()
    const [empresa] = (await servidor.meios.banco.buscar(`${RAIZ}/empresas`)) as Empresa[]
    // The employee is tied to an employer first, because the file is downloaded with that employer
    // selected.
    await servidor.meios.banco.atualizar(`${RAIZ}/funcionarios/noturno`, { empresaId: empresa!.id })
    await escolher(auditoria, 'Empregador', empresa!.nome)
    // The wait for the download starts together with the click; started afterwards, it could miss
    // the event.
    const [afd] = await Promise.all([auditoria.waitForEvent('download'), apertar(auditoria, 'Baixar AFD')])
    const [, ...linhas] = (await readFile(await afd.path(), 'utf8')).split('\r\n')
    // After the header only one punch is left, the original: 900001, 10/11/2026, 22:20 and the
    // digits of the `pis` can be read in it. Neither the typed punches nor the one without `nsr`
    // appear.
    expect(linhas).toEqual(['0009000013101120262220012345678900', '9999999999000000001'])

    await navegar(auditoria, '/app/ponto-auditoria?pessoa=noturno&de=2026-11-01&ate=2026-11-05')
    await auditoria.getByText('Para digitar uma batida').getByRole('link').click()
    await expect(auditoria).toHaveURL(/\/app\/funcionarios/)

    await navegar(rh, '/app/espelho-ponto?mes=2026-11&pessoa=noturno')
    await rh.getByRole('row', { name: /^10\/11\/2026/ }).click()
    // 22:00 to 05:30 is 7h30, hence the -0h30; putting 06:00 back brings the balance to zero
    // before printing.
    await rh.getByLabel('Saída', { exact: true }).fill('0530')
    await apertar(rh, 'Salvar horários')
    await expect(rh.locator('[data-indicador="Saldo"]')).toContainText('-0h30')
    await rh.getByRole('row', { name: /^10\/11\/2026/ }).click()
    await rh.getByLabel('Saída', { exact: true }).fill('0600')
    await apertar(rh, 'Salvar horários')
    await expect(rh.locator('[data-indicador="Saldo"]')).toContainText('+0h00')
    const papel = await papelDoBotao(rh.getByRole('button', { name: 'Imprimir espelho' }))
    // The print shows the typed times with an asterisk and still names both disregarded punches,
    // with (+1) for the one on the next day.
    await expect(papel.getByRole('row', { name: /^10\/11/ })).toHaveText(
      '10/11 ter22:00*06:00* (+1)8h00desconsideradas: 22:20, 06:30 (+1)',
    )
    await expect(papel.getByText('+0h00')).toBeVisible()
  },
)

percurso(
  'num mês fechado, o abono só entra depois da pergunta, e sai com "Automático"',
  async ({ abrir, servidor }) => {
    // Written before the page opens, so the month is already closed when the day is touched.
    await servidor.meios.banco.gravar(`${RAIZ}/folhas_fechadas/2026-11`, { competencia: '2026-11' })
    const rh = await abrir('rh', FICHA)
    await dia10(rh).click()
    await apertar(rh, 'Abono')
    await expect(rh.getByText('A folha de 11/2026 já está fechada')).toBeVisible()
    await apertar(rh, 'Voltar')
    await apertar(rh, 'Abono')
    await expect(rh.getByText('A folha de 11/2026 já está fechada')).toBeVisible()
    // Read while the question is on screen for the second time: neither backing out nor asking
    // again may have written anything.
    expect(await servidor.meios.banco.ler(`${RAIZ}/frequencia_ajustes/noturno_2026-11-10`)).toBeNull()
    await apertar(rh, 'Gravar assim mesmo')
    await expect(rh.getByRole('dialog')).toBeHidden()
    await expect(banco(rh)).toContainText('+0h00')

    await dia10(rh).click()
    await expect(rh.getByText(/Lançado à mão por .+ — antes era o cálculo automático\./)).toBeVisible()
    // Clearing is a write too, so it meets the same question, and the debt of 8h00 returns.
    await apertar(rh, 'Automático (limpar)')
    await apertar(rh, 'Gravar assim mesmo')
    await expect(banco(rh)).toContainText('-8h00')
  },
)

percurso('sem internet, o mês que o aparelho não conferiu não vira falta', async ({ abrir }) => {
  const rh = await abrir('rh', FICHA)
  // The current month has to be loaded before the connection drops; only the next one is then
  // unknown.
  await expect(banco(rh)).toContainText('-8h00')
  await rh.context().setOffline(true)
  await apertar(rh, 'Próximo mês')
  await expect(rh.getByText('Sem internet não dá para apurar a frequência')).toBeVisible()
  await rh.context().setOffline(false)
  // Once back online, December must appear without another click, within thirty seconds.
  await rh.getByRole('button', { name: /^10 de dezembro de 2026/ }).waitFor({ timeout: 30_000 })
})

/*
 * Drives the browser through one HR session, from setting up rubricas to printing two months, to
 * show that a new link reaches the open month and leaves the closed one alone. The steps share
 * saved data and depend on their order: 070 must be released before it can be entered, and
 * overtime must move to 051 before the prints are compared. Each expectation after a save also
 * waits for the screen to catch up before the next step.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { papelDoBotao } from '@/escalas/relatorios/paraPercursos'
import { abrirModelos } from '@/folha/contracheques/paraPercursos'
import { abrirNaEmpresa } from '@/folha/fechamento/paraPercursos'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'

// The clock is fixed in November 2026, so the months opened below stay the same whenever the run
// happens.
percurso.use({ agora: '2026-11-02 18:00' })

/**
 * Opens the templates, presses the print button and returns the body of the resulting paper, so
 * both months are read the same way.
 */
const imprimirOMes = async (rh: Page) =>
  (await papelDoBotao((await abrirModelos(rh)).getByRole('button', { name: /^Imprimir os/ }))).locator('body')

percurso(
  'o RH libera uma rubrica e liga outra à hora extra; o mês fechado fica com o código antigo',
  async ({ abrir, servidor }) => {
    const comHoraExtra = (await servidor.meios.banco.ler(
      `${RAIZ}/lancamentos_previa/lancamento-1`,
    )) as LancamentoDaPrevia
    // The entry made later goes to the person who already has this overtime entry, so one print
    // can show both 070 and 051.
    const nome = comHoraExtra.funcionarioNome

    const rh = await abrir('rh', `/app/rubricas-da-empresa?empresa=${SERVICOS}&codigo=070`)
    await expect(rh.getByRole('radio', { name: /^Por horas/ })).toBeChecked()
    await rh.getByLabel('Adicional sobre a hora').fill('50')
    // The \s also accepts the non-breaking space that currency formatting puts after R$.
    await expect(rh.getByText(/10 h a 50% = R\$\s150,00/)).toBeVisible()
    await rh.getByRole('button', { name: 'Salvar', exact: true }).click()
    await expect(rh.getByRole('row', { name: /070 — / })).toContainText('Horas × 50%')

    await rh.getByRole('row', { name: /051 — / }).click()
    // Saving 051 while 050 still answers for overtime raises the conflict; accepting the swap
    // leaves 050 unused.
    await rh.getByRole('button', { name: 'Salvar', exact: true }).click()
    await expect(rh.getByText('A hora extra tem duas verbas')).toBeVisible()
    await rh.getByRole('button', { name: 'Trocar para 051' }).click()
    await expect(rh.getByRole('row', { name: /050 — / })).toContainText('Não usada')

    await rh.getByRole('radio', { name: 'Verbas da folha' }).click()
    await rh.getByRole('button', { name: 'Ligar agora' }).click()
    // Undoing right away puts the automatic links back, so the choices below start from the
    // earlier codes.
    await rh.getByRole('button', { name: 'Desfazer' }).click()
    await expect(rh.getByText(/voltaram ao código de antes/)).toBeVisible()
    await escolher(rh, 'Rubrica para Adicional de insalubridade', '031 — Insalubridade 20%')
    await rh.getByRole('button', { name: 'Salvar as escolhas' }).click()
    await expect(rh.getByRole('listitem', { name: 'Adicional de insalubridade' })).toBeHidden()
    const relatorio = await papelDoBotao(rh.getByRole('button', { name: 'Imprimir' }))
    // The overtime link made by hand has to survive the automatic round and its undo, still
    // credited to a person.
    await expect(relatorio.getByRole('row', { name: /^Horas extras 051/ })).toContainText('por uma pessoa')
    // A decided verba has left the pending list, so it has to be found under this filter before it
    // can go back to TV003.
    await rh.getByRole('radio', { name: /^Já decididas/ }).click()
    await escolher(rh, 'Rubrica para Adicional de insalubridade', 'Voltar ao código do sistema (TV003)')
    await rh.getByRole('button', { name: 'Salvar as escolhas' }).click()
    await expect(rh.getByRole('listitem', { name: 'Adicional de insalubridade' })).toContainText('Hoje: TV003')

    await abrirNaEmpresa(rh, SERVICOS, '/app/prefolha?mes=2026-10')
    await rh.getByRole('radio', { name: 'Lançamentos', exact: true }).click()
    await rh.getByRole('button', { name: 'Novo lançamento' }).click()
    await rh.getByRole('dialog').getByRole('combobox', { name: 'Pessoa' }).fill(nome)
    await rh.getByRole('option', { name: nome }).click()
    await escolher(rh, 'Tipo', '070 — Horas de treinamento')
    // Typed as hours and minutes, 3:30 must come out on the payslip as 3,5 h.
    await rh.getByRole('textbox', { name: 'Horas' }).fill('3:30')
    await rh.getByLabel('Motivo', { exact: true }).fill('Reciclagem fora do horário')
    await rh.getByRole('button', { name: 'Lançar', exact: true }).click()
    await expect(rh.getByText(/A Prévia já recalculou/)).toBeVisible()
    const aberto = await imprimirOMes(rh)
    await expect(aberto).toContainText(/070\s*Horas de treinamento\s*3,5 h a 50%/)
    await expect(aberto).toContainText(/051\s*Horas extras/)

    // September is printed after the swap on purpose: it must still show 050, the code from when
    // it was closed.
    await navegar(rh, '/app/prefolha?mes=2026-09')
    const fechado = await imprimirOMes(rh)
    await expect(fechado).toContainText(/050\s*Horas extras/)
    // The absence of 051 is checked as well, since a paper with both lines would pass the previous
    // expectation.
    await expect(fechado).not.toContainText(/051\s*Horas extras/)
  },
)

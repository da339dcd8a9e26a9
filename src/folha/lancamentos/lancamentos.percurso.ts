/*
 * Walks through the pre-payroll screen in a browser as HR: checks a post, enters hours, loads a
 * spreadsheet, cancels an entry, changes a day and looks at the next month's batch. It is one long
 * test whose steps feed each other: the net pay forecast read in the hours dialog is the base for
 * the later totals, and the post must be checked before anything is entered for its card to report
 * a change. The person, post and client come from the demonstration data and are not written into
 * the test.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { centavosDoTexto } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { LancamentoDaPrevia } from './tipos'

// The clock stands in November while the sheet under test is October's, which is why the address
// names the month.
percurso.use({ agora: '2026-11-02 18:00' })

const irParaAba = (rh: Page, aba: string) => rh.getByRole('radio', { name: aba, exact: true }).click()

/**
 * Goes to the people tab by itself, so it can be called from any tab of the screen, and returns a
 * locator that Playwright resolves again at each use.
 */
async function linhaDe(rh: Page, nome: string) {
  await irParaAba(rh, 'Pessoas')
  await rh.getByLabel('Nome, matrícula, cargo ou posto').fill(nome)
  return rh.getByRole('row', { name: nome })
}

percurso(
  'o RH confere um posto, lança horas e uma planilha, e o cartão diz quem mudou',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    // One existing entry picks the person, and from there the test follows the active assignment
    // to the post and its client.
    const { funcionarioId } = (await banco.ler(`${RAIZ}/lancamentos_previa/lancamento-2`)) as LancamentoDaPrevia
    const { nome, cpf } = (await banco.ler(`${RAIZ}/funcionarios/${funcionarioId}`)) as Funcionario
    const dela = { filtros: [['funcionarioId', '==', funcionarioId]] } satisfies Parameters<typeof banco.buscar>[1]
    const lotacao = ((await banco.buscar(`${RAIZ}/escalas`, dela)) as Lotacao[]).find(
      ({ status }) => status === 'Ativo',
    )
    const posto = (await banco.ler(`${RAIZ}/postos/${lotacao?.postoId}`)) as Posto
    const cliente = (await banco.ler(`${RAIZ}/clientes/${posto.clienteId}`)) as Cliente

    const rh = await abrir('rh', '/app/prefolha?mes=2026-10', { empresa: SERVICOS })
    await irParaAba(rh, 'Postos')
    // The client's name narrows the search, so a post with the same name under another client is
    // not taken by mistake.
    const cartao = rh.getByRole('article', { name: posto.nome, exact: true }).filter({ hasText: cliente.nome })
    await cartao.getByRole('button', { name: 'Conferi este posto' }).click()
    await expect(rh.getByText(`${posto.nome} conferido.`)).toBeVisible()

    await irParaAba(rh, 'Lançamentos')
    await rh.getByRole('button', { name: 'Novo lançamento' }).click()
    await rh.getByRole('dialog').getByRole('combobox', { name: 'Pessoa' }).fill(nome)
    await rh.getByRole('option', { name: nome }).click()
    await rh.getByLabel('Horas').fill('3:30')
    await rh.getByLabel('Motivo', { exact: true }).fill('Plantão extra do dia 12')
    const previsao = await rh.getByText('O líquido vai de').innerText()
    // The sentence carries two amounts, before and after the hours. If the pattern finds none,
    // both fall to 0 and the next expectation fails, instead of letting empty values into the sums
    // below.
    const [antes = 0, comAsHoras = 0] = previsao.match(/R\$ [\d.]+,\d\d/g)?.map(centavosDoTexto) ?? []
    expect(comAsHoras).toBeGreaterThan(antes)
    await rh.getByRole('button', { name: 'Lançar', exact: true }).click()
    await expect(rh.getByText(`Hora extra (3:30 h) — ${nome}, só em 10/2026. A Prévia já recalculou.`)).toBeVisible()

    // One good line and one bad: a reimbursement of R$ 50,00 and hours written as "três". The bad
    // one must be refused without holding back the other, hence "Gravar 1 lançamento". The
    // semicolon separates columns because the amount uses a comma.
    const csv = `CPF;Tipo;Horas;Valor;Motivo\n${cpf};Reembolso;;50,00;Táxi de madrugada\n${cpf};Hora extra;três;;Plantão`
    const planilha = { name: 'outubro.csv', mimeType: 'text/csv', buffer: Buffer.from(csv) }
    const abrirAPlanilha = async () => {
      await rh.getByRole('button', { name: 'Lançar em lote' }).click()
      await rh.getByLabel('Planilha de lançamentos').setInputFiles(planilha)
    }
    await abrirAPlanilha()
    await expect(rh.getByText('Horas ilegíveis ("três")')).toBeVisible()
    await rh.getByRole('button', { name: 'Gravar 1 lançamento' }).click()
    await expect(rh.getByText('1 lançamento gravado na folha de 10/2026.')).toBeVisible()

    // The same file again: the reimbursement is now on record, so its line is still ready but
    // marked as repeated. The dialog is cancelled here because saving would add another R$ 50,00
    // and break the total checked next.
    await abrirAPlanilha()
    await expect(rh.getByText('1 linha pronta (1 repetida) · 1 recusada')).toBeVisible()
    await rh.getByRole('dialog').getByRole('button', { name: 'Cancelar' }).click()

    // The forecast with the hours plus 5,000 cents, the R$ 50,00 of the reimbursement, which
    // reaches the net pay whole.
    await expect(await linhaDe(rh, nome)).toContainText(formatarCentavos(comAsHoras + 5_000))
    await irParaAba(rh, 'Postos')
    // The card was checked before the hours and the reimbursement, so it must now say that it
    // changed and name the person.
    await expect(cartao.filter({ hasText: 'Mudou depois de conferido' })).toContainText(nome)

    await irParaAba(rh, 'Lançamentos')
    const reembolso = rh.getByRole('article').filter({ hasText: 'Táxi de madrugada' })
    await reembolso.getByRole('button', { name: 'Cancelar' }).click()
    await rh.getByLabel('Motivo', { exact: true }).fill('Já foi pago pelo caixa')
    await rh.getByRole('button', { name: 'Cancelar o lançamento' }).click()
    // A cancelled entry stays in the list with the reason for cancelling, so the locator built on
    // its original text still finds it.
    await expect(reembolso).toContainText('Já foi pago pelo caixa')
    const linha = await linhaDe(rh, nome)
    // Without the reimbursement the net pay goes back to exactly the amount forecast for the
    // hours.
    await expect(linha).toContainText(formatarCentavos(comAsHoras))

    // Clicking the row opens the person's window, where the day panel takes the date, the
    // situation and the reason.
    await linha.click()
    await rh.getByRole('textbox', { name: 'Dia', exact: true }).fill('14/10/2026')
    await escolher(rh, 'O que vale nesse dia', 'Ausência abonada (não desconta)')
    await rh.getByRole('textbox', { name: 'Motivo', exact: true }).fill('Audiência na Justiça')
    await rh.getByRole('button', { name: 'Gravar o dia' }).click()
    await expect(rh.getByText('Hoje o dia está como: Abono.')).toBeVisible()

    await rh.goto('/app/prefolha?mes=2026-11')
    await irParaAba(rh, 'Lançamentos')
    await rh.getByRole('button', { name: 'Lançar em lote' }).click()
    await irParaAba(rh, 'Mês anterior')
    // The batch for November offers what October had: the overtime is there, and the cancelled
    // reimbursement must not come back.
    await expect(rh.getByRole('dialog')).toContainText('Plantão extra do dia 12')
    await expect(rh.getByRole('dialog')).not.toContainText('Táxi de madrugada')
  },
)

/*
 * Drives the HR screen through one advance for November 2026: closing it, printing the receipts,
 * changing the employee's record and reopening. The amount is read from the lines stored by the
 * closing, then looked for on screen, on paper and in the person's dialog. The order of steps
 * matters: the record changes only after the closing, and the reopening comes last because it
 * takes the deduction out of the dialog.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { expect } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { papelDoBotao } from '@/escalas/relatorios/paraPercursos'
import type { LinhaDoAdiantamento } from './tipos'

// The clock stands one day after the 19/11 payment date typed below, so the reopening happens
// after the day of payment.
percurso.use({ agora: '2026-11-20 18:00' })

percurso(
  'o RH fecha o adiantamento e imprime os recibos; o mês desconta isso, uma vez',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const rh = await abrir('rh', '/app/prefolha?mes=2026-11', { empresa: SERVICOS })
    await rh.getByRole('radio', { name: 'Adiantamento' }).click()
    await rh.getByLabel('Dia do pagamento').fill('19/11/2026')
    await rh.getByRole('button', { name: 'Fechar o adiantamento' }).click()
    await expect(rh.getByText(/Adiantamento de 11\/2026 fechado: .* pago em 19\/11\/2026/)).toBeVisible()

    const guardadas = await banco.buscar(`${RAIZ}/adiantamentos_fechados_linhas`, {
      filtros: [['competencia', '==', '2026-11']],
    })
    // The first stored line supplies the person and the amount for the rest of the test, so no
    // figure is tied to the demonstration salaries.
    const { funcionarioId, funcionarioNome, centavos } = (guardadas[0] as object as LinhaGuardada<LinhaDoAdiantamento>)
      .linha
    const pago = formatarCentavos(centavos)
    await expect(rh.getByRole('row', { name: funcionarioNome })).toContainText(pago)
    const recibos = await papelDoBotao(rh.getByRole('button', { name: 'Imprimir os recibos' }))
    // Each stored line prints two copies with the phrase once in each: 3 lines give 6 matches.
    await expect(recibos.getByText('a título de adiantamento salarial')).toHaveCount(2 * guardadas.length)
    await expect(recibos.getByText('a título de adiantamento salarial').first()).toContainText(pago)

    async function abrirAPessoa() {
      await rh.getByRole('radio', { name: 'Pessoas', exact: true }).click()
      await rh.getByLabel('Nome, matrícula, cargo ou posto').fill(funcionarioNome)
      await rh.getByRole('row', { name: funcionarioNome }).click()
      return rh.getByRole('dialog')
    }

    // O percentual de hoje já não importa: desconta-se o que foi pago.
    await banco.atualizar(`${RAIZ}/funcionarios/${funcionarioId}`, {
      adiantamentoQuinzenalPct: 10,
      cargo: 'Copeira-chefe',
    })
    const janela = await abrirAPessoa()
    await expect(janela).toContainText('Copeira-chefe')
    await expect(janela).toContainText(`Adiantamento quinzenal${pago}`)
    // One visible match proves that the month deducts the amount a single time.
    await expect(janela.getByText(pago).filter({ visible: true })).toHaveCount(1)
    await janela.getByRole('button', { name: 'Fechar', exact: true }).click()

    await rh.getByRole('radio', { name: 'Adiantamento' }).click()
    await rh.getByRole('button', { name: 'Reabrir o adiantamento' }).click()
    await rh.getByLabel('Motivo da reabertura').fill('O banco devolveu o arquivo')
    // The button that opened the reason field has this same name, so `last()` takes the later one
    // in the page.
    await rh.getByRole('button', { name: 'Reabrir o adiantamento' }).last().click()
    await expect(rh.getByText(/Reaberto por .*O banco devolveu o arquivo/)).toBeVisible()
    const deQuemMudou = rh.getByRole('checkbox', { name: funcionarioNome })
    await expect(deQuemMudou).not.toBeChecked()
    await expect(rh.getByText(`pago ${pago}; hoje daria`)).toBeVisible()
    await expect(await abrirAPessoa()).not.toContainText('Adiantamento quinzenal')
  },
)

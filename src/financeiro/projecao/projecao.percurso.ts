/*
 * Walks through the treasury screen in a browser with the clock held at the end of November 2026.
 * It first writes vacations, a fixed bill, two huge expenses and an invoice, then checks that each
 * expected obligation is listed once. Next it rehearses postponing one expense, watches the first
 * negative day move, and confirms the stored record did not change. It ends by saving the e-mail
 * alert.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'

percurso.use({ agora: '2026-11-30 18:00' })

percurso(
  'cada compromisso aparece uma vez, e o ensaio muda o dia do aperto sem gravar nada',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const gravar = (caminho: string, dados: object) =>
      banco.gravar(`${RAIZ}/${caminho}`, { empresaId: VIGILANCIA, ...dados })
    // The name is read from the demonstration data because the vacation line is searched by it
    // below; the record must already exist.
    const { nome } = (await banco.ler<Funcionario>(`${RAIZ}/funcionarios/pessoa-060`))!
    // Both ends count: 14 to 30 December makes the 17 days expected in the line's text.
    await gravar('ferias/de-dezembro', {
      funcionarioId: 'pessoa-060',
      status: 'Programada',
      inicio: '2026-12-14',
      fim: '2026-12-30',
      diasGozados: 17,
    })
    await gravar('contas_fixas/galpao', {
      descricao: 'Galpão novo',
      valorCentavos: 900_00,
      diaVencimento: 9,
      vigenciaInicio: '2026-12',
    })
    // The two fall on consecutive days, and each is large enough to sink the balance, so taking
    // out the first leaves the second to do it.
    for (const [descricao, dataVencimento] of Object.entries({ Sede: '2026-12-01', Frota: '2026-12-02' }))
      await gravar(`despesas/${descricao}`, {
        descricao,
        dataVencimento,
        status: 'Pendente',
        valorCentavos: 90_000_000_00,
      })
    await gravar('faturas/sem-retencao', { status: 'Emitida', competencia: '2026-11', valorCentavos: 50_000_00 })
    // Kept from before the page opens, for the comparison after the rehearsal.
    const antes = await banco.ler(`${RAIZ}/despesas/Sede`)

    const pagina = await abrir('financeiro', '/app/tesouraria')
    await pagina.getByText('O caixa fica negativo em 01/12/2026').waitFor()
    await pagina.getByRole('button', { name: /^ver os outros/ }).click()
    const movimentos = pagina.getByRole('list', { name: 'Movimentos' }).getByRole('listitem')
    const umaVez = [
      /Salários de 11\/2026.*Vigil/,
      /FGTS de 11\/2026.*Vigil/,
      /PIS e COFINS de 11\/2026.*Vigil/,
      `Férias de ${nome} (17 dias)`,
      'Galpão novo',
    ]
    // A count of exactly one fails both when an obligation is missing and when two sources bring
    // it.
    for (const hasText of umaVez) await expect(movimentos.filter({ hasText })).toHaveCount(1)
    // The wait starts before the click; otherwise the popup could open with nobody listening.
    const [papel] = await Promise.all([pagina.waitForEvent('popup'), pagina.getByText('Imprimir').click()])
    await expect(papel.locator('body')).toContainText(/Horizonte: 30 dias.*01\/12\/2026/s)
    await papel.close()

    await pagina.getByText('Ensaiar pagamentos').click()
    await pagina.getByRole('checkbox', { name: 'Sede', exact: true }).uncheck()
    await pagina.getByText('O caixa fica negativo em 02/12/2026').waitFor()
    await expect(movimentos.filter({ hasText: '← vira aqui' })).toContainText('Frota')
    await pagina.getByText('Quadro', { exact: true }).click()
    await pagina.getByRole('button', { name: /adiado 90\.000\.000,00/ }).click()
    // The postponement has to survive the change of view.
    await expect(pagina.getByRole('checkbox', { name: 'Sede', exact: true })).not.toBeChecked()
    expect(await banco.ler(`${RAIZ}/despesas/Sede`)).toEqual(antes)

    await pagina.getByLabel('E-mails, separados por vírgula').fill('ana@exemplo.com.br; bia@exemplo.com.br')
    await pagina.getByRole('button', { name: 'Salvar o aviso' }).click()
    await pagina.getByText('Aviso ligado para 2 e-mail(s).').waitFor()
  },
)

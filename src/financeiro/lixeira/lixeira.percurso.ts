/*
 * Walks through the bin in a real browser and against the server: an expense is imported from a
 * spreadsheet, excluded and restored, then the month is closed and the same acts must be refused
 * while paying still works. The steps depend on one another, since the imported expense is the one
 * paid at the end.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect } from '@playwright/test'
import type { Despesa } from '@/data/lancamentos/despesa'

percurso(
  'a conta importada é excluída e restaurada; com o mês fechado, só se paga',
  async ({ abrir, servidor, nuvemDe }) => {
    const { banco } = servidor.meios
    // Borrows the day of the demonstration's excluded expense, so both accounts fall in the same
    // month and closing it reaches the two.
    const dia = (await banco.ler<Despesa>(`${RAIZ}/despesas/excluida-extintores`))!.dataCompetencia!
    const pagina = await abrir('admin', '/app/despesas')
    // `exact` keeps "Excluir" from also matching longer names that contain it.
    const botao = (name: string) => pagina.getByRole('button', { name, exact: true })
    await botao('Importar planilha').click()
    const buffer = Buffer.from(
      `Vencimento;Valor;Descrição;Fornecedor;Status\n${dia};48,00;Cópia de chaves;Chaveiro;A pagar`,
    )
    await pagina
      .getByLabel('Planilha', { exact: true })
      .setInputFiles({ name: 'contas.csv', mimeType: 'text/csv', buffer })
    await botao('Importar 1 linha').click()
    await botao('Concluir').click()

    await pagina.getByPlaceholder('Descrição, fornecedor ou nº').fill('Cópia de chaves')
    await botao('Mais ações de Cópia de chaves').click()
    await pagina.getByRole('menuitem', { name: 'Excluir' }).click()
    await pagina.getByLabel('Motivo da exclusão').fill('Lançada por engano')
    await botao('Excluir').click()
    await expect(pagina.getByText('excluído e fora de todas as contas')).toBeVisible()

    // Swaps everything from "/app/" on and keeps the server's address, whatever it is in this run.
    await pagina.goto(pagina.url().replace(/\/app\/.*/, '/app/lancamentos-excluidos'))
    const restaurar = (hasText: string) =>
      pagina.getByRole('row').filter({ hasText }).getByRole('button', { name: 'Restaurar' }).click()
    await restaurar('Lançada por engano')
    await botao('Restaurar o lançamento').click()
    await expect(pagina.getByText('"Cópia de chaves" restaurado — voltou para as contas.')).toBeVisible()

    // The first seven characters of the day are its year and month, the form in which a closed
    // month is stored.
    await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: dia.slice(0, 7) })
    // Calls the server directly, to show that the refusal does not depend on the screen.
    const despesaAcao = noServidor<typeof import('../servidor/despesaAcao.funcao')>('despesaAcao', {
      nuvem: await nuvemDe('admin'),
    })
    // The id was born in the import, so the expense is found by supplier and description.
    const [conta] = await banco.buscar<Despesa>(`${RAIZ}/despesas`, {
      filtros: [
        ['fornecedorNome', '==', 'Chaveiro'],
        ['descricao', '==', 'Cópia de chaves'],
      ],
    })
    const despesaId = conta!.id
    await expect(despesaAcao({ acao: 'excluir', despesaId, motivo: 'De novo' })).rejects.toThrow('FECHADA')
    await expect(despesaAcao({ acao: 'restaurar', despesaId: 'excluida-extintores' })).rejects.toThrow('FECHADA')
    // Now through the screen, where the refusal appears before any confirmation is asked.
    await restaurar('Recarga dos extintores')
    await expect(pagina.getByText('está FECHADA')).toBeVisible()
    // Approval is written straight to the database, so the payment below starts from an approved
    // expense.
    await banco.atualizar(`${RAIZ}/despesas/${despesaId}`, { aprovadoPor: 'Otávio Leal', aprovadoEm: dia })
    // The amount equals the whole balance, 48_00 of 48_00, which is why `quitou` is expected to be
    // true.
    const pagamento = { despesaId, em: dia, valorCentavos: 48_00, saldoVistoCentavos: 48_00 }
    expect(await despesaAcao({ acao: 'pagar', ...pagamento })).toMatchObject({ quitou: true })
  },
)

/*
 * Walks through the life of a stored statement in the browser: import, balance, closing with
 * pending lines, resuming, attaching a PDF, a note, exclusion, and finally the activity log. The
 * steps form one scenario and depend on each other, because the log at the end is checked against
 * the reasons and names typed along the way. Records the interface does not create are written
 * straight to the test server.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'

// The clock is fixed a few days after the statement ends, so its balance of 27/11 is in the past
// and keeps its own date.
percurso.use({ agora: '2026-11-30 18:00' })

/**
 * Two accounts in one file, with the wanted one second and the FITID 1 present in both, so mixing
 * them would show. The bank code has an extra zero, and one amount uses a decimal comma.
 */
const OFX = `<OFX><STMTRS><BANKID>0341<ACCTID>888002<DTSTART>20261123<DTEND>20261127
<STMTTRN><TRNTYPE>CREDIT<DTPOSTED>20261125<TRNAMT>9.00<FITID>1<MEMO>DE OUTRA CONTA</STMTTRN></STMTRS>
<STMTRS><BANKID>0341<ACCTID>777001<DTSTART>20261123<DTEND>20261127
<STMTTRN><TRNTYPE>DEBIT<DTPOSTED>20261124<TRNAMT>-12,34<FITID>1<MEMO>TARIFA AVULSA</STMTTRN>
<STMTTRN><TRNTYPE>CREDIT<DTPOSTED>20261127<TRNAMT>56.78<FITID>2<MEMO>RENDIMENTO</STMTTRN>
<LEDGERBAL><BALAMT>1044.44<DTASOF>20261127</LEDGERBAL></STMTRS></OFX>`

percurso(
  'um extrato é guardado, encerrado, retomado e excluído, e tudo fica registrado',
  async ({ abrir, servidor }) => {
    // The number is registered with a dash, while the file has 777001.
    await servidor.meios.banco.gravar(`${RAIZ}/contas_financeiras/reserva`, { apelido: 'Reserva', conta: '77700-1' })
    const pagina = await abrir('financeiro', '/app/conciliacao')
    const tocar = (name: string) => pagina.getByRole('button', { name, exact: true }).click()
    const cartao = pagina.getByRole('listitem', { name: 'Reserva', exact: true })
    // Finds the entry by file name within the history list, apart from the account's card above
    // it.
    const naLista = pagina
      .getByRole('list', { name: 'Extratos guardados' })
      .getByRole('listitem')
      .filter({ hasText: 'reserva.ofx' })
    const doMenu = async (name: string) => {
      await tocar('Ações de reserva.ofx')
      await pagina.getByRole('menuitem', { name }).click()
    }
    const importar = (ofx: string) =>
      pagina
        .getByLabel('Arquivo OFX do extrato')
        .setInputFiles({ name: 'reserva.ofx', mimeType: '', buffer: Buffer.from(ofx) })
    await expect(cartao).toContainText('Nenhum extrato importado ainda')

    // A file of 20,001 lines must be refused before anything is stored; the import that follows
    // starts from a clean card.
    await importar(`<OFX>${'<STMTTRN><DTPOSTED>20261124<TRNAMT>1</STMTTRN>'.repeat(20_001)}</OFX>`)
    await pagina.getByText('São linhas demais para uma conciliação só').waitFor()
    await importar(OFX)
    // The file brings two accounts, so the one to keep has to be picked first.
    await pagina.getByRole('button', { name: 'Conta 777001' }).click()
    await tocar('Guardar e conciliar')
    // Two lines, not three: the transaction of account 888002 stays out.
    await pagina.getByText('Conciliação salva, com 2 linhas pendentes').waitFor()
    await tocar('Usar este saldo')
    await pagina.getByText('É o saldo do sistema').waitFor()
    // Both lines are still pending, which makes this a closed session that can be resumed later.
    await tocar('Encerrar com pendências')
    await pagina.getByLabel('Por que encerrar?').fill('Fica para amanhã')
    await tocar('Encerrar a conciliação')
    await pagina.getByText(/Encerrada por .*: Fica para amanhã/).waitFor()
    await tocar('Voltar às contas')
    // The card calls a closed session up to date even with pending lines, yet still offers to
    // continue them.
    await expect(cartao).toContainText('Extrato até 27/11 · em dia')
    await cartao.getByRole('button', { name: 'Continuar o que falta' }).click()
    await tocar('Voltar às contas')
    // Resuming opens the queue again with the same two lines.
    await expect(cartao).toContainText('Continuar conciliação (faltam 2)')

    await pagina
      .getByLabel('PDF de reserva.ofx')
      .setInputFiles({ name: 'reserva.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4\n') })
    await expect(naLista).toContainText('PDF do banco: reserva.pdf')
    await doMenu('Escrever uma observação')
    await pagina.getByRole('textbox', { name: 'Observação' }).fill('Veio do gerente')
    await tocar('Salvar a observação')
    await expect(naLista).toContainText('Veio do gerente')
    // A lista já a mostra a caminho do servidor, e o registro diz a ordem em que lá chegou.
    const guardadas = () =>
      servidor.meios.banco.contar(`${RAIZ}/extratos_importados`, { filtros: [['observacao', '==', 'Veio do gerente']] })
    // Polls the server because the list alone does not prove the note was stored. Excluding before
    // it arrives could change the order of the log checked at the end.
    await expect.poll(guardadas).toBe(1)
    await doMenu('Excluir o extrato')
    await pagina.getByLabel('Por que excluir?').fill('Conta errada')
    await tocar('Excluir o extrato')
    // Exclusion also takes the file's pending lines out of the queue, and the card returns to its
    // initial state.
    await pagina.getByText('Extrato excluído. 2 linha(s) pendente(s) saíram da fila.').waitFor()
    await expect(cartao).toContainText('Nenhum extrato importado ainda')

    const antigos = pagina
      .getByRole('list', { name: 'Extratos guardados' })
      .getByRole('listitem')
      .filter({ hasText: 'por Fundadora' })
    // Written directly to the server with an import date long before the fixed clock, to stand for
    // history outside the first reading.
    await servidor.meios.banco.gravar(`${RAIZ}/extratos_importados/antigo`, {
      contaId: 'reserva',
      contaApelido: 'Reserva',
      nomeArquivo: 'antigo.ofx',
      hash: 'antigo',
      transacoes: 1,
      de: '2025-01-01',
      ate: '2025-01-31',
      importadoPor: 'Fundadora',
      importadoEm: '2025-02-01T15:00:00.000Z',
    })
    // The old statement stays hidden until it is asked for, and then appears once.
    await expect(antigos).toHaveCount(0)
    await tocar('Mostrar os mais antigos')
    await expect(antigos).toHaveCount(1)

    await pagina.getByRole('radio', { name: 'Registro de atividades' }).click()
    // With an array, Playwright matches the rows in the given order and allows others in between.
    // The order is newest first, from the exclusion down to the import.
    await expect(pagina.getByRole('row').filter({ hasText: 'reserva.ofx' })).toContainText([
      'Conta errada',
      'Veio do gerente',
      'reserva.pdf',
      'Fica para amanhã',
      '2 lançamento(s), de 23/11/2026 a 27/11/2026',
    ])
  },
)

/*
 * Walks in the browser through the life of a withheld credit, from the payment of an invoice to
 * the compensation of its INSS and its undoing. Each step depends on the one before: the payment
 * makes the credit available, the compensation moves it to another card, and undoing brings it
 * back. The end checks the PCC tab and the monthly table, where changing a closing event to
 * production turns a month into a confirmed one.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { COLECOES_DA_REINF, type EventoReinf } from '@/esocial/reinf/tipos'
import { retencoesDosItens } from '../retencoes/contas'

// Starts in 2026, so the invoice exists before the change of rate that applies to its payment.
percurso.use({ agora: '2026-11-30 18:00' })

/**
 * In cents: R$ 10.000,00. The 11% gives 110_000 and the 4.65% gives 46_500.
 */
const BRUTO = 1_000_000
const retencoes = retencoesDosItens(BRUTO, [
  { id: 'inss', rotulo: 'INSS retido (11%)', pct: 11, baseCentavos: BRUTO, valorCentavos: 110_000 },
  { id: 'pcc', rotulo: 'PIS/COFINS/CSLL (4,65%)', pct: 4.65, baseCentavos: BRUTO, valorCentavos: 46_500 },
])

percurso(
  'paga em 2027, a fatura quita só com a CSLL; o INSS dela se compensa e se desfaz',
  async ({ abrir, servidor, irPara }) => {
    const { banco } = servidor.meios
    await banco.gravar(`${RAIZ}/clientes/aurora`, { nome: 'Aurora Têxtil' })
    await banco.gravar(`${RAIZ}/faturas/aurora`, {
      numero: '9001',
      status: 'Emitida',
      clienteId: 'aurora',
      empresaId: VIGILANCIA,
      competencia: '2026-10',
      dataEmissao: '2026-11-05',
      dataVencimento: '2027-01-08',
      valorCentavos: BRUTO,
      retencoes,
    })
    // Moves the clock to the payment day, past 01/01/2027, which is what brings in the CSLL-only
    // rate.
    await irPara('2027-01-08 10:00')
    const tela = await abrir('financeiro', '/app/faturamento-faturas?fatura=aurora')
    await tela.getByRole('dialog').getByRole('button', { name: 'Receber', exact: true }).click()
    await expect(tela.getByText('a partir de 01/01/2027 o tomador retém só CSLL 1%')).toBeVisible()
    await tela.getByRole('button', { name: 'Dar baixa' }).click()
    await expect(tela.getByRole('button', { name: 'Dar baixa' })).toBeHidden()
    // Received: 1_000_000 less 110_000 of INSS and 10_000 of CSLL at 1%, so 880_000. The original
    // retencoes stay as issued, and the reduced item goes into retencoesNoPagamento.
    await expect
      .poll(() => banco.ler(`${RAIZ}/faturas/aurora`))
      .toMatchObject({
        status: 'Paga',
        valorPagoCentavos: 880_000,
        retencoes,
        retencoesNoPagamento: { itens: [{ id: 'inss' }, { id: 'pcc', pct: 1, soCsll: true }] },
      })

    await tela.keyboard.press('Escape')
    await tela.getByRole('link', { name: 'Créditos de retenção' }).click()
    await expect(tela.getByRole('radio', { name: 'IRRF' })).toBeVisible()
    await escolher(tela, 'Cliente', 'Aurora Têxtil')
    // Found by the row's label, client and month. The locator is evaluated again at each use, so
    // it still works after the row changes card.
    const credito = tela.getByRole('article', { name: 'Aurora Têxtil · 10/2026' })
    await credito.getByRole('button', { name: 'Compensei' }).click()
    await expect(tela.getByText('1 crédito(s) · R$ 1.100,00 marcados como compensados.')).toBeVisible()
    // The list opens on the available credits, and this one has just left them, so its new card
    // must be chosen to see it.
    await tela.getByRole('button', { name: /^Compensado/ }).click()
    await expect(credito).toContainText('Compensado em 08/01/2027.')

    await credito.getByRole('button', { name: /^Desfazer/ }).click()
    await tela.getByRole('textbox', { name: 'Motivo' }).fill('Guia retificada')
    // The exact name separates the confirming button from the row's icon, whose title only starts
    // with 'Desfazer'.
    await tela.getByRole('button', { name: 'Desfazer', exact: true }).click()
    await expect(tela.getByText('Compensação desfeita — R$ 1.100,00 voltaram a "a compensar".')).toBeVisible()
    await tela.getByRole('button', { name: /^A compensar/ }).click()
    await expect(credito).toContainText(/Compensação desfeita em 08\/01\/2027 por .+ — "Guia retificada"/)

    await tela.getByRole('radio', { name: 'PIS/COFINS/CSLL' }).click()
    // 1% of R$ 10.000,00. The date and amount touch because the text of neighbouring cells is
    // joined, and \s accepts the non-breaking space of the currency format.
    await expect(tela.getByRole('row', { name: /9001/ })).toContainText(/08\/01\/2027R\$\s100,00/)
    await tela.getByRole('radio', { name: 'Por mês' }).click()
    await expect(tela.getByText('Previsto pelas faturas').first()).toBeVisible()

    // O fechamento de exemplo é de ensaio; só o da produção confirma.
    const eventos = `${RAIZ}/${COLECOES_DA_REINF.eventos}`
    const [fechamento] = await banco.buscar<EventoReinf>(eventos, { filtros: [['tipo', '==', 'R-2099']] })
    await banco.atualizar(`${eventos}/${fechamento!.id}`, { ambiente: 'producao' })
    // There is no reload, so the open table has to pick up the changed event by itself.
    await expect(tela.getByRole('row', { name: /Confirmado pela Receita/ })).toContainText('09/2026')
  },
)

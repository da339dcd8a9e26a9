/*
 * Walks through launching a commission in the browser and checks the result in the database.
 * Launching twice must leave a single account; once it is paid, a late invoice must show up in
 * December and leave November's amount alone.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import type { Despesa } from '@/data/lancamentos/despesa'

percurso.use({ agora: '2026-11-30 18:00' })

percurso(
  'a comissão lançada duas vezes é uma conta; paga, a diferença fica no mês seguinte',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    // Queries the database at each call, so the same function serves before and after the payment.
    const lancadas = async () =>
      (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(({ comissao }) => comissao?.competencia === '2026-11')
    const pagina = await abrir('financeiro', '/app/comissoes?mes=2026-11')
    // A locator is resolved at each use, so this one also finds the card in December, after the
    // navigation.
    const cartao = pagina.locator('.cartao').filter({ hasText: 'Otávio Leal' }).first()

    await cartao.getByRole('button', { name: 'Lançar no Contas a Pagar' }).click()
    await expect(pagina.getByText(/^Comissão de Otávio Leal lançada no Contas a Pagar/)).toBeVisible()
    await cartao.getByRole('button', { name: 'Atualizar lançamento' }).click()
    await expect(pagina.getByText(/^Comissão de Otávio Leal ATUALIZADA/)).toBeVisible()
    // An empty remainder proves that the second click updated the first account.
    const [conta, ...outras] = await lancadas()
    expect(outras).toEqual([])

    const { id, valorCentavos } = conta!
    await banco.atualizar(`${RAIZ}/despesas/${id}`, { status: 'Pago', valorPagoCentavos: valorCentavos })
    // The late invoice borrows contract and client from an item already launched, so it falls to
    // the same seller.
    const { contratoId, clienteId } = conta!.comissao!.itens[0]!
    const atrasada = { competencia: '2026-11', dataEmissao: '2026-11-28', status: 'Emitida', valorCentavos: 500_000 }
    await banco.gravar(`${RAIZ}/faturas/atrasada`, { ...atrasada, numero: '9999', contratoId, clienteId })
    await navegar(pagina, '/app/comissoes?mes=2026-12')
    // The month appears in the text because the invoice belongs to November and is being shown in
    // December.
    await expect(cartao).toContainText('Fatura 9999 · de 11/2026')
    expect((await lancadas())[0]!.valorCentavos).toBe(valorCentavos)
  },
)

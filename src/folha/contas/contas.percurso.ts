/*
 * Walks one company's September 2026 payroll through two browser sessions, RH and Financeiro,
 * against a real test bank. RH prepares the lot, Financeiro posts it, reloads and posts again, and
 * the bank is then read directly. The expenses must add up to the closed folha's total cost, which
 * a duplicated posting would break. The accountant's file is compared with that same closed folha
 * at the end.
 */
import { readFile } from 'node:fs/promises'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { centavosParaCsv } from '@/data/csv/csv'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { CabecalhoDaFolha } from '../folhaFechada'
import type { PedidoDaFolha } from './pedidoDaFolha'

// The clock is fixed because the texts expected below carry the date 02/11/2026.
percurso.use({ agora: '2026-11-02 18:00' })

percurso('o RH prepara o lote, e o Financeiro o lança duas vezes sem duplicar', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const id = `2026-09__${VIGILANCIA}`
  // Sem pedido de benefício no mês, a folha lança o custo inteiro, com os vales.
  const pedidos = await banco.buscar(`${RAIZ}/beneficios_pedidos`, { filtros: [['competencia', '==', '2026-09']] })
  for (const pedido of pedidos) await banco.apagar(`${RAIZ}/beneficios_pedidos/${pedido.id}`)
  const lancadas = await banco.buscar(`${RAIZ}/despesas`, { filtros: [['competenciaFolha', '==', '2026-09']] })
  // The query filters by month and not by company, so what remains at the end is just what this
  // run posts, and can be compared with a single folha.
  for (const conta of lancadas) await banco.apagar(`${RAIZ}/despesas/${conta.id}`)
  await banco.apagar(`${RAIZ}/folha_pedidos/${id}`)
  const rh = await abrir('rh', '/app/prefolha?mes=2026-09', { empresa: VIGILANCIA })
  const financeiro = await abrir('financeiro', '/app/prefolha?mes=2026-09', { empresa: VIGILANCIA })
  await rh.getByRole('button', { name: 'Preparar o lote', exact: true }).click()
  await expect(rh.getByRole('button', { name: 'Lançar no Contas a Pagar', exact: true })).toBeHidden()

  await expect(financeiro.getByText('Rosana Teixeira preparou em 02/11/2026')).toBeVisible()
  const lancou = financeiro.getByText('da folha de 09/2026 foram para o Contas a Pagar, por posto.')
  await financeiro.getByRole('button', { name: 'Lançar no Contas a Pagar', exact: true }).click()
  await expect(lancou).toBeVisible()
  await expect(rh.getByText('O Financeiro lançou em 02/11/2026')).toBeVisible()
  await financeiro.reload()
  await expect(financeiro.getByText('Lançada no Contas a Pagar.')).toBeVisible()
  // The reload makes the screen read the posted state from the bank again, and that state is what
  // offers the second posting.
  await financeiro.getByRole('button', { name: 'Relançar' }).click()
  await expect(lancou).toBeVisible()

  const folha = (await banco.ler<CabecalhoDaFolha>(`${RAIZ}/folhas_fechadas/${id}`))!
  const contas = await banco.buscar<Despesa>(`${RAIZ}/despesas`, { filtros: [['competenciaFolha', '==', '2026-09']] })
  expect(contas.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)).toBe(folha.totalCustoCentavos)
  await expect
    .poll(() => banco.ler<PedidoDaFolha>(`${RAIZ}/folha_pedidos/${id}`))
    .toMatchObject({
      estado: 'lancado',
      quantos: contas.length,
      lancados: contas.length,
      totalCentavos: folha.totalCustoCentavos,
    })

  await rh.getByRole('button', { name: 'Mais ações da folha' }).click()
  // The wait for the download starts before the click, or a quick download could be missed.
  const [arquivo] = await Promise.all([
    rh.waitForEvent('download'),
    rh.getByRole('menuitem', { name: 'Arquivo do contador' }).click(),
  ])
  // The totals are the last row; counting from zero, column 21 is the net pay and column 27 the
  // total cost.
  const totais = (await readFile(await arquivo.path(), 'utf8')).split('\n').at(-1)!.split(';')
  expect([totais[21], totais[27]]).toEqual([folha.totalLiquidoCentavos, folha.totalCustoCentavos].map(centavosParaCsv))
})

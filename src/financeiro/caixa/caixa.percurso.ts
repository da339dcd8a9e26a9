/*
 * Walks through a cash count, its approval and a transfer to another company's account in a
 * browser, with two users signed in. The financeiro session counts and withdraws, and the admin
 * session approves in between. The stages must run in this order, because the balance one leaves
 * is the starting point of the next.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { CAIXA_DE_EXEMPLO, contaDeExemplo } from '../contas/demonstracao'
import type { ContaFinanceira } from '../contas/tipos'

percurso('a falta espera outra pessoa, e a sangria para outra empresa é empréstimo', async ({ abrir, servidor }) => {
  const ler = async (id: string) =>
    (await servidor.meios.banco.ler<ContaFinanceira>(`${RAIZ}/contas_financeiras/${id}`))!
  // Read before anything moves, so the final check can compare with this balance plus 500.00.
  const daOutra = await ler(contaDeExemplo(SERVICOS))
  const financeiro = await abrir('financeiro', '/app/contas-bancarias')
  const tocar = (name: string) => financeiro.getByRole('button', { name, exact: true }).click()
  await tocar('Ver o caixa')
  await tocar('Contar o dinheiro')
  // The count is blind here: the balance of 1,140.00 mustn't appear anywhere on the page.
  await expect(financeiro.getByText('1.140,00')).toHaveCount(0)
  await financeiro.getByLabel('Quanto há na gaveta').fill('110000')
  await tocar('Conferir')
  await financeiro.getByLabel('O que você encontrou').fill('Um vale sem recibo')
  await tocar('Registrar a contagem')
  await expect(financeiro.getByRole('button', { name: 'Aprovar', exact: true })).toBeDisabled()
  // 1,100.00 was counted, 40.00 short, yet the stored balance stays at 1,140.00 while approval is
  // pending.
  expect((await ler(CAIXA_DE_EXEMPLO)).saldo?.valorCentavos).toBe(1_140_00)

  const admin = await abrir('admin', `/app/contas-bancarias?caixa=${CAIXA_DE_EXEMPLO}`)
  await admin.getByRole('button', { name: 'Aprovar', exact: true }).click()
  // Waits until the approval made in the other session reaches this page, so the withdrawal starts
  // from 1,100.00.
  await financeiro.getByText(/^Aprovada por/).waitFor()

  await tocar('Lançar movimento')
  await escolher(financeiro, 'Movimento', 'Sangria (vai para o banco)')
  await financeiro.getByRole('dialog').getByLabel('Valor').fill('50000')
  await escolher(financeiro, 'Conta de destino', daOutra.apelido)
  await tocar('Registrar')
  await expect(financeiro.getByRole('dialog').getByRole('alert')).toContainText('marque "Entendi"')
  await financeiro.getByText('Entendi: é empréstimo entre empresas do grupo').click()
  await tocar('Registrar')
  await financeiro.getByText('registrado com o nome de').waitFor()
  // 1,100.00 after the approval less 500.00 withdrawn; the first, refused attempt has taken
  // nothing.
  expect((await ler(CAIXA_DE_EXEMPLO)).saldo?.valorCentavos).toBe(600_00)
  expect((await ler(daOutra.id)).saldo?.valorCentavos).toBe(daOutra.saldo!.valorCentavos + 500_00)

  await tocar('Contas')
  await tocar('Extrato de Conta da folha')
  await tocar('Baixar')
  await financeiro.getByText('Extrato de Conta da folha baixado').waitFor()

  await navegar(financeiro, '/app/mutuos')
  await expect(financeiro.getByRole('row', { name: /Sangria do caixa Caixa da sede/ })).toContainText('500,00')
})

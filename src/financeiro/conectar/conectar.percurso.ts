/*
 * Walks through the whole life of a trial bank connection in the browser: connect, link one
 * account, reconcile what arrived and disconnect. Two pages stay open, so the last step on the
 * accounts page can be checked on the reconciliation page.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect } from '@playwright/test'

percurso.use({ agora: '2026-11-30 18:00' })

percurso('o banco de ensaio é ligado, entrega o extrato e é desligado', async ({ abrir, nuvemDe }) => {
  const registrar = noServidor<typeof import('./servidor/bancoRegistrarItem.funcao')>('bancoRegistrarItem', {
    nuvem: await nuvemDe('financeiro'),
  })
  // The item id names another environment, "outro", so the server has to refuse it even for a user
  // with the finance role.
  await expect(registrar({ itemId: 'ensaio:outro:abc' })).rejects.toThrow('não foi aberta por este ambiente')

  const pagina = await abrir('financeiro', '/app/contas-bancarias')
  const tocar = (name: string) => pagina.getByRole('button', { name, exact: true }).click()
  await tocar('Conectar um banco')
  await tocar('Autorizar')
  await escolher(pagina, 'Conta corrente 90001-5', 'Criar uma conta nova')
  await tocar('Ligar as contas')
  // Only one of the two accounts was chosen, hence "1 conta" here and "1 de 2" in the next check.
  // The number of entries is left open by the pattern.
  await pagina.getByText(/Extrato recebido: \d+ lançamentos novos em 1 conta, de ensaio/).waitFor()
  await pagina.getByText('1 de 2 conta(s) ligadas').waitFor()

  const conciliacao = await abrir('financeiro', '/app/conciliacao')
  // A locator is resolved at each use, so the same constant serves for the click now and for the
  // check at the end.
  const doBanco = conciliacao.getByRole('button', { name: 'Conciliar o que o banco enviou' })
  await doBanco.click()
  await conciliacao.getByText('TARIFA PACOTE DE SERVICOS (ENSAIO)').first().waitFor()
  await conciliacao.getByRole('button', { name: 'Voltar às contas' }).click()
  await conciliacao.getByTitle('Banco de Ensaio · Conta corrente: extrato em dia').waitFor()

  await tocar('Desligar este banco')
  // The first click only opens the question, and this one confirms it.
  await tocar('Desligar o banco')
  await pagina.getByText('Nenhum banco ligado.').waitFor()
  await expect(doBanco).toBeHidden()
})

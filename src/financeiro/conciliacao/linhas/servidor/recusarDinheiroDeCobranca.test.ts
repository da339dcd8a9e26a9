/*
 * Checks that a bank line cannot become a new receipt when a grouped charge already settled by
 * hand accounts for the same money, and that a different amount still goes through.
 */
import { expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { servicoDeConciliacao } from '../../casar/servicoDeConciliacao'

const { banco } = (await entrarNoAmbienteDeTeste('Financeiro')).servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`

test('o dinheiro de uma cobrança já baixada não vira recebimento avulso', async () => {
  const data = '2026-03-10'
  const numero = '2026030001'
  await banco.gravar(`${RAIZ}/clientes/c`, { nome: 'Hospital' })
  await banco.gravar(`${RAIZ}/cobrancas_agrupadas/g`, { numero, status: 'ativa', faturas: [{ faturaId: 'f' }] })
  // The receipt's `agrupamentoId` ties this paid invoice to charge `g`, and its date is the line's
  // own day.
  await banco.gravar(`${RAIZ}/faturas/f`, {
    status: 'Paga',
    clienteId: 'c',
    valorCentavos: 500_00,
    dataPagamento: data,
    recebimentos: [{ em: data, valorCentavos: 500_00, agrupamentoId: 'g' }],
  })
  const receber = (valorCentavos: number) =>
    servicoDeConciliacao.criarTitulo({
      linha: { contaId: null, transacao: { fitid: 'x', data, valorCentavos, memo: 'TED', tipo: '' } },
      dados: { colecao: 'faturas', clienteId: 'c' },
    })
  await expect(receber(500_00)).rejects.toThrow(
    `cobrança ${numero}, que JÁ foi baixada pelo painel da cobrança em 10/03/2026`,
  )
  // One real less than the 500.00 charge is accepted. The two invoices are then the seeded one and
  // this one, so the refused attempt wrote nothing.
  await receber(499_00)
  expect(await banco.buscar(`${RAIZ}/faturas`)).toHaveLength(2)
})

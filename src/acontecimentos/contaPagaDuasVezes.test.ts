/*
 * Bank lines from two companies are run through reconciliation to check that a bill paid twice,
 * and refunded less a fee, costs its value once plus the fee and creates no invoice. Each scenario
 * first tries the wrong move, creating a new title from the line, and expects a refusal whose
 * message says what to do; it then follows that advice. The expenses and the ignored lines kept on
 * the bank accounts are shared state, so both are cleared before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Dia } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { servicoDeConciliacao as servico } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import { despesaAcao, gravarOuFalhar } from '@/financeiro/pagar/chamadas'
import { classificador } from '@/financeiro/plano/classificacao'
import { abrirCasa } from './paraTestes'

/*
 * Duas empresas do grupo pagam a mesma conta, cada uma do seu banco, e o fornecedor devolve uma, menos a taxa. Seja qual for a que se
 * conciliou primeiro, o uniforme custa uma vez, a taxa também, e nada do que voltou é venda.
 */
const { banco, em, gravar, ler, raiz } = await abrirCasa('2026-05-01', 'Financeiro')
for (const id of ['a', 'b']) {
  await gravar(`empresas/${id}`, { nome: `Empresa ${id}` })
  await gravar(`contas_financeiras/${id}`, { apelido: `Banco ${id}`, empresaId: id })
}
await gravar('clientes/alfa', { nome: 'Alfa' })

/**
 * The refund plus the fee makes up the bill: 985,00 + 15,00 = 1.000,00.
 */
const [VALOR, DEVOLVIDO, TAXA] = [1_000_00, 985_00, 15_00]
const SOL = { fornecedorNome: 'Sol Uniformes', categoriaId: 'cus-uniformes', empresaId: 'a' }
const lancar = (id: string, valorCentavos: number, dia: Dia, empresaId = 'a') => {
  const datas = { dataCompetencia: dia, dataVencimento: dia }
  return gravarOuFalhar([{ op: 'criar', id, campos: { ...SOL, empresaId, descricao: id, valorCentavos, ...datas } }])
}
const pagarAMao = (despesaId: string, valorCentavos: number, dia: Dia) =>
  despesaAcao({
    ...{ acao: 'pagar', despesaId, em: dia, contaBancariaId: 'a' },
    ...{ valorCentavos, saldoVistoCentavos: valorCentavos },
  })

/**
 * The fitid is just the amount, so the same arguments rebuild the same line and a test can undo it
 * later without having kept it. Two equal amounts in one account need different fitids.
 */
const linha = (contaId: string, data: Dia, valorCentavos: number) => {
  const memo = `PIX ${valorCentavos < 0 ? 'ENVIADO' : 'RECEBIDO'} SOL UNIFORMES`
  return { contaId, transacao: { fitid: `${valorCentavos}`, data, valorCentavos, memo, tipo: '' } }
}
/**
 * Tries to book the returned money as a sale to a client; the tests expect this to be refused.
 */
const vender = (volta: ReturnType<typeof linha>) =>
  servico.criarTitulo({ linha: volta, dados: { colecao: 'faturas', clienteId: 'alfa' } })

async function lancarATaxa() {
  await lancar('taxa', TAXA, '2026-05-20')
  await pagarAMao('taxa', TAXA, '2026-05-20')
}
/**
 * Sums only what the classifier marks as operating expense, over whatever expenses are stored at
 * that moment.
 */
async function custo() {
  const gastos = (await ler<Despesa>('despesas')).map(classificador()).filter(um => um.gastoOperacional)
  return somaDe(gastos, ({ centavos }) => centavos)
}

// Ignored lines are remembered on the bank account, not on the expense, so deleting the titles is
// not enough: a line with the same fitid would still count as ignored in the next case.
beforeEach(async () => {
  for (const colecao of ['despesas', 'faturas'])
    for (const { id } of await ler(colecao)) await banco.apagar(`${raiz}/${colecao}/${id}`)
  for (const id of ['a', 'b']) await gravar(`contas_financeiras/${id}`, { fitidsIgnorados: [], ignoradosComProva: [] })
  em('2026-05-06')
})

test.each([
  ['a', 'b', 'pela linha', 'b'],
  ['b', 'a', 'pela linha', 'a'],
  ['b', 'a', 'pela linha', 'b'],
  ['a', 'b', 'à mão', 'b'],
  ['b', 'a', 'à mão', 'a'],
])(
  'a linha do banco %s antes da do banco %s, a conta paga %s, e volta ao %s',
  async (primeiro, segundo, como, voltaA) => {
    const gasto = { colecao: 'despesas', categoriaId: SOL.categoriaId } as const
    await lancar('uniformes', VALOR, '2026-05-05')
    const daConta = { colecao: 'despesas', tituloId: 'uniformes' } as const
    const saiu = linha(primeiro, '2026-05-05', -VALOR)
    // The manual payment is booked in bank a even when the money left bank b; confirming it
    // against the line is what must put the right account on it.
    if (como === 'à mão') await pagarAMao('uniformes', VALOR, '2026-05-05')
    await expect(servico.criarTitulo({ linha: saiu, dados: gasto })).rejects.toThrow(
      /contaria( o dinheiro)? duas vezes/,
    )
    if (como === 'à mão')
      await servico.confirmarBaixas({
        ...{ linha: saiu, entreEmpresas: true },
        baixas: [{ ...daConta, baixaCentavos: VALOR }],
      })
    else await servico.conciliarPar({ linha: saiu, ...daConta, entreEmpresas: true })

    const deNovo = linha(segundo, '2026-05-07', -VALOR)
    // The bill is already settled by the first line, so this equal exit can be neither a new
    // expense nor a second payment. It is ignored until the money returns.
    await expect(servico.criarTitulo({ linha: deNovo, dados: gasto })).rejects.toThrow('peça o dinheiro de volta')
    await servico.ignorar({ linha: deNovo, motivo: 'Pago duas vezes' })

    em('2026-05-20')
    const volta = linha(voltaA, '2026-05-20', DEVOLVIDO)
    // When the refund reaches the bank whose exit was ignored, the two cancel out there, and
    // ignoring the refund too is enough. Otherwise the bill is tied to the wrong exit and has to
    // change banks.
    if (voltaA === segundo)
      await expect(vender(volta)).rejects.toThrow(/com R\$.15,00 a menos, ignore também esta linha\./)
    else {
      await expect(vender(volta)).rejects.toThrow(
        /a menos, desfaça aquela linha .* Depois desfaça a saída igual que se ignorou em Banco a, e case-a/,
      )
      // The order counts: the bill must be released from the refunded exit before the other one
      // can pay it. That exit left bank a, the bill's own company, so entreEmpresas is not needed
      // here.
      await servico.desfazer({ linha: saiu })
      await servico.ignorar({ linha: saiu, motivo: 'Pago duas vezes' })
      await servico.desfazer({ linha: deNovo })
      await servico.conciliarPar({ linha: deNovo, ...daConta })
    }
    await servico.ignorar({ linha: volta, motivo: 'Pago duas vezes' })
    await lancarATaxa()

    // Quem ficou sem o dinheiro foi a outra: é dela que a conta de A é, ou a quem A o deve.
    const [pagamento, outro] = (await banco.ler<Despesa>(`${raiz}/despesas/uniformes`))!.pagamentos!
    // A single payment must remain, in the bank that did not get its money back. In the last row
    // the manual payment said bank a, and it still has to end up in b.
    expect([pagamento!.contaBancariaId, outro]).toEqual([voltaA === 'a' ? 'b' : 'a', undefined])
    // The cost is 1.015,00: the uniforms once and the fee once.
    expect([await custo(), await ler('faturas')]).toEqual([VALOR + TAXA, []])
  },
)

test('lançada em cada empresa, a que se devolveu não fica por pagar outra vez', async () => {
  for (const empresa of ['a', 'b']) {
    await lancar(empresa, VALOR, '2026-05-05', empresa)
    const saiu = linha(empresa, '2026-05-05', -VALOR)
    await servico.conciliarPar({ linha: saiu, colecao: 'despesas', tituloId: empresa })
  }
  em('2026-05-20')
  const volta = linha('b', '2026-05-20', DEVOLVIDO)
  await expect(vender(volta)).rejects.toThrow(
    /desfaça aquela linha e ignore as duas: .* Se ela estava lançada duas vezes, exclua-a depois\./,
  )
  // The same values give the same fitid, so this is the line reconciled in the loop above.
  const saiu = linha('b', '2026-05-05', -VALOR)
  await servico.desfazer({ linha: saiu })
  for (const uma of [saiu, volta]) await servico.ignorar({ linha: uma, motivo: 'Pago duas vezes' })
  // Undoing the line leaves bill b unpaid again. It has to be deleted, or it would go on being
  // owed for uniforms that bill a already covers.
  await despesaAcao({ acao: 'excluir', despesaId: 'b', motivo: 'Lançada duas vezes' })
  await lancarATaxa()
  expect([await custo(), await ler('faturas')]).toEqual([VALOR + TAXA, []])
})

test('a que se pagou com atraso, e voltou semanas depois, também não é venda; e diz-se o que fazer se a ignorada era outra coisa', async () => {
  await lancar('atrasada', VALOR, '2026-04-20')
  await servico.conciliarPar({ linha: linha('a', '2026-05-05', -VALOR), colecao: 'despesas', tituloId: 'atrasada' })
  em('2026-05-20')
  const volta = linha('a', '2026-05-20', DEVOLVIDO)
  await expect(vender(volta)).rejects.toThrow(/a menos, desfaça aquela linha e ignore as duas/)

  const transferida = linha('a', '2026-05-08', -VALOR)
  // Same account and amount as the bill's payment, so without its own fitid the two would be the
  // same line.
  transferida.transacao.fitid = 'para o banco b'
  await servico.ignorar({ linha: transferida, motivo: 'Transferência' })
  // Two exits of 1.000,00 from bank a could now explain the refund, the ignored one and the one
  // that paid the bill, so the message has to offer both ways out.
  await expect(vender(volta)).rejects.toThrow(/ignore também esta linha\. Senão, desfaça aquela linha/)
})

/*
 * Exercises the reconciliation service from end to end against a test database, with hand-entered
 * payments that a bank line then repeats. The usual path is to seed paid accounts, see creation
 * refused, confirm the line against what exists, then undo it and compare with the starting state.
 * Total cost is the recurring measure, since money counted twice would raise it. Amounts are in
 * cents, and outgoing lines are negative.
 */
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { beforeEach, expect, test } from 'vitest'
import { somaDe } from '@/data/empresa/somaDe'
import type { Fatura } from '@/faturamento/tipos'
import { ADIANTAMENTO_COM_LINHAS } from '@/folha/adiantamento/adiantamentoGuardado'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Despesa } from '../../../despesa'
import { baixasAEspera } from '../../casar/baixasAEspera'
import type { BaixaAConfirmar } from '../../casar/baixasDaLinha'
import { jaNosLivros } from '../../casar/jaNosLivros'
import { RecusaDoJaLancado } from '../../casar/recusa'
import { servicoDeConciliacao as servico } from '../../casar/servicoDeConciliacao'

const { banco } = (await entrarNoAmbienteDeTeste('Financeiro')).servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const DIA = '2026-06-12'
const ANA = '52998224725'

const gravar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
/** Sem o que só diz que houve uma linha. */
async function lerDespesa(id: string) {
  // These two fields may change although the account is back as it was, so they are removed to let
  // whole-record comparisons hold after an undo.
  const {
    atualizadoEm: _a,
    mesesConciliados: _m,
    ...despesa
  } = (await banco.ler<Despesa & { atualizadoEm: unknown }>(`${RAIZ}/despesas/${id}`))!
  return despesa
}
const despesas = () => banco.buscar<Despesa>(`${RAIZ}/despesas`)
/**
 * Cancelled expenses do not count, so a duplicate shows up as a higher sum.
 */
const custo = async () =>
  somaDe(
    (await despesas()).filter(({ status }) => status !== 'Cancelada'),
    um => um.valorCentavos,
  )

/**
 * The memo defaults to the `fitid`, so tests that don't care about its text can pass an id and an
 * amount.
 */
const linha = (fitid: string, valorCentavos: number, memo = fitid) => ({
  contaId: 'banco',
  transacao: { fitid, data: DIA, valorCentavos, memo, tipo: '' },
})
/**
 * Builds an expense settled by hand in one payment with no bank account named. `mais` is spread
 * last and can override any of the defaults, `pagamentos` included.
 */
const paga = (id: string, valorCentavos: number, mais: object = {}) => {
  const pagamentos = [{ em: DIA, valorCentavos }]
  const baixa = { status: 'Pago', dataPagamento: DIA, valorPagoCentavos: valorCentavos, pagamentos }
  return gravar(`despesas/${id}`, { descricao: id, valorCentavos, dataVencimento: '2026-06-10', ...baixa, ...mais })
}

beforeEach(async () => {
  // Expenses and invoices are wiped between tests, while the records below are written again under
  // fixed ids. The advance and the holiday seeded by the last test are not removed here, so a test
  // added after it would find them.
  for (const colecao of ['despesas', 'faturas'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
  await gravar('config/dp', {})
  await gravar('contas_financeiras/banco', { apelido: 'Movimento' })
  await gravar('contas_financeiras/outra', { apelido: 'Reserva' })
  await gravar('clientes/alfa', { nome: 'Alfa' })
  await gravar('funcionarios/ana', { nome: 'Ana', cpf: ANA })
})

test('a folha paga de uma vez não se conta de novo em cada Pix, e volta inteira ao desfazer por qualquer ordem', async () => {
  await paga('folha', 6_000_00, { categoriaId: 'cus-salario' })
  const antes = await lerDespesa('folha')
  // Three Pix of 1,800, 1,700 and 1,500 total 5,000 of the 6,000 payroll, leaving part of the
  // manual payment unexplained.
  const pix = [1_800_00, 1_700_00, 1_500_00].map((valor, i) => linha(`${i}`, -valor, `PIX ${ANA}`))
  let [resta, feitas] = [6_000_00, 0]
  for (const um of pix) {
    await expect(servico.criarTitulo({ linha: um, dados: { colecao: 'despesas' } })).rejects.toBeInstanceOf(
      RecusaDoJaLancado,
    )
    // The settlement names the whole manual payment still unassigned, although the Pix is smaller.
    // What the bank did not take must remain as the manual remainder.
    await servico.confirmarBaixas({
      linha: um,
      baixas: [{ colecao: 'despesas', tituloId: 'folha', baixaCentavos: resta }],
    })
    // The line is negative, so adding it lowers the remainder: 6,000 becomes 4,200, then 2,500,
    // then 1,000.
    resta += um.transacao.valorCentavos
    const { pagamentos = [], status } = await lerDespesa('folha')
    // The remainder stays first in the list, and each confirmed Pix adds one payment: two entries
    // after the first round, three after the second, four after the third.
    expect([status, pagamentos.length, pagamentos[0]!.valorCentavos]).toEqual(['Pago', ++feitas + 1, resta])
  }
  expect(await custo()).toBe(6_000_00)
  // Undone in neither the order of confirmation nor its reverse, so restoring must not depend on
  // the last line being undone first.
  for (const i of [1, 0, 2]) await servico.desfazer({ linha: pix[i]! })
  expect(await lerDespesa('folha')).toEqual(antes)
})

test('a folha de vários postos que o banco leva numa linha confirma-se inteira, com as guias, e volta como era', async () => {
  const daFolha = { origem: 'folha', competenciaFolha: '2026-05' }
  const contas = { a: 3_000_00, b: 2_000_00, c: 1_000_00 }
  for (const [id, valor] of Object.entries(contas)) await paga(id, valor, { ...daFolha, categoriaId: 'cus-salario' })
  await paga('e', 1_600_00, { ...daFolha, categoriaId: 'cus-encargos' })
  const antes = await despesas()
  // The two lines cover the 7,600 of the four accounts together. Salaries of 3,000 and 2,000 cover
  // the 4,800 with 200 over; that 200 plus 1,000 and 1,600 makes the 2,800 of the second line.
  // Hence two accounts in the first message and three in the second.
  const [salarios, guia] = [linha('1', -4_800_00, 'SISPAG SALARIOS'), linha('2', -2_800_00, 'DARF')]
  for (const [alvo, quantas] of [
    [salarios, 2],
    [guia, 3],
  ] as const) {
    const criar = servico.criarTitulo({ linha: alvo, dados: { colecao: 'despesas' } })
    await expect(criar).rejects.toThrow(`Folha 05/2026, já paga à mão em ${quantas} contas`)
    // Expenses are read again in each round because confirming the first line splits a payment,
    // and the second proposal has to start from what is left.
    const responder = jaNosLivros({ faturas: [], despesas: await despesas(), contaId: 'banco' })
    const [{ baixas }] = responder(alvo.transacao).aConfirmar as [BaixaAConfirmar]
    await servico.confirmarBaixas({
      linha: alvo,
      baixas: baixas.map(({ id, lado: _, ...valores }) => ({ colecao: 'despesas', tituloId: id, ...valores })),
    })
  }
  // Nothing is left waiting for a bank line, and the cost is still the seeded 7,600.
  expect((await despesas()).flatMap(um => baixasAEspera('despesa', um))).toEqual([])
  expect(await custo()).toBe(7_600_00)
  for (const alvo of [salarios, guia]) await servico.desfazer({ linha: alvo })
  // Compares the fields that settling touches rather than whole records, which also carry an
  // update stamp.
  const pagamentos = (um: Despesa) => [um.id, um.status, um.valorPagoCentavos, um.pagamentos, um.conciliacao]
  expect((await despesas()).map(pagamentos)).toEqual(antes.map(pagamentos))
})

test('duas faturas recebidas à mão e uma transferência por ambas são a mesma receita', async () => {
  const recebida = (id: string, valorCentavos: number) =>
    gravar(`faturas/${id}`, {
      clienteId: 'alfa',
      status: 'Paga',
      valorCentavos,
      dataPagamento: DIA,
      recebimentos: [{ em: DIA, valorCentavos }],
    })
  await Promise.all([recebida('a', 7_000_00), recebida('b', 5_000_00)])
  const ted = linha('ted', 12_000_00)
  await expect(servico.criarTitulo({ linha: ted, dados: { colecao: 'faturas', clienteId: 'alfa' } })).rejects.toThrow(
    'somam esta linha',
  )
  const baixas = [
    { colecao: 'faturas' as const, tituloId: 'a', baixaCentavos: 7_000_00 },
    { colecao: 'faturas' as const, tituloId: 'b', baixaCentavos: 5_000_00 },
  ]
  // A line of 11,000 cannot be confirmed against settlements of 12,000. This must fail without
  // altering the invoices, since the right line uses them next.
  await expect(servico.confirmarBaixas({ linha: linha('outra', 11_000_00), baixas })).rejects.toThrow('não somam')
  await servico.confirmarBaixas({ linha: ted, baixas })
  const faturas = await banco.buscar<Fatura>(`${RAIZ}/faturas`)
  // Each invoice keeps its own receipt and records its own share of the 12,000 transfer, not the
  // full amount.
  expect(faturas.map(um => [um.recebimentos![0]!.valorCentavos, um.conciliacao!.rateio!.parteCentavos])).toEqual([
    [7_000_00, 7_000_00],
    [5_000_00, 5_000_00],
  ])
  // Undoing removes the link and the bank account but leaves both invoices paid, as they were
  // entered by hand.
  await servico.desfazer({ linha: ted })
  const soltas = await banco.buscar<Fatura>(`${RAIZ}/faturas`)
  expect(soltas.map(um => [um.status, um.conciliacao, um.recebimentos![0]!.contaBancariaId])).toEqual(
    Array(2).fill(['Paga', undefined, undefined]),
  )
})

test.each([
  ['com juros', {}, -3_066_00, { valorCentavos: 3_066_00, encargosCentavos: 66_00 }, undefined],
  ['com desconto', {}, -2_950_00, { valorCentavos: 2_950_00, encargosCentavos: 0 }, 50_00],
  ['por outra conta', { contaBancariaId: 'outra' }, -3_000_00, { valorCentavos: 3_000_00 }, undefined],
])(
  'o banco corrige o pagamento lançado à mão %s, e desfazer devolve o que havia',
  async (_, pagamento, valor, fica, desconto) => {
    // The account in `pagamento` goes into the payment as well as the expense, so the third case
    // starts with both pointing at `outra`.
    const pagamentos = [{ em: DIA, valorCentavos: 3_000_00, ...pagamento }]
    await paga('aluguel', 3_000_00, { pagamentos, ...pagamento })
    const antes = await lerDespesa('aluguel')
    const alvo = linha('a', valor)
    // The settlement names the 3,000 entered by hand, while the line carries what the bank took.
    // The gap becomes charges at 3,066 (66 more) or a discount at 2,950 (50 less).
    const baixas = [{ colecao: 'despesas' as const, tituloId: 'aluguel', baixaCentavos: 3_000_00 }]
    await servico.confirmarBaixas({ linha: alvo, baixas })
    const { pagamentos: depois, ...conta } = await lerDespesa('aluguel')
    // The payment is replaced rather than added to: one entry remains, with the bank's amount and
    // the line's account, even where `outra` had been recorded.
    expect(depois).toEqual([{ em: DIA, ...fica, contaBancariaId: 'banco' }])
    expect([conta.status, conta.valorPagoCentavos, conta.descontoCentavos]).toEqual(['Pago', -valor, desconto])
    await servico.desfazer({ linha: alvo })
    expect(await lerDespesa('aluguel')).toEqual(antes)
  },
)

test('o Pix que voltou não vira venda: desfeita a linha da saída, a conta volta a ficar por pagar', async () => {
  await gravar('despesas/tecido', {
    descricao: 'Tecido',
    fornecedorNome: 'Malharia',
    valorCentavos: 900_00,
    status: 'Pendente',
    dataVencimento: DIA,
  })
  // Same day and same amount in opposite directions, which is what makes the incoming line look
  // like the payment coming back.
  const [saiu, voltou] = [linha('saiu', -900_00), linha('voltou', 900_00)]
  await servico.conciliarPar({ linha: saiu, colecao: 'despesas', tituloId: 'tecido' })
  const vender = () => servico.criarTitulo({ linha: voltou, dados: { colecao: 'faturas', clienteId: 'alfa' } })
  // Choosing a client is not enough to make this a sale while the matching outgoing line is still
  // reconciled.
  await expect(vender()).rejects.toThrow('para Malharia. Se foi este dinheiro que voltou, desfaça aquela linha')
  await servico.desfazer({ linha: saiu })
  // Once the payment is undone, both lines can be ignored: the bill is owed again and no invoice
  // has appeared.
  for (const um of [saiu, voltou]) await servico.ignorar({ linha: um, motivo: 'O dinheiro voltou' })
  expect([(await lerDespesa('tecido')).status, await banco.buscar(`${RAIZ}/faturas`)]).toEqual(['Pendente', []])
})

test('o adiantamento espera pela folha dele, e as férias só se criam na categoria que as provisões pedem, uma vez', async () => {
  const daAna = { funcionarioId: 'ana', funcionarioNome: 'Ana' }
  const adiantamento = { competencia: '2026-06', empresaId: 'e1', dataPagamento: DIA, totalCentavos: 1_200_00 }
  const linhas = [{ ...daAna, centavos: 1_200_00 }]
  // The advance is stored with its per-person lines, so it goes through the helper that writes
  // both within one transaction.
  await banco.transacao(t =>
    gravarComLinhas(t, lerOrgIdAtual()!, ADIANTAMENTO_COM_LINHAS, 'a', { ...adiantamento, linhas } as never),
  )
  const valores = { liquidoCentavos: 2_450_98 }
  await gravar('ferias/f', { ...daAna, empresaId: 'e1', status: 'Paga', inicio: '2026-06-15', pagoEm: DIA, valores })
  const criar = (fitid: string, valorCentavos: number, categoriaId: string) =>
    servico.criarTitulo({
      linha: linha(fitid, valorCentavos, `PIX ${fitid} ${ANA}`),
      dados: { colecao: 'despesas', categoriaId },
    })

  // With no June payroll in the books there is no account to settle, so the message asks to leave
  // the line waiting.
  await expect(criar('a', -1_200_00, 'cus-salario')).rejects.toThrow(
    'É o adiantamento de Ana de 06/2026: deixe esta linha para quando a folha for lançada.',
  )
  await gravar('despesas/junho', {
    origem: 'folha',
    competenciaFolha: '2026-06',
    categoriaId: 'cus-salario',
    valorCentavos: 28_123_20,
    status: 'Pendente',
    dataVencimento: '2026-07-06',
  })
  // The same line is refused again once the payroll exists, but now as a part of that account:
  // 1,200.00 out of 28,123.20.
  await expect(criar('a', -1_200_00, 'cus-salario')).rejects.toThrow('Parte da folha 06/2026')

  // The holiday payment may become an expense, but not in this category. The same amount passes
  // below with `cus-provisoes`.
  await expect(criar('f', -2_450_98, 'des-outras')).rejects.toThrow('São as férias de Ana: crie a despesa em')
  await criar('f', -2_450_98, 'cus-provisoes')
  // A new `fitid` does not make it new money: the expense just created already accounts for Ana's
  // holiday.
  await expect(criar('de novo', -2_450_98, 'cus-provisoes')).rejects.toThrow('Ana já recebeu os')
  // The payroll plus one holiday payment gives 30,574.18, so neither the advance nor the repeated
  // holiday added a cost.
  expect(await custo()).toBe(28_123_20 + 2_450_98)
})

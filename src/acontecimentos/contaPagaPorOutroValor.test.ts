/*
 * One bill of R$ 1.000,00 is paid by different routes, by hand, from the bank statement or both,
 * and each route must leave the same debt, bank movement and result. A discount shows as financial
 * income and interest as financial expense, while the cost stays at the bill's value. Most tests
 * run a few payment steps and compare the summary built by comoFicou, then undo them and expect
 * the bill to be whole again. The bill is created anew before each test, with its own month
 * already closed.
 */
import { beforeEach, expect, test } from 'vitest'
import { type Despesa, jaSaiuDinheiro } from '@/data/lancamentos/despesa'
import { servicoDeConciliacao as servico } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import { movimentosDaConta } from '@/financeiro/contas/extratoDoSistema'
import { saidasDaDespesa } from '@/financeiro/demonstrativos/dinheiroDosTitulos'
import { montarDre } from '@/financeiro/demonstrativos/resumos/montarDre'
import { despesaAcao, gravarOuFalhar } from '@/financeiro/pagar/chamadas'
import { pagamentosNoPeriodo, saldoAPagar } from '@/financeiro/saldoDaDespesa'
import { abrirCasa } from './paraTestes'

/*
 * O boleto é de R$ 1.000,00, e quem paga cedo paga R$ 950,00. Por onde quer que se pague, nada fica a dever-se, o mês ganha os
 * R$ 50,00, e o banco não os levou. Com R$ 20,00 de juros, o mês perde-os, e o fornecedor recebeu só o que se lhe devia. O mês da
 * conta já fechou: o valor dela não se corrige mais.
 */
const DIA = '2026-06-03'
const { banco, em, gravar, ler, raiz } = await abrirCasa('2026-05-04', 'Financeiro')
await gravar('empresas/a', { nome: 'Alfa' })
await gravar('contas_financeiras/itau', { apelido: 'Itaú', empresaId: 'a' })

const [VALOR, PAGO, DESCONTO, JUROS] = [1_000_00, 950_00, 50_00, 20_00]
/**
 * The amount is given as positive and goes into the line as money leaving the account. Lines with
 * the same fitid count here as the same line, so a second one in the same test needs its own.
 */
const linhaDe = (centavos: number, fitid = '1') => ({
  contaId: 'itau',
  transacao: { fitid, data: DIA, valorCentavos: -centavos, memo: 'PAGTO BOLETO SOL UNIFORMES', tipo: '' },
})
const linha = linhaDe(PAGO)
interface Pagamento {
  valorCentavos: number
  saldoVistoCentavos: number
  descontoCentavos?: number
  encargosCentavos?: number
  contaBancariaId?: string
  em?: string
}
/**
 * The fields given come last and win over the defaults, even when undefined: that is how a test
 * pays without naming a bank account.
 */
const pagar = (campos: Pagamento) =>
  despesaAcao({ acao: 'pagar', despesaId: 'boleto', em: DIA, contaBancariaId: 'itau', ...campos })
const pagarComDesconto = () => pagar({ valorCentavos: PAGO, descontoCentavos: DESCONTO, saldoVistoCentavos: VALOR })
const desfazerOPagamento = () => despesaAcao({ acao: 'estornar', despesaId: 'boleto', motivo: 'Outro dia' })
/**
 * Unless told otherwise the whole line settles the bill. A smaller baixaCentavos leaves a
 * difference, as when 1.020,00 left the bank for a bill of 1.000,00.
 */
const confirmar = (centavos = PAGO, baixaCentavos = centavos) =>
  servico.confirmarBaixas({
    linha: linhaDe(centavos),
    baixas: [{ colecao: 'despesas', tituloId: 'boleto', baixaCentavos }],
  })
/**
 * What the line has beyond the debt goes to charges. With 950,00 there is no excess and 50,00
 * stays owed; with 1.020,00 the excess is 20,00.
 */
const conciliarUmaParte = (centavos = PAGO) =>
  servico.conciliarConjunto({
    linha: linhaDe(centavos),
    escolhidos: [{ lado: 'despesa', id: 'boleto', descricao: 'Coletes' }],
    destinoDaSobra: 'encargos',
  })

/**
 * No money moves here. After 950,00 has been paid the balance seen is 50,00, and the discount
 * takes exactly that.
 */
const dizerDoDesconto = (dia = DIA) =>
  pagar({ valorCentavos: 0, descontoCentavos: DESCONTO, saldoVistoCentavos: DESCONTO, em: dia })

/**
 * The statement covers May and June together, because the cost belongs to May and the discount or
 * interest to June. A second bank movement fails at once, since a bill paid once must leave the
 * account once.
 */
async function comoFicou() {
  const despesas = await ler<Despesa>('despesas')
  const dre = montarDre({ faturas: [], despesas, de: '2026-05', ate: '2026-06' })
  const [saiu, outro] = movimentosDaConta('itau', { despesas, faturas: [], transferencias: [] })
  expect(outro).toBeUndefined()
  const [{ status, conciliacao } = {} as Despesa] = despesas
  return {
    ...{ status, conciliada: !!conciliacao, deve: saldoAPagar(despesas[0]!), saiu: saiu?.valorCentavos ?? 0 },
    ...{ custo: dre.custosCentavos, ganhou: dre.receitasFinanceirasCentavos, perdeu: dre.despesasFinanceirasCentavos },
  }
}
/**
 * 950,00 paid plus 50,00 of discount settles the 1.000,00; the cost is not lowered, and the 50,00
 * appears as a gain.
 */
const QUITADA = { status: 'Pago', conciliada: true, deve: 0, saiu: PAGO, custo: VALOR, ganhou: DESCONTO, perdeu: 0 }

beforeEach(async () => {
  await banco.apagar(`${raiz}/despesas/boleto`)
  // May has to be open while the bill is created, as that is its month. Only afterwards is it
  // closed, so the payments run against a bill whose month can no longer change.
  await gravar('config/dp', { fechadoAte: '2026-04' })
  em('2026-05-04')
  const datas = { dataCompetencia: '2026-05-04', dataVencimento: '2026-06-10' }
  const campos = { fornecedorNome: 'Sol Uniformes', descricao: 'Coletes', categoriaId: 'cus-uniforme', empresaId: 'a' }
  await gravarOuFalhar([{ op: 'criar', id: 'boleto', campos: { ...campos, ...datas, valorCentavos: VALOR } }])
  await gravar('config/dp', { fechadoAte: '2026-05' })
  em(DIA)
})

test.each<[string, (() => Promise<unknown>)[]]>([
  ['à mão, e depois o extrato', [pagarComDesconto, () => confirmar()]],
  ['à mão, desfeito e pago de novo', [pagarComDesconto, desfazerOPagamento, pagarComDesconto, () => confirmar()]],
  ['pelo extrato, e depois se diz do desconto', [() => conciliarUmaParte(), () => dizerDoDesconto()]],
])('o boleto com desconto, pago %s, fica quitado', async (_, passos) => {
  // The steps are functions, so nothing runs while the table is being built, and each one starts
  // only after the previous has finished.
  for (const passo of passos) await passo()
  expect(await comoFicou()).toEqual(QUITADA)
  await desfazerOPagamento()
  expect(await comoFicou()).toMatchObject({ status: 'Pendente', deve: VALOR, saiu: 0, custo: VALOR, ganhou: 0 })
})

/**
 * Whichever route is taken, 1.020,00 must split into 1.000,00 of principal and 20,00 of charges,
 * even when nobody filled in the interest field.
 */
const COM_JUROS = VALOR + JUROS
const pagarComJuros = (campos?: Partial<Pagamento>) =>
  pagar({ valorCentavos: COM_JUROS, saldoVistoCentavos: VALOR, ...campos })

test.each<[string, (() => Promise<unknown>)[]]>([
  ['à mão, com os juros no campo deles', [() => pagarComJuros({ encargosCentavos: JUROS })]],
  ['à mão, só com o que saiu da conta', [() => pagarComJuros()]],
  ['à mão, só com o que saiu, e depois o extrato', [() => pagarComJuros(), () => confirmar(COM_JUROS)]],
  [
    'à mão pelo valor dele, e o extrato mostra mais',
    [() => pagarComJuros({ valorCentavos: VALOR }), () => confirmar(COM_JUROS, VALOR)],
  ],
  [
    'pelo extrato',
    [() => servico.conciliarPar({ linha: linhaDe(COM_JUROS), colecao: 'despesas', tituloId: 'boleto' })],
  ],
  ['pelo extrato, com a sobra por juros', [() => conciliarUmaParte(COM_JUROS)]],
])('o boleto com juros, pago %s, custa o mesmo', async (_, passos) => {
  for (const passo of passos) await passo()
  expect(await comoFicou()).toMatchObject({ status: 'Pago', deve: 0, saiu: COM_JUROS, custo: VALOR, perdeu: JUROS })
  const [paga] = await ler<Despesa>('despesas')
  // The supplier's share and the charges are checked apart, because a single payment of 1.020,00
  // booked wholly as principal would give the same bank movement.
  expect(pagamentosNoPeriodo(paga)).toMatchObject([{ principalCentavos: VALOR, encargosCentavos: JUROS }])
  await desfazerOPagamento()
  expect(await comoFicou()).toMatchObject({ status: 'Pendente', deve: VALOR, saiu: 0, custo: VALOR, perdeu: 0 })
})

test('o que passava da conta por causa de outro pagamento volta a pagá-la quando esse, que não era dela, se desfaz', async () => {
  const [deOutra, dela] = [linhaDe(300_00), linhaDe(VALOR, '2')]
  await conciliarUmaParte(300_00)
  // With 300,00 already settled only 700,00 is owed, so this payment of 1.000,00 passes it by
  // 300,00, which counts as charges for now.
  await pagar({ valorCentavos: VALOR, saldoVistoCentavos: 700_00, contaBancariaId: undefined })
  expect(await comoFicou()).toMatchObject({ status: 'Pago', perdeu: 300_00 })
  await servico.confirmarBaixas({ linha: dela, baixas: [{ colecao: 'despesas', tituloId: 'boleto' }] })
  const paga = { status: 'Pago', deve: 0, custo: VALOR, perdeu: 0 }
  // Undoing the 300,00 makes the 1.000,00 pay the whole principal, and the charges drop to 0.
  // Undoing the second line only removes the proof from the bank: the payment had been entered by
  // hand and still stands.
  for (const linha of [deOutra, dela]) {
    await servico.desfazer({ linha })
    expect(await comoFicou()).toMatchObject(paga)
  }
})

test('um zero a mais no valor pago não passa por juros, a não ser que alguém o diga', async () => {
  // 10.000,00 against 1.000,00 leaves 9.000,00 over. That is refused as it stands, and accepted
  // only when the same 9.000,00 is stated as charges.
  const comUmZeroAMais = { valorCentavos: VALOR * 10, saldoVistoCentavos: VALOR }
  await expect(pagar(comUmZeroAMais)).rejects.toThrow(/9\.000,00 a mais do que se deve/)
  await pagar({ ...comUmZeroAMais, encargosCentavos: VALOR * 9 })
  expect(await comoFicou()).toMatchObject({ status: 'Pago', deve: 0, perdeu: VALOR * 9 })
})

test('o desconto que se disse depois não é mais um pagamento, nem fica na conta quando a linha que a pagava se desfaz', async () => {
  await conciliarUmaParte()
  await dizerDoDesconto()
  const [paga] = await ler<Despesa>('despesas')
  // The array must match in length too, so this also shows that the discount did not become a
  // second payment.
  expect(pagamentosNoPeriodo(paga)).toMatchObject([{ em: DIA, totalCentavos: PAGO, contaBancariaId: 'itau' }])
  expect(saidasDaDespesa(paga!)).toHaveLength(1)
  // The discount only made sense beside that payment. With the line undone the debt is again
  // 1.000,00, not 950,00, and no gain remains.
  await servico.desfazer({ linha })
  expect(await comoFicou()).toMatchObject({ status: 'Pendente', deve: VALOR, saiu: 0, ganhou: 0 })
  expect(jaSaiuDinheiro((await ler<Despesa>('despesas'))[0]!)).toBe(false)
})

test('o desconto que se diz com o mês do pagamento já fechado pesa no mês aberto', async () => {
  await conciliarUmaParte()
  await gravar('config/dp', { fechadoAte: '2026-06' })
  em('2026-07-02')
  // The default date falls in June, now closed. The same discount dated 2 July goes through, and
  // the 50,00 counts in July while June stays at 0.
  await expect(dizerDoDesconto()).rejects.toThrow('resultado de 06/2026, que já fechou')
  await dizerDoDesconto('2026-07-02')
  const doMes = async (mes: string) =>
    montarDre({ faturas: [], despesas: await ler<Despesa>('despesas'), de: mes, ate: mes }).receitasFinanceirasCentavos
  expect([await doMes('2026-06'), await doMes('2026-07')]).toEqual([0, DESCONTO])
})

test('o desconto não paga a conta sozinho, nem a paga duas vezes', async () => {
  // A zero payment passes in dizerDoDesconto because part of the bill has been paid by then. Here
  // nothing has, so a discount for the full amount is refused, as is 1.000,00 paid plus 50,00 off.
  const inteiro = { valorCentavos: 0, descontoCentavos: VALOR, saldoVistoCentavos: VALOR }
  await expect(pagar(inteiro)).rejects.toThrow('Informe o valor pago.')
  await expect(pagar({ ...inteiro, valorCentavos: VALOR, descontoCentavos: DESCONTO })).rejects.toThrow(
    'o valor pago passa do que é devido',
  )
})

test.each([
  [PAGO, 'PAGTO BOLETO SOL UNIFORMES', true],
  [400_00, 'PIX ENVIADO SOL UNIFORMES', true],
  // O que se compra no balcão, ou é muito menos do que se deve, não é a conta.
  [400_00, 'COMPRA CARTAO DEB SOL UNIFORMES', false],
  [60_00, 'PIX ENVIADO SOL UNIFORMES', false],
])('saíram %i, "%s": é uma parte do que se deve, e não outra despesa: %s', async (centavos, memo, ehDaConta) => {
  // The fitid joins amount and memo, which keeps the four cases from being taken for the same bank
  // line.
  const transacao = { ...linha.transacao, fitid: `${centavos} ${memo}`, valorCentavos: -centavos, memo }
  const criar = servico.criarTitulo({ linha: { ...linha, transacao }, dados: { colecao: 'despesas' } })
  if (ehDaConta)
    await expect(criar).rejects.toThrow(/Há R\$.1\.000,00 por pagar a Sol Uniformes, .*"conciliar uma parte"/)
  else await criar
  // A refused line leaves only the bill, while an accepted one adds its own expense beside it.
  expect(await ler('despesas')).toHaveLength(ehDaConta ? 1 : 2)
  // The expense created from a line has another id, and beforeEach deletes only the bill, so what
  // is left here would upset the count in the next case.
  for (const { id } of await ler('despesas')) await banco.apagar(`${raiz}/despesas/${id}`)
})

/*
 * Exercises the bill actions end to end, through the client call and against the test database:
 * partial payments, refusals, approval tiers, simultaneous requests, reversals, cash and access
 * limits. The tests share one bill, `d`, which each of them writes again before acting. Settings
 * and user permissions, however, carry over from one test to the next, so their order matters.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Despesa } from '@/data/lancamentos/despesa'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { ContaFinanceira } from '../contas/tipos'
import { despesaAcao } from '../pagar/chamadas'
import { pagamentosNoPeriodo, saldoDaDespesaNaData } from '../saldoDaDespesa'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
// March 2025 is closed, and the bill below belongs to it: the payments here also prove that a
// closed month still accepts them.
await banco.mesclar(`${RAIZ}/config/dp`, {
  fechadoAte: '2025-03',
  compras: { alcadas: [{ ateCentavos: 5000_00, papel: 'Admin' }] },
})
// Belongs to e2 while the bill belongs to e1, so paying through it crosses companies.
await banco.gravar(`${RAIZ}/contas_financeiras/de-outra`, { apelido: 'B', empresaId: 'e2' })

/**
 * Approved and pending, so it can be paid as it stands; each refusal case spoils one condition.
 */
const CONTA = {
  valorCentavos: 1000_00,
  dataCompetencia: '2025-03-01',
  status: 'Pendente',
  empresaId: 'e1',
  aprovadoPor: 'Ana',
}
const guardar = (campos: object = {}) => banco.gravar(`${RAIZ}/despesas/d`, { ...CONTA, ...campos })
const ler = async () => (await banco.ler<Despesa>(`${RAIZ}/despesas/d`))!
/**
 * `saldoVistoCentavos` is the balance the user had on screen. The payment is refused when it no
 * longer matches the bill.
 */
const pagar = (campos: object = {}) =>
  despesaAcao({
    acao: 'pagar',
    despesaId: 'd',
    em: '2025-03-10',
    valorCentavos: 1000_00,
    saldoVistoCentavos: 1000_00,
    ...campos,
  })
const estornar = (motivo = 'Pago por engano', pagoVistoCentavos?: number) =>
  despesaAcao({ acao: 'estornar', despesaId: 'd', motivo, pagoVistoCentavos })

test('em mês fechado paga-se aos poucos, e os juros não abatem a dívida', async () => {
  await guardar()
  // Of the 450,00 paid, 50,00 are charges, so only 400,00 come off the debt: 1000,00 − 400,00 =
  // 600,00.
  expect(await pagar({ valorCentavos: 450_00, encargosCentavos: 50_00 })).toMatchObject({
    quitou: false,
    saldoDepois: 600_00,
  })
  const resto = { em: '2025-03-20', valorCentavos: 600_00, saldoVistoCentavos: 600_00, chave: 'uma' }
  // The same `chave` twice: the second call repeats the answer instead of failing because the bill
  // is already paid.
  for (const _ of [1, 2]) expect(await pagar(resto)).toMatchObject({ quitou: true, saldoDepois: 0 })
  const paga = await ler()
  // 450,00 + 600,00: the amount paid includes the charges, though the debt was 1000,00.
  expect(paga).toMatchObject({ status: 'Pago', dataPagamento: '2025-03-20', valorPagoCentavos: 1050_00 })
  // Before the bill's own date nothing is owed; each payment lowers the balance from its own day
  // on.
  const dias = ['2025-02-28', '2025-03-09', '2025-03-19', '2025-03-20']
  expect(dias.map(dia => saldoDaDespesaNaData(paga, dia))).toEqual([0, 1000_00, 600_00, 0])
  expect(pagamentosNoPeriodo(paga, undefined, '2025-03-10')).toMatchObject([
    { totalCentavos: 450_00, principalCentavos: 400_00 },
  ])
})

// The first object changes the stored bill, the second the payment. With the 100,00 discount the
// balance is 900,00 while the request still says 1000,00, hence "mudou".
test.each([
  [{ aprovadoPor: null }, {}, 'Aguardando aprovação'],
  [{ recusaDoPagamento: { porNome: 'Ana', motivo: 'Sem nota' } }, {}, 'Recusado por Ana'],
  [{ status: 'Pago' }, {}, 'já foi paga'],
  [{ status: 'Cancelada' }, {}, 'cancelada'],
  [{ origem: 'folha', categoriaId: 'cus-provisoes' }, {}, 'Provisão'],
  [{}, { em: somarDias(hoje(), 2) }, 'futuro'],
  [{}, { valorCentavos: 0 }, 'Informe o valor pago.'],
  [{ descontoCentavos: 100_00 }, {}, 'Esta conta mudou'],
  [{}, { contaBancariaId: 'de-outra' }, 'Entendi'],
])('%j não se paga com %j', async (conta, pagamento, motivo) => {
  await guardar(conta)
  await expect(pagar(pagamento)).rejects.toThrow(motivo)
})

const ALCADAS = [
  { ateCentavos: 5000_00, papel: 'Financeiro' },
  { ateCentavos: 100_000_00, papel: 'Admin' },
]

// Each list holds the bill, the amount now paid, the charges in it, and what was paid before with
// its charges. In the last case the charges add up over both payments: 2000,00 + 2000,00 + 1500,00
// = 5500,00, past the 5000,00 tier. The second case also passes it, at 5030,00, yet is accepted
// with only 80,00 of charges.
test.each([
  ['de 49.900 numa de 100', [100_00, 50_000_00, 49_900_00], ALCADAS, /são R\$\s50\.000,00, de outra alçada: corrija/],
  ['de um atraso, no fim da faixa', [4950_00, 5030_00, 80_00], ALCADAS, 'pagou'],
  ['que não chegam à outra alçada', [100_00, 400_00, 300_00], ALCADAS, 'pagou'],
  ['de quem não tem alçadas', [100_00, 50_000_00, 49_900_00], [], 'pagou'],
  ['em duas vezes', [2000_00, 2500_00, 1500_00, 3000_00, 2000_00], ALCADAS, /são R\$\s5\.500,00/],
] as const)('os juros %s', async (_, [valorCentavos, pago, juros, jaPago, jaDeJuros = 0], alcadas, resposta) => {
  await banco.atualizar(`${RAIZ}/config/dp`, { 'compras.alcadas': alcadas })
  const pagamentos = jaPago ? [{ em: '2025-03-05', valorCentavos: jaPago, encargosCentavos: jaDeJuros }] : []
  await guardar({ valorCentavos, pagamentos })
  // Earlier charges didn't reduce the debt, so they are added back: 2000,00 − 3000,00 + 2000,00 =
  // 1000,00.
  const saldoVistoCentavos = valorCentavos - (jaPago ?? 0) + jaDeJuros
  const resultado = await pagar({ valorCentavos: pago, encargosCentavos: juros, saldoVistoCentavos }).then(
    () => 'pagou',
    ({ message }) => message,
  )
  expect(resultado).toMatch(resposta)
})

test('de duas baixas ao mesmo tempo, vale uma', async () => {
  await guardar()
  // Two payments of 400,00 would both fit in 1000,00, so it is the balance seen, not a settled
  // bill, that must turn the second away.
  const parcial = { valorCentavos: 400_00, contaBancariaId: 'de-outra', entreEmpresas: true }
  // `allSettled`, because one of the two is expected to reject.
  await Promise.allSettled([pagar(parcial), pagar(parcial)])
  expect((await ler()).pagamentos).toMatchObject([{ valorCentavos: 400_00, entreEmpresas: { empresaDaContaId: 'e2' } }])
})

test('o estorno leva o pagamento, a aprovação e o desconto do extrato, e deixa a remessa', async () => {
  const remessa = { arquivo: 'A.REM' }
  // The bank statement brought the 10,00 discount, and `antes` records that there was none.
  // Reversing restores that, so the whole 1000,00 is owed again rather than 990,00.
  await guardar({
    status: 'Pago',
    dataPagamento: '2025-03-10',
    valorPagoCentavos: 990_00,
    descontoCentavos: 10_00,
    remessa,
    conciliacao: { fitid: '1', antes: { descontoCentavos: null } },
  })
  await expect(estornar(' não ')).rejects.toThrow('Escreva o motivo')
  // The reversal also checks what the user saw as paid: 500,00 against the actual 990,00.
  await expect(estornar('Em dobro', 500_00)).rejects.toThrow(/mudou: agora são .*990,00/)
  expect(await estornar()).toMatchObject({ quitou: false, saldoDepois: 1000_00 })
  const { estornos, conciliacao, aprovadoPor, ...conta } = await ler()
  expect([conciliacao, aprovadoPor, conta.remessa]).toEqual([undefined, undefined, remessa])
  expect(estornos).toMatchObject([{ valorPagoCentavos: 990_00, dataPagamento: '2025-03-10' }])
  await expect(estornar()).rejects.toThrow('não tem pagamento')
})

// One statement line of 3000,00 settled two bills, this one for 1000,00. In an open month the
// reconciliation has to be undone first; in March 2025, which is closed, the reversal goes ahead.
test.each([
  ['2026-05-10', 'Desfaça antes a conciliação com o extrato de 10/05/2026: a linha pagou também outros lançamentos.'],
  ['2025-03-10', 'desfez'],
])('a conta que uma linha de %s pagou com outras: %s', async (em, resposta) => {
  const rateio = { titulos: 2, totalCentavos: 3000_00, parteCentavos: 1000_00 }
  await guardar({
    status: 'Pago',
    dataPagamento: em,
    valorPagoCentavos: 1000_00,
    conciliacao: { fitid: '1', em, rateio },
  })
  expect(
    await estornar().then(
      () => 'desfez',
      ({ message }) => message,
    ),
  ).toBe(resposta)
})

test('o que se paga em espécie sai da gaveta, e volta no estorno', async () => {
  const caixa = `${RAIZ}/contas_financeiras/caixa`
  const em = hoje()
  await banco.gravar(caixa, { apelido: 'Sede', tipo: 'caixinha', empresaId: 'e1' })
  // Written straight to the database, so the account has no stored balance until the first payment
  // records one.
  await banco.gravar(`${RAIZ}/caixa_movimentos/m`, {
    contaId: 'caixa',
    tipo: 'abertura',
    valorCentavos: 300_00,
    dia: '2025-03-01',
    em: '2025-03-01T12:00:00.000Z',
  })
  const naGaveta = async () => (await banco.ler<ContaFinanceira>(caixa))?.saldo?.valorCentavos
  await guardar()
  // The default 1000,00 is more than the 300,00 in the drawer.
  await expect(pagar({ em, contaBancariaId: 'caixa' })).rejects.toMatchObject({ code: 'failed-precondition' })
  await pagar({ em, contaBancariaId: 'caixa', valorCentavos: 120_00 })
  // 300,00 − 120,00; the refused attempt left no trace.
  expect(await naGaveta()).toBe(180_00)
  await estornar()
  expect(await naGaveta()).toBe(300_00)
})

test('quem cuida de uma empresa não paga com o dinheiro de outra', async () => {
  await guardar()
  await banco.gravar(`${RAIZ}/empresas/e1`, { nome: 'A' })
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes: { empresasPermitidas: ['e1'] } })
  // Signs in again after the permission is written, so that the session carries the new limit.
  await entrarNoTeste(servidor, 'Financeiro')
  // With `entreEmpresas` confirmed, the refusal can only come from the account being out of reach.
  await expect(pagar({ contaBancariaId: 'de-outra', entreEmpresas: true })).rejects.toThrow('empresa desta conta')
})

test('não paga quem cuida de outra empresa, nem quem não é do financeiro', async () => {
  await guardar()
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes: { empresasPermitidas: ['e2'] } })
  // Financeiro has the role but reaches only e2, and the bill is of e1; RH lacks the role. The
  // loop ends signed in as RH, so a test added below must sign in again.
  for (const papel of ['Financeiro', 'RH'] as const) {
    await entrarNoTeste(servidor, papel)
    await expect(pagar()).rejects.toMatchObject({ code: 'permission-denied' })
  }
})

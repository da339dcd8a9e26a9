/*
 * Checks the money between companies end to end on small fixtures: the current account derived
 * from payments and transfers, the stamping of new payments, and the warnings and saved terms of a
 * loan contract. The fixtures at the top are shared by the tests, and `PAR` doubles as the
 * expected total of the first test and the input of the third, so changing an amount affects both.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import type { Transferencia } from '../contas/tipos'
import { csvDoPar, linhasDoPar, movimentosEntreEmpresas, paresEntreEmpresas } from './contaCorrente'
import { avisosDoPar, conferirContratoDeMutuo, montarContratoDeMutuo } from './contratoDeMutuo'
import { carimbarBaixasEntreEmpresas } from './veredictoDaBaixa'

/**
 * Gives the accounts `contaA`, `contaB` and `conta`, the last with no company.
 */
const contas = ['A', 'B', ''].map(empresaId => ({ id: `conta${empresaId}`, apelido: 'Conta', empresaId }))
const baixa = (contaBancariaId: string, em = '2026-05-10') => ({ em, valorCentavos: 100_00, contaBancariaId })
/**
 * Belongs to company A unless `campos` says otherwise, so a payment through `contaB` crosses
 * companies.
 */
const despesa = (id: string, campos: Partial<Despesa>): Despesa => ({
  id,
  status: 'Pago',
  valorCentavos: 200_00,
  empresaId: 'A',
  ...campos,
})
/**
 * A put in 30,00 by transfer and 100,00 by invoice; B put in 100,00 for each of two expenses.
 * 130,00 - 200,00 leaves -70,00.
 */
const PAR = { a: 'A', b: 'B', saldoCentavos: -70_00, aPosCentavos: 130_00, bPosCentavos: 200_00, movimentos: 4 }

test('a conta corrente sai das baixas e das transferências marcadas', () => {
  // The stamp names B although `d2` is paid through `contaA`, which now belongs to A. The movement
  // must follow the stamp, so B is the creditor.
  const entreEmpresas = { empresaDaContaId: 'B', confirmadoPor: 'Ana', em: '' }
  const emprestimo = {
    id: 't',
    deContaId: 'contaA',
    paraContaId: 'contaB',
    valorCentavos: 30_00,
    em: '2026-05-01',
    entreEmpresas: true,
  }
  // `d1` covers three outcomes in one title: another company's account, its own, and one without a
  // company. The second payment of `d4` has no company on either side and must appear in neither
  // list. The cancelled expense, the cancelled transfer and the unmarked transfer must leave no
  // trace.
  const { movimentos, foraDoMutuo } = movimentosEntreEmpresas({
    contas,
    despesas: [
      despesa('d1', { descricao: 'Luz "sede"', pagamentos: [baixa('contaB'), baixa('contaA'), baixa('conta')] }),
      despesa('d2', { pagamentos: [{ ...baixa('contaA'), entreEmpresas }] }),
      despesa('d3', { status: 'Cancelada', pagamentos: [baixa('contaB')] }),
      despesa('d4', { empresaId: '', pagamentos: [baixa('contaB'), baixa('conta')] }),
    ],
    faturas: [{ id: 'f', numero: '7', empresaId: 'A', recebimentos: [baixa('contaB', '2026-05-20')] } as Fatura],
    transferencias: [
      emprestimo,
      { ...emprestimo, canceladaEm: 'ontem' },
      { ...emprestimo, entreEmpresas: false },
    ] as Transferencia[],
  })
  expect(movimentos.map(({ origem, credoraId, confirmado }) => `${origem.id} ${credoraId} ${confirmado}`)).toEqual([
    't A false',
    'd1 B false',
    'd2 B true',
    'f A false',
  ])
  expect(foraDoMutuo.map(({ id, motivo }) => `${id} ${motivo}`)).toEqual([
    'd1 conta-sem-empresa',
    'd4 titulo-sem-empresa',
  ])
  expect(paresEntreEmpresas(movimentos)).toEqual([PAR])
  // Index 2 is the second movement, after the heading and the transfer. Its balance is 30,00 -
  // 100,00, and the quotes inside the description come out doubled.
  expect(csvDoPar(PAR, linhasDoPar(PAR, movimentos), String).texto.split('\n')[2]).toBe(
    '"10/05/2026";"despesa";"Luz ""sede""";"B";"A";"100,00";"-70,00"',
  )
})

test('só a baixa nova é julgada e carimbada', () => {
  const titulo = despesa('d', { pagamentos: [baixa('contaA')] })
  const pedido = {
    colecao: 'despesas',
    titulo,
    conta: contas[1],
    confirmou: true,
    nomeDaEmpresa: String,
    por: 'Ana',
    agoraIso: 'agora',
  } as const
  // The first payment repeats what the title already had, so just the second is new and receives
  // the stamp.
  const patch: Partial<Despesa> = { pagamentos: [baixa('contaA'), baixa('contaB')] }
  const carimbada = carimbarBaixasEntreEmpresas({ ...pedido, patch })
  expect(carimbada.ok && carimbada.patch.pagamentos?.map(linha => linha.entreEmpresas?.empresaDaContaId)).toEqual([
    undefined,
    'B',
  ])
  const bloqueado = { ok: false, bloqueado: true }
  expect(carimbarBaixasEntreEmpresas({ ...pedido, patch, politica: 'bloquear' })).toMatchObject(bloqueado)
  // The number of payments stays at one but its account changes, which has to count as a new
  // payment.
  const passouAOutra = { pagamentos: [baixa('contaB')] }
  expect(carimbarBaixasEntreEmpresas({ ...pedido, patch: passouAOutra, politica: 'bloquear' })).toMatchObject(bloqueado)
  // A change that does not touch payments passes even under the blocking policy.
  expect(carimbarBaixasEntreEmpresas({ ...pedido, patch: { descricao: 'Luz' }, politica: 'bloquear' }).ok).toBe(true)
})

test('o saldo é julgado pelo que foi combinado', () => {
  // The rate is missing on purpose: the interest warning must still appear, and the form check
  // must complain about it.
  const contrato = { limiteCentavos: 50_00, prazo: '2026-05-31', juros: 'combinados', contratoAssinado: true } as const
  const situacao = { par: PAR, contrato, brl: String, hoje: '2026-06-01', ultimoMovimento: '2026-03-02' }
  // Comparing the first twelve characters identifies the warnings and their order without tying
  // the test to the full wording.
  const comecos = (outra: object) => avisosDoPar({ ...situacao, ...outra }).map(({ texto }) => texto.slice(0, 12))
  expect(comecos({})).toEqual(['O saldo de 7', 'O prazo comb', 'Juros combin', 'IOF a defini', 'Saldo parado'])
  // On this date 90 days have passed since the last movement, exactly the threshold, so the idle
  // warning is absent.
  expect(comecos({ contrato: null, hoje: '2026-05-31' })).toEqual(['Sem contrato', 'Juros não de', 'IOF a defini'])
  expect(comecos({ contrato: undefined, veOCombinado: false })).toEqual(['Saldo parado'])
  expect(comecos({ par: { ...PAR, saldoCentavos: 0 } })).toEqual([])
  // Two errors: 30 February is not a date, and combined interest has no rate.
  expect(conferirContratoDeMutuo({ ...contrato, prazo: '2026-02-30' })).toHaveLength(2)
  expect(
    montarContratoDeMutuo(PAR, { limiteCentavos: 0, taxaTexto: '1%', contratoEm: '2026-01-01' }, null),
  ).toMatchObject({ limiteCentavos: null, taxaTexto: null, contratoEm: null })
})

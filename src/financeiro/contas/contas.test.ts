/*
 * Covers the account rules with small fixtures: what the form writes, how a transfer changes
 * balances, how the statement is built, and how a bank line creates or links a transfer. Accounts
 * A and B share a company and start with the same balance, so each test overrides just what it
 * needs. Amounts are in cents, with 1000_00 standing for 1000,00.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { saldosDasContas } from '../demonstrativos/saldos/saldosDasContas'
import { conferirTransferencia } from './conferirTransferencia'
import { csvDoExtratoDaConta, extratoDoPeriodo, levarOSaldoAte, movimentosDaConta } from './extratoDoSistema'
import { contaAGravar, contasQueDeixamDeReceber, formularioDaConta } from './formularioDaConta'
import { type ContaFinanceira, comOSaldoDoBanco, type SaldoDaConta, type Transferencia } from './tipos'
import { transferenciaDaLinha } from './transferenciaDaLinha'

/**
 * A fixed day passed in as today, so the results don't depend on the clock.
 */
const HOJE = '2026-05-20'
const saldo = (em: string): SaldoDaConta => ({ valorCentavos: 1000_00, em, origem: 'ofx' })
const A: ContaFinanceira = { id: 'a', apelido: 'A', empresaId: 'e1', saldo: saldo(HOJE) }
const B: ContaFinanceira = { ...A, id: 'b', apelido: 'B' }

test('o formulário só regrava o saldo que mudou, e uma conta só recebe pela empresa', () => {
  // Opens the form from the account, applies the edits and converts it back, the same path the
  // dialog takes on saving.
  const gravar = (campos: object, conta: Partial<ContaFinanceira> = A) =>
    contaAGravar({ ...formularioDaConta(conta), ...campos }, conta, HOJE)
  expect(gravar({ apelido: 'Outra' })).not.toHaveProperty('saldo')
  expect(gravar({ tipo: 'caixinha' }, {})).not.toHaveProperty('saldo')
  // With no stored balance, the untouched zero is written as a typed balance. The future date is
  // brought back to HOJE, and the city is cut to 15 characters.
  expect(gravar({ saldoEm: '2027-01-01', pixCidade: 'São José dos Campos' }, {})).toMatchObject({
    saldo: { valorCentavos: 0, em: HOJE, origem: 'digitado' },
    pixCidade: 'São José dos Ca',
  })
  const comDigitado = { ...A, saldoDigitado: saldo('2026-04-30') }
  // Leaving the key out and writing null are different results: the first keeps the typed balance,
  // the second erases it.
  expect(gravar({}, comDigitado)).not.toHaveProperty('saldoDigitado')
  expect(gravar({ esqueceODigitado: true }, comDigitado)).toMatchObject({ saldoDigitado: null })
  // Three cases: no rule stays undefined, an untouched rule of 3 stays 3, and a cleared deadline
  // is written as 0 instead of being dropped.
  const [cobrada, semPrazo] = [{ ...A, regraExtrato: { prazoDiasUteis: 3 } }, { prazoDoExtrato: 0 }]
  expect(
    [gravar({}), gravar({}, cobrada), gravar(semPrazo, cobrada)].map(um => um.regraExtrato?.prazoDiasUteis),
  ).toEqual([undefined, 3, 0])
  // All three hold the mark. The account being saved is skipped and c belongs to another company,
  // so b is the one that loses it, even though it is inactive.
  const contas = [A, { ...B, ativo: false }, { ...B, id: 'c', empresaId: 'e2' }].map(conta => ({
    ...conta,
    recebimentoPadrao: true,
  }))
  expect(contasQueDeixamDeReceber(gravar({ recebimentoPadrao: true }), 'a', contas).map(({ id }) => id)).toEqual(['b'])
})

test('um saldo posterior à transferência já a contém', () => {
  const de = { ...A, saldo: saldo('2026-05-10') }
  // The origin's balance is from the same day, so 1000,00 minus 1200,00 gives -200,00. The
  // destination's is from ten days later and stays untouched.
  expect(conferirTransferencia({ de, para: B, valorCentavos: 1200_00, em: '2026-05-10' })).toMatchObject({
    saldoDe: { valorCentavos: -200_00 },
    saldoPara: B.saldo,
  })
})

test('só o que alguém digitou fica guardado quando o banco diz outro saldo, e não o zero da conta nova nem o que se transferiu', () => {
  // Simulates a bank balance arriving on 30 June and returns the typed balance that is kept beside
  // it, if there is one.
  const guardado = (antes: SaldoDaConta) => comOSaldoDoBanco({ saldo: antes }, saldo('2026-06-30')).saldoDigitado
  const transferir = (antes: SaldoDaConta) => {
    const feita = conferirTransferencia({ de: { ...A, saldo: antes }, para: B, valorCentavos: 200_00, em: HOJE })
    return feita.ok ? feita.saldoDe : antes
  }
  const digitado = { ...saldo(HOJE), origem: 'digitado' } as const
  // The typed 1000,00 becomes 800,00 after the transfer and is still something a person entered,
  // so it is kept.
  expect(guardado(transferir(digitado))).toEqual({ ...digitado, valorCentavos: 800_00 })
  // After the transfer the balance is marked as typed, but its known part still comes from the
  // bank file, so nothing is kept.
  expect(guardado(transferir(saldo(HOJE)))).toBeUndefined()
  expect(guardado({ ...digitado, valorCentavos: 0 })).toBeUndefined()
})

const paga = (id: string, em: string, contaBancariaId?: string): Despesa => ({
  id,
  status: 'Pago',
  valorCentavos: 100_00,
  pagamentos: [{ em, valorCentavos: 100_00, contaBancariaId }],
})
const ENTROU = {
  id: 't',
  deContaId: 'b',
  paraContaId: 'a',
  valorCentavos: 500_00,
  em: '2026-04-05',
  descricao: 'B → A',
} as Transferencia

/**
 * Only d1 and one transfer belong in April for A. d2 falls in May and serves to walk a later
 * balance back, d3 names no account, and the cancelled copy of the transfer must not count.
 */
function extrato(guardado: SaldoDaConta | null, de = '2026-04-01') {
  const despesas = [paga('d1', '2026-04-10', 'a'), paga('d2', '2026-05-10', 'a'), paga('d3', '2026-04-10')]
  const registros = { despesas, faturas: [], transferencias: [ENTROU, { ...ENTROU, canceladaEm: 'ontem' }] }
  const movimentos = movimentosDaConta('a', registros)
  const periodo = { de, ate: '2026-04-30' }
  return csvDoExtratoDaConta({
    ...periodo,
    contaApelido: 'A',
    extrato: extratoDoPeriodo(movimentos, registros, periodo),
    saldo: guardado && levarOSaldoAte(guardado, movimentos, periodo.ate),
    fichas: [{ origem: 'despesa', id: 'd1', documento: 'NF 9', conciliacao: { fitid: 'X1', em: '2026-04-11' } }],
  })
}

// From 1000,00 on 20 May, adding back the 100,00 paid in May gives 1100,00 at the end of April;
// undoing April's 500,00 in and 100,00 out gives 700,00 at its start. The balance of 5 April
// already includes that day's 500,00, so April opens at 500,00 and closes at 900,00. With no
// balance the count starts from zero.
test.each([
  [saldo(HOJE), 700_00, 1100_00, 1],
  [saldo('2026-04-05'), 500_00, 900_00, 2],
  [null, 0, 400_00, 2],
])('o extrato de abril com o saldo %j vai de %i a %i', (guardado, inicial, final, avisos) => {
  const feito = extrato(guardado)
  expect([feito.saldoInicialCentavos, feito.saldoFinalCentavos, feito.avisos.length]).toEqual([inicial, final, avisos])
  // Each warning takes a line of its own in the file, on top of the five fixed for this fixture.
  expect(feito.linhas).toHaveLength(5 + avisos)
})

test('a baixa que não diz a conta é da do título, se nenhuma outra a diz, como no fluxo de caixa', () => {
  // One part names account b and the other names none. Since another account is named, the unnamed
  // part is not charged to the title's account a.
  const partes = [{ contaBancariaId: 'b' }, {}].map(conta => ({ em: '2026-05-10', valorCentavos: 50_00, ...conta }))
  const despesas = [
    { ...paga('d', '2026-05-10'), contaBancariaId: 'a' },
    { ...paga('e', '2026-05-10'), contaBancariaId: 'a', pagamentos: partes },
  ]
  const registros = { despesas, faturas: [], transferencias: [] }
  const saldoEm = saldosDasContas({ ...registros, contas: [A], pontos: [{ contaId: 'a', ...saldo('2026-05-01') }] })
  const levado = levarOSaldoAte(saldo('2026-05-01'), movimentosDaConta('a', registros), HOJE)
  // Only title d counts for A: 1000,00 minus 100,00 is 900,00. The statement and the balance
  // report compute it separately and must agree.
  expect([levado.valorCentavos, saldoEm('a', HOJE)]).toEqual([900_00, 900_00])
})

test('as linhas do extrato levam o documento, o saldo corrido e a conciliação', () => {
  // The running balance is 700,00 at the start, plus the 500,00 transfer, minus this 100,00
  // payment: 1100,00.
  expect(Object.values(extrato(saldo(HOJE)).linhas[2]!).join(';')).toBe(
    '10/04/2026;Despesa;NF 9;Pagamento;;100,00;1100,00;conciliada em 11/04/2026;X1',
  )
  // No movement falls between 20 and 30 April, and without a balance a single line remains.
  expect(extrato(null, '2026-04-20').linhas).toHaveLength(1)
})

/**
 * By default, a credit of 500,00 on A's statement coming from B, within one company; each case
 * changes only some of the fields.
 */
const daLinha = (campos: object) =>
  transferenciaDaLinha({
    contaId: 'a',
    contaApelido: 'A',
    contaEmpresaId: 'e1',
    outraConta: B,
    ator: { nome: 'Ana' },
    em: 'agora',
    transacao: { fitid: 'X', data: '2026-04-05', valorCentavos: 500_00 },
    novoId: () => 'nova',
    ...campos,
  })
/**
 * The existing transfer goes from B to A, so the line on A's statement attaches to its destination
 * end.
 */
const ligar = (campos: object) => ({ ligarEm: { id: 't', ponta: 'para' }, registroLigado: { ...ENTROU, ...campos } })
const DE_OUTRA = { outraConta: { ...B, empresaId: 'e2' } }

test('a linha cria a transferência, ou se liga à que existe mesmo sob bloqueio', () => {
  // A negative line means money leaving A, so A becomes the origin and the amount is stored as
  // positive.
  expect(daLinha({ transacao: { fitid: 'X', data: HOJE, valorCentavos: -500_00 } })).toMatchObject({
    motivo: 'Transferência para B',
    criar: [{ dados: { deContaId: 'a', paraContaId: 'b', valorCentavos: 500_00, conciliacaoDe: { fitid: 'X' } } }],
  })
  // Linking to a recorded transfer works even under the blocking policy, which refuses the same
  // pair of companies when the line would create a new one.
  expect(daLinha({ ...ligar({}), ...DE_OUTRA, politica: 'bloquear', confirmouEntreEmpresas: true })).toMatchObject({
    motivo: 'Empréstimo entre empresas do grupo de B (ligada à já lançada pelo outro extrato)',
    escritas: [{ id: 't', patch: { conciliacaoPara: { fitid: 'X' }, empresaDeId: 'e2', empresaParaId: 'e1' } }],
    criar: [],
  })
})

// Each text needs to be only part of the error message. The 500_01 case shows that a difference of
// one cent is enough to refuse the link.
test.each<[object, string]>([
  [{ outraConta: A }, 'Escolha a OUTRA conta'],
  [{ fechadoAte: '2026-04' }, 'FECHADA'],
  [DE_OUTRA, 'Entendi'],
  [{ ...DE_OUTRA, politica: 'bloquear', confirmouEntreEmpresas: true }, 'bloqueia'],
  [ligar({ canceladaEm: 'ontem' }), 'foi desfeita'],
  [ligar({ valorCentavos: 500_01 }), 'não bate'],
  [ligar({ conciliacaoPara: { fitid: 'Y' } }), 'já está ligada'],
])('a linha com %j é recusada: %s', (campos, frase) => expect(() => daLinha(campos)).toThrow(frase))

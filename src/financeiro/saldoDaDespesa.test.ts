/*
 * Checks three calculations in plain tables: the label a bill shows on a given day, what is left
 * to pay on it, and whether an action is allowed in a closed month.
 */
import { expect, test } from 'vitest'
import { podeMexerNaCompetencia } from '@/data/calendario/competenciaFechada'
import type { Despesa } from '@/data/lancamentos/despesa'
import { situacaoDaDespesa } from './pagar/rotuloDaSituacao'
import { saldoAPagar } from './saldoDaDespesa'

const conta = (campos: Partial<Despesa>): Despesa => ({
  id: 'd',
  status: 'Pendente',
  valorCentavos: 1000_00,
  ...campos,
})
const em = '2026-03-01'

// Today is 10 March. The due-soon label covers seven days, so the 17th has it and the 18th does
// not. A later expected date does not hide that a bill is overdue, and without a due date the
// count starts from the competence date: 1 March gives nine days.
test.each<[Partial<Despesa>, string]>([
  [{ dataVencimento: '2026-03-10' }, 'Vence em 0d'],
  [{ dataVencimento: '2026-03-17' }, 'Vence em 7d'],
  [{ dataVencimento: '2026-03-18' }, 'Em aberto'],
  [{ dataVencimento: '2026-03-09', previstoPara: '2026-04-01', valorPagoCentavos: 1 }, 'Vencida 1d'],
  [{ dataCompetencia: em }, 'Vencida 9d'],
  [{}, 'Em aberto'],
  [{ dataVencimento: em, origem: 'folha', categoriaId: 'cus-provisoes' }, 'Provisão — não se paga'],
  [{ dataVencimento: em, status: 'Pago' }, 'Pago'],
  [{ dataVencimento: em, status: 'Cancelada' }, 'Cancelada'],
])('em 10/03, %j está "%s"', (campos, rotulo) => {
  expect(situacaoDaDespesa(conta(campos), '2026-03-10').rotulo).toBe(rotulo)
})

// Charges inside a payment do not reduce the debt: 450_00 with 50_00 of charges pays off 400_00
// and leaves 600_00. When charges exceed the payment, the principal stops at zero. The old
// single-payment fields follow the same rule: 430_00 less 20_00 and 10_00 is again 400_00.
test.each<[Partial<Despesa>, number]>([
  [{ jurosCentavos: 50_00, descontoCentavos: 100_00 }, 900_00],
  [{ descontoCentavos: 1000_00 }, 0],
  [{ pagamentos: [{ em, valorCentavos: 450_00, encargosCentavos: 50_00 }] }, 600_00],
  [{ pagamentos: [{ em, valorCentavos: 10_00, encargosCentavos: 50_00 }] }, 1000_00],
  [{ pagamentos: [{ em, valorCentavos: 2000_00 }] }, 0],
  [{ valorPagoCentavos: 430_00, dataPagamento: em, jurosCentavos: 20_00, multaCentavos: 10_00 }, 600_00],
  [{ status: 'Pago' }, 0],
  [{ status: 'Cancelada' }, 0],
])('de mil reais com %j, faltam %i', (campos, saldo) => {
  expect(saldoAPagar(conta(campos))).toBe(saldo)
})

// A closed month blocks editing and cancelling but not paying or reconciling. The closing month
// counts up to its last day, and an empty limit closes nothing.
test.each([
  ['2025-03-31', '2025-03', 'editar', false],
  ['2025-02', '2025-03', 'cancelar', false],
  ['2025-03-31', '2025-03', 'pagar', true],
  ['2025-03-31', '2025-03', 'conciliar', true],
  ['2025-04-01', '2025-03', 'criar', true],
  ['2025-03-31', '', 'criar', true],
] as const)('%s, fechado até "%s": %s → %s', (competencia, fechadoAte, acao, ok) => {
  expect(podeMexerNaCompetencia({ competencia, fechadoAte, acao }).ok).toBe(ok)
})

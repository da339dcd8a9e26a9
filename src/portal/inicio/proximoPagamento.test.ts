/*
 * Pins down which payment `proximoPagamento` announces for a given person and day. Every case goes
 * through `anunciado`, which overrides Ana's record and compares just the label. Dates are chosen
 * so that one candidate is already past or ruled out and the next one must take its place.
 */
import { expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import type { EscalaZerada } from '@/escalas/tipos'
import { proximoPagamento } from './proximoPagamento'

const ANA: Funcionario = {
  id: 'ana',
  nome: 'Ana',
  status: 'Ativo',
  admissao: '2024-03-01',
  salarioCentavos: 200_000,
  adiantamentoQuinzenalPct: 40,
}
/**
 * No salary day is set, so salaries fall back to the legal date early in the following month. The
 * advance is on day 20 and the two 13º parts on 30 November and 18 December.
 */
const parametros = {
  diasDePagamento: {
    '': [{ aPartirDe: '2026-01', adiantamento: { dia: 20 }, decimo: { primeira: '11-30', segunda: '12-18' } }],
  },
}
/**
 * Gives `undefined` when no payment is left to announce.
 */
const anunciado = (
  hoje: string,
  dela: Partial<Funcionario>,
  ferias: Partial<Ferias>[] = [],
  zeradas: Partial<EscalaZerada>[] = [],
) => {
  const registros = { parametros, ferias: ferias as Ferias[], zeradas: zeradas as EscalaZerada[] }
  return proximoPagamento({ ...ANA, ...dela }, registros, hoje).pagamento?.oQue
}

// Leaving in January drops January's salary but not December's, which is still due on the 4th. By
// the 25th December's date has gone, and later advances fall after the exit, so nothing remains.
test.each([
  ['quem continua', undefined, '2027-01-25', 'Salário de janeiro'],
  ['quem sai em fevereiro', '2027-02-10', '2027-01-25', 'Salário de janeiro'],
  ['quem sai neste mês, antes de receber o anterior', '2027-01-25', '2027-01-04', 'Salário de dezembro'],
  ['quem sai neste mês, já com o anterior pago', '2027-01-29', '2027-01-25', undefined],
])('%s', (_, desligamentoEm, hoje, oQue) =>
  expect(anunciado(hoje, { ...(desligamentoEm && { desligamentoEm }) })).toBe(oQue),
)

const FERIAS = { funcionarioId: 'ana', inicio: '2027-03-15', fim: '2027-04-03', status: 'Programada' } as const
// On 10 March the February salary is past, so the choice is between the advance on the 20th and
// March's salary in April.
test.each<[string, string, Partial<Funcionario>, Partial<Ferias>[], string]>([
  ['quem o recebe', '2027-03-10', {}, [], 'Adiantamento de março'],
  ['quem estará de férias nesse dia', '2027-03-10', {}, [FERIAS], 'Salário de março'],
  ['quem as cancelou', '2027-03-10', {}, [{ ...FERIAS, status: 'Cancelada' }], 'Adiantamento de março'],
  ['quem entrou depois do dia 15', '2027-03-17', { admissao: '2027-03-16' }, [], 'Salário de março'],
  ['quem estagia', '2027-03-10', { vinculo: 'Estágio' }, [], 'Salário de março'],
])('o adiantamento só se anuncia a quem a folha o vai pagar: %s', (_, hoje, dela, ferias, oQue) =>
  expect(anunciado(hoje, dela, ferias)).toBe(oQue),
)

// What counts is the leave on payment day, not today's status: a leave ending on the 14th does not
// cover the 20th.
test.each([
  ['já sabe que nesse dia estará afastado', {}, { inicio: '2027-03-15', fim: null }, 'Salário de março'],
  [
    'está afastado, mas volta antes dele',
    { status: 'Afastado', situacaoAutomatica: 'Afastado' } as const,
    { inicio: '2027-02-20', fim: '2027-03-14' },
    'Adiantamento de março',
  ],
])('o adiantamento de quem %s', (_, dela, periodo, oQue) =>
  expect(anunciado('2027-03-10', dela, [], [{ ...periodo, funcionarioId: 'ana', motivo: 'inss-doenca' }])).toBe(oQue),
)

test('o 13º só se anuncia a quem o tem', () => {
  const estagio = { vinculo: 'Estágio', anteriores: [] }
  // Still an intern on the 23rd, but employed from 26 November, so on the 30th the first part is
  // due.
  const contratado = { vinculo: 'CLT', anteriores: [{ campo: 'vinculo', ate: '2026-11-25', valor: 'Estágio' }] }
  expect([{}, estagio, contratado].map(dela => anunciado('2026-11-23', dela))).toEqual([
    '13º, primeira parte',
    'Salário de novembro',
    '13º, primeira parte',
  ])
})

test('o adiantamento que só começa no mês que vem ainda não se anuncia neste', () => {
  // The null percentage holds until 31 January, so the first advance is February's.
  const anteriores = [{ campo: 'adiantamentoQuinzenalPct', ate: '2027-01-31', valor: null }]
  expect(['2027-01-10', '2027-02-08'].map(hoje => anunciado(hoje, { anteriores }))).toEqual([
    'Salário de janeiro',
    'Adiantamento de fevereiro',
  ])
})

// A leave open since January covers all of March, and no advance is due during it, so November's
// 13º comes next.
test.each([
  ['a quem o INSS paga o mês inteiro não se promete o salário dele', '2027-01-10', '13º, primeira parte'],
  ['quem adoeceu no mês ainda recebe os dias da empresa', '2027-03-10', 'Salário de março'],
])('%s', (_, inicio, oQue) =>
  expect(anunciado('2027-03-25', {}, [], [{ inicio, fim: null, funcionarioId: 'ana', motivo: 'inss-doenca' }])).toBe(
    oQue,
  ),
)

/*
 * Checks the path from an employee record to a plan, from the plan to a closed advance, from
 * closed advances to the amount paid per person, and from plan lines to printed receipts. A base
 * record with a salary of R$ 3.000,00 and 40% is overridden case by case, so an expected figure
 * departs from 120_000 only through what the case changes.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { adiantamentosPagos } from './adiantamentosPagos'
import { montarAdiantamentoFechado, planoDoAdiantamento } from './planoDoAdiantamento'
import { recibosDeAdiantamento } from './recibosDeAdiantamento'

/**
 * The month normally comes from the payment date; passing it apart lets a test pair a date with
 * the wrong month, as '2026-04-01' with '2026-03'.
 */
const planoDe = (ficha: object, dataPagamento = '2026-03-20', competencia = dataPagamento.slice(0, 7)) =>
  planoDoAdiantamento({
    competencia,
    dataPagamento,
    regra: { corteAdmissao: 15 },
    feriasNaData: id => id === 'de-ferias',
    pessoas: [
      {
        id: 'ana',
        nome: 'Ana',
        admissao: '2020-01-01',
        salarioCentavos: 300_000,
        adiantamentoQuinzenalPct: 40,
        ...ficha,
      } as Funcionario,
    ],
  })

// Admission on the 10th leaves days 10 to 31, which are 22: 300_000 × 22 / 30 = 220_000, and 40%
// of that is 88_000. A whole February counts as 30 days, and 90% is held at 50%.
test.each([
  ['admitida no dia 10', { admissao: '2026-03-10' }, '2026-03-20', 220_000, 88_000],
  ['fevereiro inteiro', { admissao: '2026-02-01', desligamentoEm: '2026-02-28' }, '2026-02-20', 300_000, 120_000],
  ['sai no dia seguinte', { desligamentoEm: '2026-03-21' }, '2026-03-20', 210_000, 84_000],
  [
    'pelo percentual de então',
    { adiantamentoQuinzenalPct: 0, anteriores: [{ campo: 'adiantamentoQuinzenalPct', ate: '2026-03-31', valor: 40 }] },
    '2026-03-20',
    300_000,
    120_000,
  ],
  ['acima do teto', { adiantamentoQuinzenalPct: 90 }, '2026-03-20', 300_000, 150_000],
])('recebe: %s', (_, ficha, dia, baseCentavos, centavos) =>
  expect(planoDe(ficha, dia)).toMatchObject({
    linhas: [{ baseCentavos, centavos }],
    fora: [],
    totalCentavos: centavos,
  }),
)

// The 15th passes the cut day but falls after a payment on the 10th, hence a different reason from
// the 16th. The percentage 'abc' becomes NaN, and that person is in neither list.
test.each([
  [{ desligamentoEm: '2026-03-20' }, '2026-03-20', ['desligado até 20/03/2026']],
  [{ admissao: '2026-03-16' }, '2026-03-20', ['admitido em 16/03/2026, depois do dia 15 — recebe tudo no salário']],
  [{ admissao: '2026-03-15' }, '2026-03-10', ['admitido depois do dia do pagamento (15/03/2026)']],
  [{ status: 'Afastado' }, '2026-03-20', ['afastado na data do pagamento']],
  [{ id: 'de-ferias' }, '2026-03-20', ['de férias na data do pagamento (as férias se pagam à parte)']],
  [{ salarioCentavos: 0 }, '2026-03-20', ['sem salário na ficha']],
  [{ adiantamentoQuinzenalPct: 'abc' }, '2026-03-20', []],
])('não recebe: %j', (ficha, dia, motivos) =>
  expect(planoDe(ficha, dia)).toMatchObject({ linhas: [], fora: motivos.map(motivo => ({ motivo })) }),
)

const fechar = (plano: ReturnType<typeof planoDe>) =>
  montarAdiantamentoFechado({
    competencia: '2026-03',
    empresaId: 'norte',
    dataPagamento: '2026-03-20',
    plano,
    quem: 'Rita',
    agoraISO: '',
  })

test('só fecha com um dia do mês e alguém a pagar; reaberto, deixa de contar como pago', () => {
  // The date error is born in the plan and only passed on by the closing; in the next case the
  // plan is valid but has no lines.
  expect(fechar(planoDe({}, '2026-04-01', '2026-03')).erro).toBe(
    'A data do pagamento tem de ser um dia da competência.',
  )
  expect(fechar(planoDe({ status: 'Afastado' })).erro).toContain('Ninguém recebe')
  const [daAna, daBia] = [{}, { id: 'bia' }].map(ficha => fechar(planoDe(ficha)).corpo!)
  const pagos = adiantamentosPagos([daAna!, { ...daBia!, reabertoEm: '2026-03-21' }], '2026-03')
  expect([...pagos]).toEqual([['ana', { centavos: 120_000, pct: 40, dataPagamento: '2026-03-20' }]])
  // Quem tinha duas fichas recebeu pelas duas, e a folha desconta tudo.
  const duasLinhas = { ...daAna!, linhas: [...daAna!.linhas, ...daAna!.linhas] }
  expect(adiantamentosPagos([duasLinhas], '2026-03').get('ana')).toMatchObject({ centavos: 240_000 })
})

test('cada pessoa assina duas vias, e o que vem da ficha não vira HTML', () => {
  const { linhas } = planoDe({ nome: '<i>Ana' })
  const html = recibosDeAdiantamento({
    linhas: [...linhas, ...linhas],
    competencia: '2026-03',
    dataPagamento: '2026-03-20',
    empresa: 'Norte',
    marca: { empresa: 'Grupo', cor: '#000000' },
  })
  const frase =
    'Recebi de Norte a quantia de R$ 1.200,00, a título de adiantamento salarial (40% sobre R$ 3.000,00), pago em 20/03/2026'
  // Two lines with two copies each hold the sentence four times, and splitting on it leaves five
  // pieces.
  expect(html.split(frase)).toHaveLength(5)
  // This covers the whole output, including the name that goes unescaped to `montarPapel` as
  // identification and window title.
  expect(html).not.toContain('<i>Ana')
})

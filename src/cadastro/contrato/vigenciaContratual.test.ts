/*
 * Checks how dated contract changes are read back and how a raise in mid-month is paid. The first
 * half covers the record on a given day, the filtering of stored changes and the history text. The
 * second half feeds records with one raise to the payroll functions and checks the amount in
 * centavos and its explanation.
 */
import { expect, test } from 'vitest'
import { avosDoMes } from '@/folha/salario/avosDoMes'
import { salarioDaCompetencia } from '@/folha/salario/salarioDaCompetencia'
import type { Funcionario } from '../tipos'
import { fichaNaData, historicoDoContrato, mudancasOrdenadas } from './vigenciaContratual'

/**
 * The changes are stored newest first, so the tests also depend on the sorting. The older one has
 * no salary in antes, hence the undefined salary before 2025-02-10.
 */
const ANA: Funcionario = {
  id: 'ana',
  nome: 'Ana',
  cargo: 'Líder',
  salarioCentavos: 3000,
  vigenciasContratuais: [
    { aPartirDe: '2026-05-20', dtEf: '2026-03-01', muda: { salarioCentavos: 3000 }, antes: { salarioCentavos: 2000 } },
    { aPartirDe: '2025-02-10', muda: { salarioCentavos: 2000, cargo: 'Líder' }, antes: { cargo: 'Vigia' } },
  ].map(mudanca => ({ ...mudanca, motivo: 'outro', em: '' })),
}

test.each([
  ['antes da primeira mudança, que não guardou o salário', '2025-02-09', undefined, 'Vigia'],
  ['entre as duas', '2026-02-28', 2000, 'Líder'],
  ['desde quando o aumento é devido', '2026-03-01', 3000, 'Líder'],
])('o contrato %s', (_, dia, salarioCentavos, cargo) =>
  expect(fichaNaData(ANA, dia)).toMatchObject({ salarioCentavos, cargo, vigenciasContratuais: [] }),
)

test('a lista guardada se lê limpa: sem lixo, uma mudança por dia, e só o salário retroage', () => {
  const doDia = { aPartirDe: '2026-01-10', dtEf: '2026-01-01', motivo: 'sumiu' }
  const lixo = [null, 'x', { aPartirDe: '2026-02-30', muda: { cargo: 'A' } }, { ...doDia, muda: { setor: 'A' } }]
  const duas = [
    { ...doDia, muda: { cargo: 'Nova' }, em: '2' },
    { ...doDia, muda: { cargo: 'Velha' }, em: '1' },
  ]
  // 'Nova' wins over 'Velha' on the same day because its em is later, although it comes first in
  // the list. dtEf falls to null as no salary changes, and the unknown reason becomes 'outro'.
  expect(mudancasOrdenadas([...lixo, ...duas])).toEqual([
    { aPartirDe: '2026-01-10', dtEf: null, motivo: 'outro', muda: { cargo: 'Nova' }, antes: {}, em: '2' },
  ])
  // The history runs newest first, so index 1 is the change of 2025-02-10.
  expect(historicoDoContrato(ANA)[1]?.mudancas.map(({ de, para }) => `${de} > ${para}`)).toEqual([
    'sem salário > R$ 20,00',
    'Vigia > Líder',
  ])
})

const comAumento = (aPartirDe: string, admissao?: string) => ({
  admissao,
  salarioCentavos: 300_000,
  vigenciasContratuais: [
    { aPartirDe, muda: { salarioCentavos: 300_000 }, antes: { salarioCentavos: 200_000 }, motivo: 'lei', em: '' },
  ],
})

// From day 15, 14 avos at 2,000 and 16 at 3,000 give 76,000 / 30 = 2,533.33. From day 31 only the
// 30th avo is raised: 61,000 / 30 = 2,033.33. With admission on day 11 the mean covers the 20 avos
// employed: 10 at each salary give 2,500.
test.each([
  ['no dia 15', '2026-03-15', undefined, null, 253_333],
  ['no dia 31, que é o último avo', '2026-03-31', undefined, null, 203_333],
  ['no dia 1º', '2026-03-01', undefined, null, 300_000],
  ['só no mês seguinte', '2026-04-01', undefined, null, 200_000],
  ['no dia 21, de quem entrou no 11', '2026-03-21', '2026-03-11', null, 250_000],
  ['no dia 21, de quem saiu no 20', '2026-03-21', undefined, '2026-03-20', 200_000],
])('o salário de março com aumento %s', (_, dia, admissao, desligamento, centavos) =>
  expect(salarioDaCompetencia(comAumento(dia, admissao), '2026-03', { desligamento }).centavos).toBe(centavos),
)

test('o mês partido se explica', () => {
  expect(salarioDaCompetencia(comAumento('2026-03-15'), '2026-03').explicacao).toBe(
    'Salário com mudança no mês: R$ 2.000,00 do avo 1 ao 14, R$ 3.000,00 do avo 15 ao 30 — salário do mês de R$ 2.533,33 (régua dos 30 avos).',
  )
  // Both end days count: 10 to 20 is 11 avos.
  expect(avosDoMes('2026-03', '2026-03-10', '2026-03-20').motivo).toBe(
    'admitido dia 10 e desligado dia 20 — 11/30 avos',
  )
})

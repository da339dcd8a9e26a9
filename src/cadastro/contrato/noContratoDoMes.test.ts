/*
 * Checks how a record is rebuilt for a past month or day, from remembered field values, earlier
 * contracts, transfers and dated changes. Each table row alters the same base person and states
 * what November and December 2026 must show, which covers both sides of a change around the
 * month's end. The last test asks for a single day and also requires the same object back when
 * nothing differs.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '../tipos'
import { noContratoDoMes } from './noContratoDoMes'
import { fichaNaData } from './vigenciaContratual'

const CLT = 'CLT - Prazo Indeterminado'
const PJ = 'PJ / Terceirizado'
const ANA: Funcionario = { id: 'ana', nome: 'Ana', admissao: '2026-01-05', vinculo: CLT, empresaId: 'sul' }
/**
 * `ate` is the last day the old value held, inclusive: a benefit kept until 2026-11-30 still
 * counts for November.
 */
const era = (campo: string, ate: string, valor: unknown) => ({ campo, ate, valor })
const virouPj = (ate: string) => ({ vinculo: PJ, anteriores: [era('vinculo', ate, CLT)] })

// Columns are the case name, the fields laid over ANA, then the expected November and December. In
// the mid-month switch to PJ, 2026-11-14 is the last day as an employee, so November is read on
// that day and gives CLT, while December gives PJ. Someone who left on the 10th is read on that
// day in both months, so an edit from the 20th on never shows.
test.each<[string, Partial<Funcionario>, Partial<Funcionario>, Partial<Funcionario>]>([
  ['virou PJ depois do mês', virouPj('2026-12-01'), { vinculo: CLT }, { vinculo: CLT }],
  ['virou PJ no meio dele', virouPj('2026-11-14'), { vinculo: CLT }, { vinculo: PJ }],
  ['virou PJ antes dele', virouPj('2026-10-31'), { vinculo: PJ }, { vinculo: PJ }],
  [
    'era PJ e foi contratada no meio dele',
    { anteriores: [era('vinculo', '2026-11-14', PJ)] },
    { vinculo: CLT },
    { vinculo: CLT },
  ],
  [
    'transferida e sem o vale desde dezembro',
    {
      usaVR: false,
      empresasAnteriores: [{ transferenciaId: 't', empresaId: 'norte', ate: '2026-11', ultimoDia: '2026-11-30' }],
      anteriores: [era('usaVR', '2026-11-30', true)],
    },
    { empresaId: 'norte', usaVR: true },
    { empresaId: 'sul', usaVR: false },
  ],
  [
    'saiu no dia 10, e a ficha mudou depois',
    { desligamentoEm: '2026-11-10', anteriores: [era('adicionalPericulosidade', '2026-11-19', true)] },
    { adicionalPericulosidade: true },
    { adicionalPericulosidade: true },
  ],
  [
    'readmitida em dezembro, com outro vínculo',
    {
      admissao: '2026-12-01',
      contratosAnteriores: [{ admissao: '2025-02-03', desligamentoEm: '2026-11-20' } as never],
      anteriores: [era('vinculo', '2026-11-30', 'Jovem Aprendiz')],
    },
    { admissao: '2025-02-03', vinculo: 'Jovem Aprendiz' },
    { admissao: '2026-12-01', vinculo: CLT },
  ],
  [
    'promovida em 1º de dezembro',
    {
      cargo: 'Supervisora',
      vigenciasContratuais: [
        {
          aPartirDe: '2026-12-01',
          motivo: 'promocao',
          em: 'x',
          antes: { cargo: 'Vigilante' },
          muda: { cargo: 'Supervisora' },
        },
      ],
    },
    { cargo: 'Vigilante' },
    { cargo: 'Supervisora' },
  ],
])('em novembro e em dezembro, quem %s', (_, ficha, novembro, dezembro) => {
  expect(noContratoDoMes({ ...ANA, ...ficha }, '2026-11')).toMatchObject(novembro)
  expect(noContratoDoMes({ ...ANA, ...ficha }, '2026-12')).toMatchObject(dezembro)
})

test('a ficha de um dia junta o que o servidor lembra e as mudanças datadas do contrato', () => {
  // The current salary of 300000 differs from both values in the dated change, so getting 1 proves
  // that `antes` was read.
  const ficha: Funcionario = {
    ...ANA,
    salarioCentavos: 300_000,
    esocial: { categoria: '101', jornada: { qtdHrsSem: 44 } },
    anteriores: [era('esocial.categoria', '2026-11-14', '103')],
    vigenciasContratuais: [
      {
        aPartirDe: '2026-12-01',
        motivo: 'aumento',
        em: 'x',
        antes: { salarioCentavos: 1 },
        muda: { salarioCentavos: 2 },
      },
    ],
  }
  expect(fichaNaData(ficha, '2026-11-10')).toMatchObject({ salarioCentavos: 1, esocial: { categoria: '103' } })
  // toBe demands the very same object, so a record with nothing to rebuild must not be copied.
  expect(noContratoDoMes(ANA, '2026-11')).toBe(ANA)
})

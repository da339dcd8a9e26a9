/*
 * Checks that years from before the system are reported as absent, not as holidays owed, unless
 * the record says how many days were open.
 */
import { expect, test } from 'vitest'
import { feriasDaPessoa } from './feriasDaPessoa'

test('dos anos de antes deste sistema não se diz à pessoa que lhe devem férias', () => {
  const ficha = { admissao: '2018-07-10', pontoDesde: '2026-03-10' }
  const noPortal = (fato: object) =>
    feriasDaPessoa({ ficha: { ...ficha, ...fato }, ferias: [], faltas: [], comAviso: new Set(), hoje: '2026-04-10' })
  const { periodos, ...resto } = noPortal({})
  expect(resto).toEqual({ programadas: [], saldoDias: null, faltamAsDeAntesDe: '2026-03-10' })
  expect(periodos.map(({ situacao }) => situacao)).toEqual(['correndo'])
  // These two facts settle the earlier years, so the balance becomes 10 where the same record
  // without them gave null.
  expect(noPortal({ feriasEmAbertoDesde: '2024-07-10', diasDeFeriasEmAberto: 10 }).saldoDias).toBe(10)
})

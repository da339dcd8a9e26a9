/*
 * Checks the end dates `encadear` works out when a later line starts on the same day or
 * afterwards.
 */
import { expect, test } from 'vitest'
import { encadear } from './filaDasLinhas'
import type { ValorGlobal } from './tipos'

const linha = (id: string, inicio: string, fim: string | null = null) =>
  ({ id, liberadaEm: id, vigencia: { inicio, fim } }) as ValorGlobal

test('o valor que se corrigiu para ter fim já não fecha o de antes, que volta a valer depois dele', () => {
  const semFim = [linha('1', '2027-01-01'), linha('2', '2027-05-01')]
  const fins = (linhas: ValorGlobal[]) => encadear(linhas).map(({ vigencia }) => vigencia.fim)
  expect(fins(semFim)).toEqual(['2027-04-30', null])
  expect(fins(encadear([...semFim, linha('3', '2027-05-01', '2027-06-30')]))).toEqual([
    null,
    '2027-04-30',
    '2027-06-30',
  ])
})

/*
 * Checks that the notice gives the day after the last vacation day as the return date, also across
 * a month end, and leaves out abono when no days are sold.
 */
import { expect, test } from 'vitest'
import { lidoNoPapel } from '@/data/papel/paraTestes'
import { papelAvisoDeFerias } from './papelAvisoDeFerias'

test.each([
  ['2026-01-05', '2026-01-24', '25/01/2026'],
  ['2026-02-09', '2026-02-28', '01/03/2026'],
])('férias de %s a %s voltam em %s', (inicio, fim, volta) => {
  const papel = papelAvisoDeFerias(
    { func: { nome: 'Bia' }, inicio, fim, diasGozados: 20, diasAbono: 0 },
    { empresa: 'Alfa' },
  )
  expect(lidoNoPapel(papel)).toContain(`Retorno ao trabalho ${volta}`)
  expect(lidoNoPapel(papel)).not.toContain('abono')
})

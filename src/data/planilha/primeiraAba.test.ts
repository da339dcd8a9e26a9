import { utils, write } from '@e965/xlsx'
import { expect, test } from 'vitest'
import { lerPrimeiraAba } from './primeiraAba'

test('horas digitadas numa planilha saem como horas, mesmo passando de um dia', () => {
  const celulas = [3.5, 30].map(horas => ({ t: 'n', v: horas / 24, z: '[h]:mm' }))
  const arquivo = write(utils.book_new(utils.aoa_to_sheet([celulas])), { type: 'array', bookType: 'xlsx' })
  expect(lerPrimeiraAba(arquivo).linhas).toEqual([['03:30', '30:00']])
})

/*
 * Checks that equal warnings are merged into one sentence with the people's names, shortened when
 * there are many.
 */
import { expect, test } from 'vitest'
import { avisosDoRecibo } from './avisosDoRecibo'

test('cada aviso do recibo se diz uma vez, com o nome de quem é', () => {
  const mei = 'No cadastro, a pessoa disse que é MEI.'
  const nomes = new Map(Array.from({ length: 10 }, (_, i) => [`d${i}`, `Pessoa ${i}`]))
  const de = (i: number, ...avisos: string[]) => ({ presencaIds: [`d${i}`], avisos })
  // Pessoa 0 comes in twice with the same warning and is named once.
  expect(avisosDoRecibo([de(0, mei), de(1), de(2, 'Outra fonte.', mei), de(0, mei)], nomes)).toEqual([
    `Pessoa 0 e Pessoa 2: ${mei}`,
    'Pessoa 2: Outra fonte.',
  ])
  const [muitos] = avisosDoRecibo(
    [...nomes].map((_, i) => de(i, mei)),
    nomes,
  )
  // Ten people: eight names and two counted.
  expect(muitos).toMatch(/^Pessoa 0, .*Pessoa 7 e mais 2: No cadastro/)
})

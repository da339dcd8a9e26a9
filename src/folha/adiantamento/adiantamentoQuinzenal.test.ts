/*
 * Runs the advance calculation on a base of R$ 2.000,00, checking the amount and the warnings
 * together.
 */
import { expect, test } from 'vitest'
import { adiantamentoQuinzenalDoMes } from './adiantamentoQuinzenal'

// At 62.5% the ceiling gives 100_000; at 40%, the 80_000 drops to the 50_000 left over.
test.each([
  ['dentro do teto', 40, undefined, 80_000, []],
  ['acima do teto', 62.5, undefined, 100_000, [/em 62,5% e foi limitado a 50%/]],
  ['maior do que a sobra', 40, 50_000, 50_000, [/R\$.800,00 passaria .* \(R\$.500,00\)/]],
  ['com o holerite já negativo', 40, -100, 0, [/foi reduzido/]],
  ['sem percentual', Number.NaN, 0, 0, []],
])('adiantamento %s', (_, pct, sobraCentavos, centavos, avisos) =>
  expect(adiantamentoQuinzenalDoMes({ pct, baseProporcionalCentavos: 200_000, sobraCentavos })).toMatchObject({
    centavos,
    avisos: avisos.map(aviso => expect.stringMatching(aviso)),
  }),
)

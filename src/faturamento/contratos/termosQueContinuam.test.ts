/*
 * Checks the sentences about a former contract's terms: the one for a contract that continues it,
 * and the one shown while a new contract is being typed, which needs the former to be the client's
 * only one and to end before the new one starts.
 */
import { expect, test } from 'vitest'
import type { Contrato } from '../tipos'
import { dizerOQueContinua, termosPorConferir } from './termosQueContinuam'

const ANTERIOR: Contrato = {
  ...{ id: 'k', numero: 'CT-0012', clienteId: 'c', status: 'Ativo', diaVencimento: 20 },
  ...{ vigenciaInicio: '2026-01-01', vigenciaFim: '2026-12-31', retencoes: { inssRetido: true } },
}

test('diz-se o que continua do contrato de antes', () => {
  const comEmpenho = { ...ANTERIOR, faturamento: { observacoes: 'Empenho 2026NE41' } }
  expect(dizerOQueContinua(comEmpenho, comEmpenho)).toBe(
    'Do CT-0012 continuam: INSS retido, vencimento no dia 20, "Empenho 2026NE41". Confira no contrato novo.',
  )
})

// ANTERIOR ends on 2026-12-31: a start on 2027-01-01 gets the note, a start on that last day
// overlaps and gets null.
test.each<[string, string, Contrato[], string | null]>([
  [
    'acaba na véspera',
    '2027-01-01',
    [],
    'O CT-0012 deste cliente retém INSS e vence no dia 20: confira se este também.',
  ],
  ['ainda vale quando este começa', '2026-12-31', [], null],
  ['não é o único do cliente', '2027-01-01', [{ ...ANTERIOR, id: 'outro' }], null],
])('o contrato novo de um cliente cujo contrato %s', (_, vigenciaInicio, outros, nota) =>
  expect(
    termosPorConferir(
      { clienteId: 'c', vigenciaInicio },
      { contratos: [ANTERIOR, ...outros], encerramentos: [] },
      '2026-12-10',
    ),
  ).toBe(nota),
)

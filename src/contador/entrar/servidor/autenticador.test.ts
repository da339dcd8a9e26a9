/*
 * Checks conferirCodigo against a fixed secret, code and clock, moving only the seconds and the
 * stored state from row to row, then the wait that esperaDoCodigoRepetido takes from a refusal.
 * toMatchObject compares just the fields a row names.
 */
import { expect, test } from 'vitest'
import { esperaDoCodigoRepetido } from '../esperaDoCodigoRepetido'
import { conferirCodigo } from './autenticador'

// O segredo e um dos códigos de prova da RFC 6238.
const SEGREDO = 'GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ'
/**
 * AGORA falls 29 s into interval PASSO (37037036 × 30 s = 1111111080 s), so -20 s stays in it,
 * while +30 s and -30 s land in its neighbours.
 */
const AGORA = 1_111_111_109_000
const PASSO = 37_037_036
const CODIGO = '081 804'

test.each([
  ['o de agora', {}, 0, { motivo: 'aceito', autenticador: { confirmado: true, ultimoPasso: PASSO } }],
  ['o do intervalo anterior', {}, 30, { motivo: 'aceito', autenticador: { ultimoPasso: PASSO } }],
  ['o do seguinte', {}, -30, { motivo: 'aceito' }],
  ['o de um minuto atrás', {}, 60, { motivo: 'codigo-errado', autenticador: { confirmado: false, erros: 1 } }],
  ['o já usado', { ultimoPasso: PASSO }, -20, { motivo: 'codigo-repetido', esperarSegundos: 21 }],
  ['o anterior ao já usado', { ultimoPasso: PASSO + 1 }, 0, { motivo: 'codigo-repetido' }],
  ['o quinto erro', { erros: 4 }, 60, { autenticador: { esperaAte: AGORA + 16 * 60_000 } }],
  ['o certo, durante a espera', { esperaAte: AGORA + 1 }, 0, { motivo: 'muitos-erros' }],
])('código: %s', (_, estado, segundos, esperado) =>
  expect(conferirCodigo({ confirmado: false, ...estado }, SEGREDO, CODIGO, AGORA + segundos * 1000)).toMatchObject(
    esperado,
  ),
)

// Fractions round up and the result stays from 1 to 60; a missing wait counts as 1.
test.each([
  [4.2, 5],
  [200, 60],
  [-1, 1],
  [undefined, 1],
])('mandado esperar %s segundos, espera %i', (esperarSegundos, segundos) =>
  expect(esperaDoCodigoRepetido({ details: { motivo: 'codigo-repetido', esperarSegundos } })).toEqual({ segundos }),
)

/*
 * Checks that connectives, whatever their case, and words starting with a digit contribute no
 * initial.
 */
import { expect, test } from 'vitest'
import { iniciais } from './iniciais'

test.each([
  ['Maria das Dores', 'MD'],
  ['de Souza', 'S'],
  ['123 Ltda', 'L'],
  ['  ângela   Reis E Lima ', 'ÂL'],
  ['dos e 42', ''],
  [undefined, ''],
])('iniciais de %s: %s', (nome, letras) => expect(iniciais(nome)).toBe(letras))

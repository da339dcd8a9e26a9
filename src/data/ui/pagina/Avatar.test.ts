/*
 * Checks the initials for compound, single-word, accented and blank names.
 */
import { expect, test } from 'vitest'
import { letrasDoAvatar } from './Avatar'

test.each([
  ['Maria da Silva', 'MS'],
  ['  édson  ', 'É'],
  ['João e Maria', 'JM'],
  ['', '?'],
  ['   ', '?'],
])('as letras de "%s"', (nome, letras) => expect(letrasDoAvatar(nome)).toBe(letras))

/*
 * Checks that both normalisers cut an endless name to 400 characters and ignore case, accents and
 * outer spaces.
 */
import { expect, test } from 'vitest'
import { chaveDoCargo } from './funcaoDoCargo'
import { normalizarNomeDeCargo } from './nomeDeCargo'

test.each([normalizarNomeDeCargo, chaveDoCargo])('de um cargo sem fim só se lê o começo: %o', normalizar => {
  expect(normalizar('Vigilante/'.repeat(100_000)).length).toBeLessThanOrEqual(400)
  expect(normalizar(' VIGIA Líder ')).toBe('vigia lider')
})

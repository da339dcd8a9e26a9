/*
 * Checks that the key of a cargo ignores parentheses, and that unclosed ones stay cheap to read.
 */
import { processadorDaLinha } from '@ferramentas/base/processadorDaLinha'
import { expect, test } from 'vitest'
import { funcaoNormalizada } from './funcaoDoPosto'

test.each([
  ['Vigilante (noturno)', 'vigilante'],
  ['Vigilante (noturno (12h))', 'vigilante'],
  ['(Líder) Porteiro (dia) (folguista', 'porteiro folguista'],
  ['(noturno)', 'noturno'],
  ['(', ''],
])('de "%s" fica "%s"', (texto, chave) => {
  expect(funcaoNormalizada(texto)).toBe(chave)
})

test('um cargo com centenas de milhares de parênteses por fechar lê-se num instante', () => {
  const antes = processadorDaLinha()
  // With no ")" in the text, lastIndexOf gives -1 and the pattern runs over an empty slice.
  expect(funcaoNormalizada(`Vigilante ${'('.repeat(400_000)}`)).toBe('vigilante')
  expect(processadorDaLinha() - antes).toBeLessThan(5_000)
})

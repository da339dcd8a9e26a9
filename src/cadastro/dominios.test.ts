/*
 * Pins how a code becomes a label, including codes missing from the list and empty values.
 */
import { expect, test } from 'vitest'
import { racasCores, rotuloDoCodigo, temposParciais } from './dominios'

// Zero appears twice: listed, it has a label; unlisted, it becomes a dash.
test.each([
  ['um código da lista', temposParciais, '0', 'Não é tempo parcial'],
  ['o mesmo código guardado como número', temposParciais, 0, 'Não é tempo parcial'],
  ['um código que a lista não tem', racasCores, '7', '7'],
  ['o número zero fora da lista', racasCores, 0, '—'],
  ['nada', racasCores, undefined, '—'],
  ['vazio', racasCores, '', '—'],
])('rótulo de %s', (_, lista, codigo, texto) => expect(rotuloDoCodigo(lista, codigo)).toBe(texto))

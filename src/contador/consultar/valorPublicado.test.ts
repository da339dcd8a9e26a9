/*
 * Fixes the limits of the validity period and the wording of who published a value.
 */
import { expect, test } from 'vitest'
import { autoriaDaPublicacao, situacaoDaVigencia } from './valorPublicado'

// The first case starts and ends on the day itself, showing that both ends count; a date in
// another format is unreadable, not guessed.
test.each([
  ['2026-03-10', '2026-03-10', 'valendo'],
  ['2026-03-11', null, 'futura'],
  ['2026-01-01', '2026-03-09', 'encerrada'],
  ['2026-01-01', '31/12/2026', 'ilegivel'],
])('de %s a %s, em 10/03: %s', (inicio, fim, situacao) =>
  expect(situacaoDaVigencia({ vigencia: { inicio, fim } }, '2026-03-10')).toBe(situacao),
)

// Only "rita" is in the map, so "outro" stands for an id without a name.
test.each([
  ['herdado', 'rita', 'Rita — herdado do sistema na linha de base, ainda não conferido'],
  ['importacao', 'outro', 'Herdado do sistema na linha de base, ainda não conferido'],
  ['manual', 'outro', 'Um contador que não está mais na lista'],
  ['manual', undefined, 'Não registrado'],
] as const)('valor %s, de %s', (origem, publicadoPorUid, texto) =>
  expect(autoriaDaPublicacao({ origem, publicadoPorUid }, new Map([['rita', 'Rita']]))).toBe(texto),
)

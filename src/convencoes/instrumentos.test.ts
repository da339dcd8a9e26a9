/*
 * Checks the status of an instrument on one fixed day against different sets of versions.
 */
import { expect, test } from 'vitest'
import { situacaoDoInstrumento, type VersaoDoInstrumento } from './instrumentos'

const versao = (vigenteDe: string, vigenteAte: string, situacao: 'ativa' | 'rascunho' = 'ativa') =>
  ({ id: vigenteDe, vigenteDe, vigenteAte, situacao }) satisfies VersaoDoInstrumento

// Forty-five days after 2024-03-01 is 2024-04-15, so ending that day warns and ending a day later
// does not. In the last row the version ends the next day, but a successor is already registered.
test.each([
  ['sem-versao', []],
  ['rascunho', [versao('2024-01-01', '2024-12-31', 'rascunho')]],
  ['vencida', [versao('2023-01-01', '2023-12-31'), versao('2025-01-01', '2025-12-31')]],
  ['vence-logo', [versao('2023-03-01', '2024-04-15')]],
  ['vigente', [versao('2023-03-01', '2024-04-16')]],
  ['vigente', [versao('2023-03-01', '2024-03-02'), versao('2024-03-03', '2025-03-02')]],
])('em 1º de março de 2024 está "%s"', (situacao, versoes) => {
  expect(situacaoDoInstrumento({ versoes }, '2024-03-01')).toBe(situacao)
})

/*
 * Writes a real xlsx, then reads it back to check column widths and leading zeros.
 */
import { read } from '@e965/xlsx'
import { expect, test, vi } from 'vitest'
import { baixar } from '../pdf/entrega'
import { baixarPlanilha } from './baixarPlanilha'

// The download is replaced so that the test can take the bytes from its first argument.
vi.mock('../pdf/entrega', () => ({ baixar: vi.fn() }))

test('uma observação comprida não faz uma coluna que o programa de planilhas recusa', async () => {
  // 15 characters × 130 = 1950, which `baixarPlanilha` cuts to 250.
  await baixarPlanilha([{ Código: '000123', Observação: 'Portão aberto.\n'.repeat(130) }], 'lista')
  const [bytes] = vi.mocked(baixar).mock.calls[0]!
  const { Sheets } = read(bytes, { cellStyles: true })
  expect(Math.max(...Sheets.Planilha!['!cols']!.map(({ width }) => width!))).toBeLessThanOrEqual(255)
  expect(Sheets.Planilha!.A2!.v).toBe('000123')
})

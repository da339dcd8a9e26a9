// @vitest-environment happy-dom

import { act, renderHook, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import type { LoteDeEmissao } from './separarEmLotes'
import { useEmissao } from './useEmissao'

/**
 * Vitest lifts vi.mock above the imports, so the mock must be created in vi.hoisted to exist when
 * the factory runs.
 */
const confirmarImpressao = vi.hoisted(() => vi.fn())
vi.mock('../crachaVerificacao', async original => ({ ...(await original<object>()), confirmarImpressao }))
vi.mock('./montarImpressao', () => ({ montarImpressao: async () => ({ html: '', loteIds: ['a', 'b'] }) }))
// Printing in the same screen means no window is opened, and null from abrirPapel means no
// problem, so the hook goes on to wait for an answer.
vi.mock('@/data/papel/abrir', () => ({ papelNaPropriaTela: () => true, abrirPapel: () => null }))
vi.mock('@/shell/identidade/useIdentidadeVisual', () => ({ useIdentidadeVisual: () => ({}) }))

const lote = { modelo: { id: 'm', nome: 'm' }, pessoas: [{}, {}, {}] } as unknown as LoteDeEmissao

test('a confirmação que para a meio continua de onde ficou, e não se diz que nada mudou', async () => {
  const { result } = renderHook(() => useEmissao(null), { wrapper: ProvedorDeAvisos })
  const responder = (saiuBem: boolean) => act(() => result.current.responder(saiuBem))
  const imprimirEParar = async () => {
    await act(() => result.current.emitir([lote], [], []))
    // Lot 'a' is confirmed with 2 old badges revoked, then lot 'b' fails.
    confirmarImpressao.mockResolvedValueOnce({ revogados: 2 }).mockRejectedValueOnce(new Error('Caiu.'))
    await responder(true)
    await screen.findAllByText('Não consegui confirmar a impressão: Caiu. Tente de novo.')
  }
  await imprimirEParar()
  confirmarImpressao.mockResolvedValueOnce({ revogados: 1 })
  await responder(true)
  await screen.findByText('Pronto: os 3 crachá(s) novos valem e 3 crachá(s) antigo(s) deixaram de valer.')
  // 'a' is not sent again after the failure. The total of 3 in the message is the 2 kept from the
  // first attempt plus 1 from the retry.
  expect(confirmarImpressao.mock.calls).toEqual([['a'], ['b'], ['b']])

  // Same interruption, but now the answer is that printing failed: the 2 already revoked must be
  // reported.
  await imprimirEParar()
  await responder(false)
  await screen.findByText(/^2 crachá\(s\) antigo\(s\) já tinham deixado de valer/)
  expect(screen.queryByText(/nada mudou/)).toBeNull()
})

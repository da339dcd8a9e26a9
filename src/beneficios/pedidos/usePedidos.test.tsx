// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { LINHAS_DOS_PEDIDOS } from './blocos'
import { useLinhasDoPedido } from './usePedidos'

/**
 * Read by the fake `lerNaPagina` on every call, so changing `versao` stands for a colleague saving
 * new lines.
 */
const guardado = { versao: 1 }
vi.mock('@/data/leituras/umaVez', () => ({
  // The header and its single block always carry the same version.
  lerNaPagina: async (colecao: string) =>
    colecao === LINHAS_DOS_PEDIDOS
      ? [{ versao: guardado.versao, blocos: [guardado.versao], tabela: [], integracoes: [] }]
      : [{ posicao: 0, versao: guardado.versao, linhas: [{ funcionarioId: 'ana' }], foraDoPedido: [] }],
}))

test('enquanto se releem as linhas que um colega mudou, as que se viam ficam; as de outro pedido, não', async () => {
  const { result, rerender } = renderHook(useLinhasDoPedido, { initialProps: { id: 'p', linhasVersao: 1 } })
  const versoes = () => [result.current.data?.versao, result.current.lidas?.versao]
  await waitFor(() => expect(versoes()).toEqual([1, 1]))
  guardado.versao = 2
  rerender({ id: 'p', linhasVersao: 2 })
  // Checked without waiting: the new version has not arrived, so only `lidas` still has the old
  // lines.
  expect(versoes()).toEqual([undefined, 1])
  await waitFor(() => expect(versoes()).toEqual([2, 2]))
  rerender({ id: 'outro', linhasVersao: 2 })
  // `lidas` empties too, because its `pedidoId` is no longer the one on screen.
  expect(versoes()).toEqual([undefined, undefined])
})

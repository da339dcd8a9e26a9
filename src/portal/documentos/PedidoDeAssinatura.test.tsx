// @vitest-environment happy-dom

import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { FonteDoPortal } from '../moldura/fonteDoPortal'
import { ProvedorDoPortal } from '../moldura/ProvedorDoPortal'
import { memoriaVazia } from '../moldura/parteDoPortal'
import { usePortalMeu } from '../moldura/usePortalMeu'
import { PedidoDeAssinatura } from './PedidoDeAssinatura'
import type { DocumentoParaAssinar } from './servidor/documentos'

// Answers any server function with a link, so the opening path succeeds without a network.
vi.mock('@nuvem/cliente/funcoes', () => ({ noServidor: () => async () => ({ link: 'https://assinar.example/1' }) }))

/**
 * Waits for the 'documentos' part and spreads its situacao over a fixed request, so the button
 * follows whatever the portal last read.
 */
function OPedido() {
  const { dados } = usePortalMeu('documentos')
  const pedido = { id: 'e', titulo: 'Contrato', ...dados } as unknown as DocumentoParaAssinar
  return dados && <PedidoDeAssinatura pedido={pedido} />
}

test('quem assina noutra página e volta já não lê que falta assinar', async () => {
  // Kept outside the reader on purpose of timing: ler looks at it on each call, so a change shows
  // up only when the part is read again.
  let situacao = 'a_assinar'
  const ler = vi.fn(async (acao: string) => ({
    ok: true,
    dados: acao === 'documentos' ? { situacao } : { abertos: [] },
  }))
  // The fake window needs just location.replace, the method the component calls once the link has
  // arrived.
  const abrir = vi.spyOn(window, 'open').mockReturnValue({ location: { replace: vi.fn() } } as unknown as Window)
  render(
    <ProvedorDoPortal
      fonte={{ ler, renovar: async () => {} } as unknown as FonteDoPortal}
      guardado={memoriaVazia()}
      caminho="documentos"
      compartilhado={false}
      navegar={() => {}}
      perdeuAcesso={() => {}}
      base="/portal/alfa"
      consulta=""
      sair={() => {}}
    >
      <OPedido />
    </ProvedorDoPortal>,
  )
  fireEvent.click(await screen.findByRole('button', { name: 'Abrir o papel' }))
  // Num ato: antes de a tela se desenhar, ninguém daria pela volta.
  await act(() => vi.waitFor(() => expect(abrir.mock.results[0]!.value.location.replace).toHaveBeenCalled()))
  // The new state must be set before the event, because the event is what triggers the second
  // read.
  situacao = 'assinado'
  act(() => void document.dispatchEvent(new Event('visibilitychange')))
  // The second read is asynchronous, so the test waits for the button to go. Nothing is mounted
  // again in between.
  await waitFor(() => expect(screen.queryByRole('button', { name: 'Abrir o papel' })).toBeNull())
})

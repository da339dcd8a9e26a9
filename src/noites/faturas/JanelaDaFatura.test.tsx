// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { indexarPresencasPorEvento } from '@/eventos/noite/contasDaNoite'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { FaturaDeEvento, PresencaDeEvento } from '../tipos'
import { JanelaDaFatura } from './JanelaDaFatura'

/**
 * Vitest moves vi.mock above the imports, so the function its factory uses has to be created in
 * vi.hoisted; an ordinary const would not exist yet.
 */
const { agirNaFatura } = vi.hoisted(() => ({ agirNaFatura: vi.fn(async () => 'Feito.') }))
vi.mock('./chamada', () => ({ agirNaFatura }))

// The sign-in is awaited at the top level, so the session is ready before the test renders
// AuthProvider.
await entrarNoAmbienteDeTeste('Financeiro')

test('quem cobra à mão a noite de uma fatura cancelada desconta o que a casa já pagou, como a que sai da assinatura', async () => {
  // One place at 50_000 cents, filled by the single attendance below, makes the night worth R$
  // 500,00.
  const vagas = [{ funcao: 'Copa', quantidade: 1, cobradoCentavos: 50_000 }]
  const noite = { id: 'n', clienteId: 'casa', localNome: 'Bar', data: '2026-10-10', status: 'Encerrado', vagas }
  const presenca = { id: 'n__ana', eventoId: 'n', prestadorId: 'ana', funcao: 'Copa' } as PresencaDeEvento
  // Shares the event 'n' and the client with the night. Its cancelled status is what lets the same
  // night be charged again.
  const cancelada = { id: 'f', numero: 'EV-1', status: 'cancelada', clienteId: 'casa', eventoIds: ['n'], itens: [] }
  const dados = {
    eventos: [noite],
    presencasIdx: indexarPresencasPorEvento([presenca]),
    clientes: [{ id: 'casa', nome: 'Clube Azul' }],
  }
  const cobranca = { empresas: [{ id: 'e1', nome: 'Alfa' }], cobranca: {}, leitura: { carregando: false, erro: null } }
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <JanelaDaFatura
            dados={dados as never}
            faturas={[{ ...cancelada, valorPagoCentavos: 20_000 } as unknown as FaturaDeEvento]}
            cobranca={cobranca as never}
            aoFechar={() => {}}
          />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  // findBy waits for the field to appear, since the providers may not render the window at once.
  fireEvent.click(await screen.findByLabelText(/^Contratante/))
  fireEvent.click(screen.getByRole('option', { name: 'Clube Azul' }))
  fireEvent.click(screen.getByRole('button', { name: 'Emitir a fatura' }))
  // Polled because the click starts asynchronous work. The expected total is 50_000 − 20_000 =
  // 30_000, and \s in the pattern also accepts the no-break space that currency formatting puts
  // after R$.
  await expect
    .poll(() => agirNaFatura.mock.calls)
    .toEqual([
      [
        expect.objectContaining({
          descontoCentavos: 20_000,
          totalVistoCentavos: 30_000,
          observacao: expect.stringMatching(/^Desconto: R\$\s200,00 já pagos pela fatura cancelada EV-1\.$/),
        }),
      ],
    ])
})

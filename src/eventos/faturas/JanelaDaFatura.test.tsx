// @vitest-environment happy-dom
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { indexarPresencasPorEvento } from '../noite/contasDaNoite'
import type { FaturaDeEvento, PresencaDeEvento } from '../tiposDaNoite'
import { JanelaDaFatura } from './JanelaDaFatura'

/**
 * vi.mock is lifted above the imports, so the mock function it returns must be created in
 * vi.hoisted; an ordinary const would not be initialised yet.
 */
const { agirNaFatura } = vi.hoisted(() => ({ agirNaFatura: vi.fn(async () => 'Feito.') }))
vi.mock('./chamada', () => ({ agirNaFatura }))

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')

afterEach(cleanup)

/**
 * Opens the window with one finished night per day given, ids n0, n1 and so on, each charging
 * 50,000 cents for one person, and then picks the house. No night is ticked by hand, because
 * choosing the house selects them all.
 */
async function abrirJanela(dias: readonly string[], faturas: object[] = []) {
  const noites = dias.map((data, i) => ({
    id: `n${i}`,
    clienteId: 'casa',
    localNome: 'Bar',
    data,
    status: 'Encerrado',
    vagas: [{ funcao: 'Copa', quantidade: 1, cobradoCentavos: 50_000 }],
  }))
  const presencas = noites.map(({ id }) => ({ id: `${id}__ana`, eventoId: id, prestadorId: 'ana', funcao: 'Copa' }))
  const dados = {
    eventos: noites,
    presencasIdx: indexarPresencasPorEvento(presencas as PresencaDeEvento[]),
    clientes: [{ id: 'casa', nome: 'Clube Azul' }],
  }
  // The reading is marked as finished and error-free, and there is one company to issue from.
  const cobranca = { empresas: [{ id: 'e1', nome: 'Alfa' }], cobranca: {}, leitura: { carregando: false, erro: null } }
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <JanelaDaFatura
            dados={dados as never}
            faturas={faturas as unknown as FaturaDeEvento[]}
            cobranca={cobranca as never}
            aoFechar={() => {}}
          />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  fireEvent.click(await screen.findByLabelText(/^Contratante/))
  fireEvent.click(screen.getByRole('option', { name: 'Clube Azul' }))
}

test('quem cobra à mão a noite de uma fatura cancelada desconta o que a casa já pagou, como a que sai da assinatura', async () => {
  const cancelada = { id: 'f', numero: 'EV-1', status: 'cancelada', clienteId: 'casa', eventoIds: ['n0'], itens: [] }
  // The cancelled invoice covers n0 and has 20,000 cents paid, so the suggested discount leaves
  // 50,000 - 20,000 = 30,000 to charge.
  await abrirJanela(['2026-10-10'], [{ ...cancelada, valorPagoCentavos: 20_000 }])
  fireEvent.click(screen.getByRole('button', { name: 'Emitir a fatura' }))
  // The call comes after asynchronous steps, hence the poll; comparing the whole list also proves
  // there was just one call. \s accepts the non-breaking space that currency formatting puts after
  // R$.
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

const AVISO = /^A fatura toda conta em/

test('noites de vários meses: diz em que mês conta a fatura toda, e cala-se quando separá-las não mudaria nada', async () => {
  // May is given first on purpose to the expectation: the month named must be the earliest, not
  // the first listed.
  await abrirJanela(['2026-05-02', '2026-04-30'])
  expect(screen.getByText(AVISO).textContent).toBe(
    'A fatura toda conta em 04/2026, o mês da primeira noite. Para contar cada mês no seu, emita uma por mês.',
  )
  fireEvent.click(screen.getByRole('checkbox', { name: /30\/04\/2026/ }))
  expect(screen.queryByText(AVISO)).toBeNull()
  fireEvent.click(screen.getByRole('checkbox', { name: /30\/04\/2026/ }))
  // With April closed, its night counts in May like the other one, leaving a single month and no
  // warning. The change arrives through a live reading, so waitFor is needed.
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/config/dp`, { fechadoAte: '2026-04' })
  await waitFor(() => expect(screen.queryByText(AVISO)).toBeNull())
})

// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { ContextoDaEmpresa, type EmpresaDoCabecalho, useEmpresa } from '@/sessao/empresa'
import { JanelaDeApurar } from './JanelaDeApurar'

/**
 * Hoisted because JanelaDeApurar calls noServidor while its module loads, before the body of this
 * test file runs. By default the promise never settles, which leaves the window waiting for its
 * preview.
 */
const apurar = vi.hoisted(() => vi.fn((_: object): Promise<unknown> => new Promise(() => {})))
vi.mock('@nuvem/cliente/funcoes', () => ({ noServidor: () => apurar }))
afterEach(cleanup)

/**
 * Replaces just the visible companies in the context. The empty company id makes the window choose
 * one by itself.
 */
function Janela({ empresas }: { empresas: EmpresaDoCabecalho[] }) {
  return (
    <ProvedorDeAvisos>
      <ContextoDaEmpresa value={{ ...useEmpresa(), empresasVisiveis: empresas }}>
        <JanelaDeApurar inicial={{ competencia: '2026-11', empresaId: '' }} aoFechar={() => {}} />
      </ContextoDaEmpresa>
    </ProvedorDeAvisos>
  )
}

test('aberta antes de chegarem as empresas, a janela apura a primeira logo que elas chegam', () => {
  const { rerender } = render(<Janela empresas={[]} />)
  // Rerendering keeps the state of the mounted window, so this checks that the default follows the
  // list instead of being fixed at opening.
  rerender(<Janela empresas={[{ id: 'alfa', nome: 'Alfa' }]} />)
  expect(screen.getByRole('combobox', { name: 'Empresa' }).textContent).toBe('Alfa')
  expect(apurar).toHaveBeenLastCalledWith(expect.objectContaining({ empresaId: 'alfa', gravar: false }))
})

test('refeito um mês, refazem-se por ordem os que trazem o saldo dele', async () => {
  const listas = { pessoas: [], semFicha: [], semLinhas: [], naoPagam: [] }
  // The same answer serves the preview and each save. The later saves return following months too,
  // but the window walks through just the list from the first one.
  apurar.mockResolvedValue({
    recusa: null,
    seguintes: ['2026-12', '2027-01'],
    totais: { pessoas: 3 },
    paginas: 1,
    ...listas,
  })
  render(<Janela empresas={[{ id: 'alfa', nome: 'Alfa' }]} />)
  const botao = await screen.findByRole<HTMLButtonElement>('button', { name: 'Gravar a apuração' })
  // The save button stays disabled until the preview has arrived without a refusal.
  await waitFor(() => expect(botao.disabled).toBe(false))
  fireEvent.click(botao)
  await screen.findByText(/11\/2026 apurado: 3 pessoa\(s\).*Refeito também: 12\/2026, 01\/2027\./)
  // Previews go through the same mock with gravar false, so they are dropped here.
  const gravados = apurar.mock.calls.flatMap(([pedido]) => ('gravar' in pedido && pedido.gravar ? [pedido] : []))
  // Matching against an array also checks its length: three saves, in this order.
  expect(gravados).toMatchObject(['2026-11', '2026-12', '2027-01'].map(competencia => ({ competencia })))
})

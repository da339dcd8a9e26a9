// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import type { DadosDosEventos } from '../noite/useDadosDosEventos'
import { RemessasDasDiarias } from './RemessasDasDiarias'

const { baixar } = vi.hoisted(() => ({ baixar: vi.fn((_: { remessaId: string }) => new Promise(() => {})) }))
vi.mock('../pagar/segundaVia', () => ({ segundaViaDaRemessaDoEvento: baixar }))

const remessa = (nsa: number) => ({
  id: `r${nsa}`,
  nsa,
  status: 'gerada',
  bancoNome: 'Banco',
  totalCentavos: 100,
  qtdPagamentos: 1,
  data: '2026-12-01',
  presencaIds: [],
})

test('o que se pede para uma remessa não se perde enquanto outra ainda responde', async () => {
  const dados = { remessas: [remessa(1), remessa(2)], presencas: [], prestadores: [] }
  render(
    <MemoryRouter>
      <ContextoDeQuemEntrou value={{ ator: null } as ContextoDaPagina}>
        <ProvedorDeAvisos>
          <RemessasDasDiarias dados={dados as unknown as DadosDosEventos} />
        </ProvedorDeAvisos>
      </ContextoDeQuemEntrou>
    </MemoryRouter>,
  )
  for (const nsa of [1, 2, 2]) {
    fireEvent.click(screen.getAllByRole('button', { name: `Ações da remessa NSA ${nsa}` })[0]!)
    fireEvent.click(await screen.findByRole('menuitem', { name: 'Baixar o arquivo de novo' }))
  }
  expect(baixar.mock.calls.map(([{ remessaId }]) => remessaId)).toEqual(['r1', 'r2'])
})

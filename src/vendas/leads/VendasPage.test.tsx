// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import type { Oportunidade } from './tipos'
import { VendasPage } from './VendasPage'

const { crm } = vi.hoisted(() => ({ crm: { carregando: true, fechadas: [] as Oportunidade[] } }))
const ABERTO: Oportunidade = { id: 'a', nome: 'Ipê', etapa: 'Lead' }
vi.mock('./useLeads', () => ({
  useLeads: () => ({ ...crm, abertas: [ABERTO], clientes: [], usuarios: [], erro: null }),
}))
vi.mock('@/sessao/contexto', async original => ({ ...(await original<object>()), useAuth: () => ({ ator: null }) }))
afterEach(cleanup)

const abrir = (endereco: string) =>
  render(
    <MemoryRouter initialEntries={[`/app/vendas?${endereco}`]}>
      <ProvedorDeAvisos>
        <VendasPage />
      </ProvedorDeAvisos>
    </MemoryRouter>,
  )

test.each([
  ['os números', 'vista=painel', 'Nenhum lead perdido.'],
  ['a lista', 'vista=lista&situacao=perdidas', /^Nenhum lead com essa busca/],
])('enquanto os leads fechados não se leram, ninguém diz que nada se perdeu: %s', (_, endereco, frase) => {
  crm.carregando = true
  abrir(endereco)
  expect(screen.queryByText(frase)).toBeNull()
  cleanup()
  crm.carregando = false
  abrir(endereco)
  expect(screen.getByText(frase)).toBeTruthy()
})

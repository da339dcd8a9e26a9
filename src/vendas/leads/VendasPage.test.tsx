// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { VendasPage } from './VendasPage'

const ABERTO: Oportunidade = { id: 'a', nome: 'Ipê', etapa: 'Lead' }
/**
 * vi.mock is lifted to the top of the module, so the object it uses has to be created with
 * vi.hoisted. All tests share and change this object, which is why each sets the fields it depends
 * on before opening the page.
 */
const { crm } = vi.hoisted(() => ({
  crm: { carregando: true, abertas: [] as Oportunidade[], fechadas: [] as Oportunidade[] },
}))
// The spread runs on every call of the hook, so a render sees the values crm holds at that moment.
vi.mock('./useLeads', () => ({
  useLeads: () => ({ ...crm, clientes: [], usuarios: [], erro: null }),
}))
// Keeps the rest of the module real and replaces only the session, with an Admin.
vi.mock('@/sessao/contexto', async original => ({
  ...(await original<object>()),
  useAuth: () => ({ ator: { role: 'Admin', papeis: ['Admin'] } }),
}))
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
  // The half-read state: one open lead is already there while the reading goes on.
  Object.assign(crm, { carregando: true, abertas: [ABERTO] })
  abrir(endereco)
  expect(screen.queryByText(frase)).toBeNull()
  // Changing crm does not redraw anything, so the first page is removed and a second one is
  // mounted with the reading finished.
  cleanup()
  crm.carregando = false
  abrir(endereco)
  expect(screen.getByText(frase)).toBeTruthy()
})

test.each(['quadro', 'lista', 'painel'])('sem nenhum lead, cadastra-se o primeiro também em "%s"', vista => {
  Object.assign(crm, { carregando: false, abertas: [] })
  abrir(`vista=${vista}`)
  // Exactly two, one of each: the page can show these buttons in its title or in the empty panel,
  // and showing both places at once would give four.
  expect(screen.getAllByRole('button', { name: /Novo lead|Importar planilha/ })).toHaveLength(2)
  expect(screen.queryByText(/com essa busca/)).toBeNull()
})

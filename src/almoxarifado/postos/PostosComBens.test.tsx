// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { type Acervo, useAcervo } from '../patrimonio/useAcervo'
import { GavetaDoPosto } from './GavetaDoPosto'
import { PostosComBens } from './PostosComBens'

/**
 * Set up once, before the tests run, and shared by both. `servidor` gives the second test a
 * database to write to.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
// Unmounts each tree so that `screen` in the next test does not find elements from the previous
// one.
afterEach(cleanup)

test('os postos que não se leram não passam por nenhum', async () => {
  // There is no posto at all, the case in which the table would say none is registered. That makes
  // the missing sentence below meaningful: only the reading error can hold it back.
  const acervo = { ativos: [], postos: [], clientePorId: new Map(), catalogo: {} }
  const comLeitura = (erro: string | null) => (
    <MemoryRouter>
      <AuthProvider>
        <PostosComBens
          acervo={{ ...acervo, leituraDosLugares: { carregando: false, erro } } as unknown as Acervo}
          aoAbrir={() => {}}
        />
      </AuthProvider>
    </MemoryRouter>
  )
  const { rerender } = render(comLeitura('sem internet'))
  expect((await screen.findByRole('alert')).textContent).toContain('sem internet')
  // Checked after the alert has appeared, so its absence is not just a render that has yet to
  // happen.
  expect(screen.queryByText('Nenhum posto cadastrado ainda.')).toBeNull()
  // The same data without the error must now show the empty message, which proves the sentence was
  // held back by the error alone.
  rerender(comLeitura(null))
  await screen.findByText('Nenhum posto cadastrado ainda.')
})

/**
 * Reads the acervo through the real hook, so what the drawer saves comes back to it through the
 * data. Until the posto is loaded, nothing is rendered.
 */
function GavetaDaPortaria() {
  const acervo = useAcervo()
  const portaria = acervo.postoPorId.get('portaria')
  return portaria && <GavetaDoPosto posto={portaria} acervo={acervo} aoAbrirBem={() => {}} aoFechar={() => {}} />
}

test('acrescentada uma geladeira, o material de limpeza da proposta continua consumo no papel do cliente', async () => {
  const caminho = 'orgs/alfa/postos/portaria'
  // The only line at the start is a consumable; the test checks that it keeps that nature after an
  // unrelated line is added and the list is saved.
  const material = { categoria: 'Material de limpeza (mensal)', quantidade: 2, tipoItem: 'consumo', periodo: 'mes' }
  await servidor.banco.gravar(caminho, { nome: 'Portaria', status: 'Ativo', previstoBens: [material] })
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <GavetaDaPortaria />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  fireEvent.click(await screen.findByText('Editar o previsto'))
  fireEvent.click(await screen.findByText('Acrescentar equipamento'))
  // The existing line has a "Tipo" field too, so the last one is taken: it belongs to the line
  // just added.
  const tipo = screen.getAllByRole('combobox', { name: 'Tipo' }).at(-1)!
  fireEvent.change(tipo, { target: { value: 'Geladeira' } })
  fireEvent.click(screen.getByText('Salvar'))
  await screen.findByText('Previsto do posto salvo.')
  // Waits for the saved line to reach the drawer; printing before that could use the earlier list.
  await screen.findByText(/geladeira/i)

  const papel = document.implementation.createHTMLDocument()
  const janela = { document: papel, focus() {}, print: vi.fn() }
  vi.spyOn(window, 'open').mockReturnValue(janela as unknown as Window)
  fireEvent.click(screen.getByText('Imprimir'))
  fireEvent.click(await screen.findByText('Para o cliente'))
  await waitFor(() => expect(janela.print).toHaveBeenCalled())
  // Cuts the paper at the consumption heading: equipment comes before it and consumables after. If
  // the heading were absent, `consumo` would be undefined and the next check would fail.
  const [equipamentos, consumo] = papel.body.textContent.split('Consumo previsto no contrato')
  expect(consumo).toContain('Material de limpeza (mensal)')
  expect(equipamentos).not.toContain('Material de limpeza')
  // The new line keeps its initial quantity of 1 and the test adds no geladeira to the posto, so 1
  // planned minus 0 present leaves 1 missing.
  expect(equipamentos).toContain('faltam 1')
})

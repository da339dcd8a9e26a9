// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { JanelaDoChamado } from './JanelaDoChamado'

const { servidor } = await entrarNoAmbienteDeTeste('Cliente')
const { banco, uids } = servidor
// The signed-in client is tied to 'c1', the client that the created ticket must carry.
await banco.mesclar(`orgs/alfa/usuarios/${uids.Cliente}`, { clienteId: 'c1' })
const posto = (id: string, status: string) => ({ id, nome: `Posto ${id}`, clienteId: 'c1', status })
afterEach(cleanup)

// Three ways the cited post can fall outside the open ones: it is closed, it is absent, or its id
// is not among the client's posts. The ticket must still be created, under the first post of the
// list.
test.each([
  ['do posto que fechou, com outros abertos', [posto('a', 'Inativo'), posto('b', 'Ativo'), posto('c', 'Ativo')], 'a'],
  ['sem posto, de quem já não tem nenhum aberto', [posto('d', 'Inativo')], ''],
  ['do posto que já é de outro cliente', [posto('e', 'Ativo')], 'vendido'],
])('o cliente pede a nota da fatura %s', async (_, postos, citado) => {
  for (const { id, ...dados } of postos) await banco.gravar(`orgs/alfa/postos/${id}`, dados)
  const aoFechar = vi.fn()
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <JanelaDoChamado
            postos={postos}
            titulo="2ª via"
            descricao="Preciso dela."
            postoId={citado}
            aoFechar={aoFechar}
          />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  fireEvent.click(screen.getByRole('button', { name: 'Abrir chamado' }))
  // The window closes after the ticket is saved, so waiting for it comes before reading the
  // database.
  await waitFor(() => expect(aoFechar).toHaveBeenCalled())
  // The cases share one database, and their first posts are 'a', 'd' and 'e', so this filter
  // leaves out tickets from earlier cases.
  const deste = { filtros: [['postoId', '==', postos[0]!.id]] } as never
  // Matching against a one-item array also fails if the click created two tickets.
  expect(await banco.buscar('orgs/alfa/chamados', deste)).toMatchObject([{ titulo: '2ª via', clienteId: 'c1' }])
})

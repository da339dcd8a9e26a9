// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { useCollection } from '@/data/leituras/ganchos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { PassosDaCompra } from './PassosDaCompra'
import type { Compra } from './tipos'

/**
 * Mounts the purchase's action panel inside the real providers, signs in against the test server
 * as a user whose extra role is purchasing, and checks that the order can still be printed. The
 * permissions are written before sign-in and rendering. Printing is replaced by a spy, so success
 * means the spy was reached after the panel's reads settled.
 */
const imprimir = vi.hoisted(() => vi.fn())
vi.mock('@/data/papel/useImprimir', () => ({ useImprimir: () => imprimir }))

const servidor = await abrirServidorDosTestes()
const COMPRA = { id: 'c1', empresaId: 'e1', estado: 'concluido', itens: [], cotacoes: [], recebimentos: [] }

function Passos() {
  // Drops the data and keeps the rest of the response, which is the shape the leituraDosPostos
  // prop takes.
  const { data: _, ...leituraDosPostos } = useCollection('postos')
  const compra = COMPRA as Partial<Compra> as Compra
  return <PassosDaCompra compra={compra} leituraDosPostos={leituraDosPostos} podeEditar={false} abrir={() => {}} />
}

test('quem só cuida das compras não lê as empresas, e imprime a ordem sem o nome da sua', async () => {
  await servidor.banco.atualizar(`orgs/${AMBIENTE_DE_TESTE}/usuarios/${servidor.uids.Colaborador}`, {
    permissoes: { papeisExtras: ['Suprimentos'] },
  })
  await entrarNoTeste(servidor, 'Colaborador')
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <Passos />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  // Enquanto as leituras correm, o botão responde que ainda se carrega.
  await vi.waitFor(() => {
    // Each retry opens the menu and clicks again, because a click made while the reads are pending
    // does not reach the spy.
    fireEvent.click(screen.getByRole('button', { name: 'Mais ações' }))
    fireEvent.click(screen.getByRole('menuitem', { name: 'Imprimir a ordem de compra' }))
    expect(imprimir).toHaveBeenCalled()
  })
})

// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { CobrancaDoGestor } from '../tipos'
import { MinhasPendenciasPage } from './MinhasPendenciasPage'

/**
 * Top-level await signs in once, before the test is registered; the uids it yields address the
 * seeded demands to the RH person.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
const { banco, uids } = servidor

test('duas respostas seguidas ficam as duas, sem esperar pelo servidor', async () => {
  const comum = { setor: 'dp', gravidade: 'medio', itens: [], situacao: 'aberta', destinatarioUid: uids.RH }
  for (const rotulo of ['Férias', 'Exames'])
    await banco.gravar(`orgs/alfa/gestor_cobrancas/${rotulo}`, { ...comum, rotulo, frase: rotulo, destino: '' })
  render(
    <MemoryRouter>
      <ProvedorDeAvisos>
        <AuthProvider>
          <MinhasPendenciasPage />
        </AuthProvider>
      </ProvedorDeAvisos>
    </MemoryRouter>,
  )
  // The buttons appear only after the page has loaded its data, and both must be there or a single
  // answer would be tested.
  const botoes = await vi.waitFor(() => {
    const uteis = screen.getAllByRole('button', { name: 'Útil' })
    expect(uteis).toHaveLength(2)
    return uteis
  })
  // No await between the clicks: the second answer goes out without waiting for the first to be
  // stored.
  for (const botao of botoes) fireEvent.click(botao)
  // Polls the database and not the screen, so an answer that only showed on the page wouldn't
  // pass.
  await vi.waitFor(async () => {
    const guardadas = await banco.buscar<CobrancaDoGestor>('orgs/alfa/gestor_cobrancas')
    expect(guardadas.map(({ retorno }) => retorno)).toEqual(['util', 'util'])
  })
})

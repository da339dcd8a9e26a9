// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { JanelaDosDadosFiscais } from './JanelaDosDadosFiscais'

/**
 * One server serves every test in the file, so what one case writes is still there for the next.
 */
const servidor = await abrirServidorDosTestes()
const RAIZ = 'orgs/alfa'
afterEach(cleanup)

/**
 * Leaves the Financeiro user with exactly one action: 'editar' gives inserir false, editar true,
 * excluir false. The permission is written before signing in, and the NIT field is awaited so the
 * tests start with the form on screen.
 */
async function abrir(acao: 'inserir' | 'editar' | 'excluir', id: string) {
  const acoes = { inserir: false, editar: false, excluir: false, [acao]: true }
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes: { acoes } })
  await entrarNoTeste(servidor, 'Financeiro')
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <JanelaDosDadosFiscais prestador={{ id, nome: 'Rui' } as Prestador} aoFechar={() => {}} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  await screen.findByLabelText(/^NIT/)
}

test.each(['inserir', 'editar'] as const)('quem só pode %s salva os primeiros dados do recibo', async acao => {
  // The action doubles as the provider's id, so each case starts without fiscal data; with a
  // shared id, the second would find what the first saved.
  await abrir(acao, acao)
  fireEvent.change(screen.getByLabelText(/^NIT/), { target: { value: '12000000004' } })
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  // The click does not wait for the write, so the record is read repeatedly until the NIT is
  // there.
  await waitFor(async () =>
    expect(await servidor.banco.ler(`${RAIZ}/prestadores_fiscal/${acao}`)).toMatchObject({ nit: '12000000004' }),
  )
})

test.each(['inserir', 'excluir'] as const)('quem só pode %s lê os que já há, e só fecha a janela', async acao => {
  // Must exist before the window opens: with 'inserir' alone, the test above can save because
  // there is no record yet.
  await servidor.banco.gravar(`${RAIZ}/prestadores_fiscal/rui`, { ehMei: true })
  await abrir(acao, 'rui')
  // abrir has already waited for the form, so a missing button is not just a window still loading.
  expect(screen.queryByRole('button', { name: 'Salvar' })).toBeNull()
  expect(screen.queryByRole('button', { name: 'Cancelar' })).toBeNull()
})

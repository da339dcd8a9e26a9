// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { MemoryRouter, useLocation } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { BotaoDeAjuda } from './BotaoDeAjuda'
import { FotoDaTela } from './foto/FotoDaTela'
import { GuiaDaTela } from './guia/GuiaDaTela'

/**
 * One server for all the tests here; each call to `abrir` signs in again with the role it needs.
 */
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

/**
 * An output element has the role "status", which is how a test reads the address's current
 * parameters.
 */
const Endereco = () => <output>{useLocation().search}</output>

/**
 * The sign-in comes before the render, so the session is already there when AuthProvider mounts.
 */
async function abrir(papel: PapelDeTeste, endereco: string) {
  await entrarNoTeste(servidor, papel)
  render(
    <MemoryRouter initialEntries={[endereco]}>
      <AuthProvider>
        <ProvedorDeAvisos>
          <Endereco />
          <BotaoDeAjuda />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
}

test('o botão abre o artigo da tela; a busca acha os outros', async () => {
  await abrir('RH', '/app/ferias')
  fireEvent.click(await screen.findByRole('button', { name: 'Ajuda e suporte' }))
  const painel = await screen.findByRole('dialog')
  await within(painel).findByRole('heading', { name: /^Férias:/ })
  // The words typed are not in the title of the result clicked next, so the search has to look
  // beyond titles.
  fireEvent.change(within(painel).getByRole('textbox'), { target: { value: 'mandar embora' } })
  fireEvent.click(await within(painel).findByText('Desligar uma pessoa'))
  await within(painel).findByRole('heading', { name: /^Rescisão:/ })
  fireEvent.click(within(painel).getByRole('button', { name: 'Voltar aos resultados' }))
  await within(painel).findByRole('region', { name: 'Resultados' })
})

test('o link de uma tarefa abre a ajuda nela e limpa o endereço', async () => {
  // `busca` belongs to the screen and not to the help: it is there to prove that only the help's
  // own parameters are removed.
  await abrir('RH', '/app/funcionarios?busca=ana&ajudaArtigo=rescisao&ajudaFoco=tarefa-0')
  await screen.findByRole('heading', { name: /^Rescisão:/ })
  // The panel is loaded on demand and the focus comes after it, so both this and the address have
  // to be waited for.
  await waitFor(() => expect(document.activeElement?.getAttribute('data-foco')).toBe('tarefa-0'))
  await waitFor(() => expect(screen.getByRole('status').textContent).toBe('?busca=ana'))
})

test('o guia passa só pelo que está na tela e devolve o foco', () => {
  // happy-dom does no layout, so elements would have no rectangles; here each one reports one, as
  // if it were drawn.
  vi.spyOn(HTMLElement.prototype, 'getClientRects').mockReturnValue([{}] as unknown as DOMRectList)
  const passo = (alvo: string) => ({ alvo, titulo: `Título ${alvo}`, texto: 'Texto' })
  // Only "dois" has an element on the page, so out of three steps the guide must keep one and
  // count "1 de 1".
  render(
    <>
      <div data-guia="dois" />
      <GuiaDaTela passos={[passo('um'), passo('dois'), passo('tres')]} />
    </>,
  )
  const botao = screen.getByRole('button', { name: 'Mostrar onde clicar' })
  fireEvent.click(botao)
  const cartao = screen.getByRole('dialog', { name: 'Título dois' })
  expect(cartao.textContent).toContain('1 de 1')
  expect(document.activeElement).toBe(cartao)
  // getByRole throws when it finds nothing, so this line is a check by itself.
  within(cartao).getByRole('button', { name: 'Entendi' })
  // The key is pressed on the body and not on the card, so the guide must listen above the card to
  // hear it.
  fireEvent.keyDown(document.body, { key: 'Escape' })
  expect(screen.queryByRole('dialog')).toBeNull()
  expect(document.activeElement).toBe(botao)
})

test('a foto que não veio se pede de novo', async () => {
  const indice = {
    ferias: { arquivo: 'ferias.webp', largura: 780, altura: 1600, botao: { x: 20, y: 20, w: 80, h: 40 } },
  }
  // Answers are taken in order: the first request fails with 503, and the one made by "Tentar de
  // novo" gets the index.
  const respostas = [new Response('', { status: 503 }), Response.json(indice)]
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => respostas.shift()!)
  render(<FotoDaTela foto={{ tela: 'teste:ferias', passo: 1 }} />)
  await screen.findByText(/Não consegui carregar a foto da tela \(as fotos não responderam \(503\)\)\./)
  fireEvent.click(screen.getByRole('button', { name: 'Tentar de novo' }))
  const foto = await screen.findByRole('img', { name: 'Tela do sistema neste passo' })
  // The part of `tela` before the colon becomes the folder, and the file name comes from the
  // index, not from the key.
  expect(foto.getAttribute('src')).toBe('/aulas/teste/telas/ferias.webp')
  screen.getByText('Clique aqui')
})

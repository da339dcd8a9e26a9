// @vitest-environment happy-dom

import { autenticacao } from '@nuvem/cliente/contas'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useCadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import * as fila from '../saldos/filaDeDocumentos'
import type { DocumentoDoAlmoxarifado, TipoDeMovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { NovoDocumento } from './NovoDocumento'

// Spreads the real exports into a plain object whose properties vi.spyOn can replace. What no test
// spies on keeps its real behaviour, so the queue itself is exercised.
vi.mock('../saldos/filaDeDocumentos', async original => ({ ...(await original<typeof fila>()) }))

const RAIZ = 'orgs/alfa'
/**
 * One server serves the whole file, and what one test writes is still there for the next. The
 * records below are chosen for the rules under test: Bota is an EPI, and Bia is a Freelancer, so
 * she must be refused it.
 */
const { banco, ...servidor } = await abrirServidorDosTestes()
await banco.gravar(`${RAIZ}/almox_itens/copo`, { nome: 'Copo', unidade: 'un' })
await banco.gravar(`${RAIZ}/almox_itens/bota`, { nome: 'Bota', categoria: 'epi', natureza: 'pessoal' })
await banco.gravar(`${RAIZ}/postos/portaria`, { nome: 'Portaria' })
await banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana', vinculo: 'CLT' })
await banco.gravar(`${RAIZ}/funcionarios/bia`, { nome: 'Bia', vinculo: 'Freelancer' })
afterEach(cleanup)

/**
 * Shared by the tests and not reset by cleanup, so a test that expects no call must clear it first
 * if an earlier one has recorded a document.
 */
const aoGravar = vi.fn<(documento: DocumentoDoAlmoxarifado) => void>()

function Tela({ tipo }: { tipo: TipoDeMovimentoDoAlmoxarifado }) {
  const cadastro = useCadastroDoAlmox()
  return (
    <NovoDocumento tipo={tipo} cadastro={cadastro} aoFechar={() => {}} aoGravar={aoGravar} aoFicarNaFila={() => {}} />
  )
}

/**
 * Signs in before rendering, since the form checks the permission of the current user as soon as
 * it mounts. It resolves when the dialog is on screen, and the refusal is a dialog too.
 */
async function abrirComo(papel: PapelDeTeste, tipo: TipoDeMovimentoDoAlmoxarifado) {
  await entrarNoTeste({ banco, ...servidor }, papel)
  const rotas = createMemoryRouter([{ path: '*', element: <Tela tipo={tipo} /> }])
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <RouterProvider router={rotas} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  return screen.findByRole('dialog')
}

const tocar = (nome: string) => fireEvent.click(screen.getByRole('button', { name: nome }))

/**
 * Typing and picking are retried together, because the options depend on data that arrives later
 * and getByRole throws until they are there. The name becomes a regular expression, so an option
 * matches even when it shows more text than the name.
 */
async function escolher(campo: string, nome: string): Promise<void> {
  await waitFor(() => {
    fireEvent.change(screen.getByRole('combobox', { name: campo }), { target: { value: nome } })
    fireEvent.click(within(screen.getByRole('listbox')).getByRole('option', { name: new RegExp(nome) }))
  })
}

test('quem não pode ajustar o estoque lê a quem pedir, e não vê o formulário', async () => {
  const gaveta = await abrirComo('Operacional', 'ajuste')
  expect(gaveta.textContent).toContain('Ajustar estoque e lançar perda')
  expect(screen.queryByRole('combobox')).toBeNull()
})

test('a resposta perdida de um carrinho que depois mudou não passa por gravada: diz o documento, e deixa gravar outro', async () => {
  // Must come before the form opens, so that the form takes 'perdida' as its key. It holds for one
  // call; the next key is a real one, which lets the second document be told from the first.
  vi.spyOn(fila, 'novaChaveDoDocumento').mockReturnValueOnce('perdida')
  await abrirComo('Operacional', 'saida')
  const destino = { tipo: 'posto', postoId: 'portaria' } as const
  // Plays the part of a send whose answer never came back: the server records 2 cups under the key
  // the form is holding. The form then asks for 3 under that same key (1 on picking the item, plus
  // two taps), so the server's document doesn't match the cart.
  const { numero } = await chamarAlmoxarifado({
    acao: 'documento',
    documento: {
      tipo: 'saida',
      localId: 'central',
      chaveIdempotencia: 'perdida',
      destino,
      linhas: [{ itemId: 'copo', tamanho: null, quantidade: 2 }],
      localDestinoId: null,
      motivo: null,
      observacao: null,
      fornecedorId: null,
      notaFiscal: null,
      orientacaoPor: null,
    },
  })
  fireEvent.click(await screen.findByRole('radio', { name: 'Posto' }))
  await escolher('Posto', 'Portaria')
  await escolher('Buscar item', 'Copo')
  tocar('Mais um de Copo')
  tocar('Mais um de Copo')
  tocar('Gravar a saída')
  expect((await screen.findByRole('button', { name: `Ver ${numero}` })).closest('[role=alert]')?.textContent).toContain(
    `O documento ${numero} já foi gravado`,
  )
  expect(aoGravar).not.toHaveBeenCalled()
  tocar('Gravar o que está aqui como outro documento')
  await waitFor(() => expect(aoGravar).toHaveBeenCalled())
  // The quantity of 3 shows that the cart on screen was recorded, not the 2 of the first document,
  // and the different number shows that it became a document of its own.
  expect(aoGravar.mock.lastCall![0]).toMatchObject({ destino: { nome: 'Portaria' }, linhas: [{ quantidade: 3 }] })
  expect(aoGravar.mock.lastCall![0].numero).not.toBe(numero)
})

test('o EPI sem assinatura pergunta antes, e não sai em nome de quem trabalha por diária', async () => {
  aoGravar.mockClear()
  await abrirComo('Operacional', 'saida')
  await escolher('Pessoa', 'Ana')
  await escolher('Buscar item', 'Bota')
  tocar('Gravar a saída')
  await screen.findByText('Gravar sem a assinatura?')
  tocar('Voltar e assinar')
  await escolher('Pessoa', 'Bia')
  tocar('Gravar a saída')
  await screen.findAllByText(/quem trabalha por diária não recebe uniforme nem EPI/)
  expect(aoGravar).not.toHaveBeenCalled()
})

test('a sessão que acaba durante o envio não leva o documento: ele espera por quem o fez', async () => {
  await abrirComo('Operacional', 'saida')
  fireEvent.click(await screen.findByRole('radio', { name: 'Posto' }))
  await escolher('Posto', 'Portaria')
  await escolher('Buscar item', 'Copo')
  // Kept before the stub goes in, so that the other requests can still pass through it; calling
  // the global from inside the stub would call the stub again.
  const { fetch } = globalThis
  vi.stubGlobal('fetch', async (...pedido: Parameters<typeof fetch>) => {
    if (!String(pedido[0]).includes('almoxarifadoAcao')) return fetch(...pedido)
    // The session ends before the failure is thrown, so the form handles the network error with
    // nobody signed in any more.
    await autenticacao().sair()
    throw new TypeError('Failed to fetch')
  })
  tocar('Gravar a saída')
  await waitFor(() => expect(autenticacao().usuario).toBeNull())
  // The real fetch has to be back before signing in again. The same role then returns, and the
  // queue must hold exactly one document for it.
  vi.unstubAllGlobals()
  await entrarNoTeste({ banco, ...servidor }, 'Operacional')
  await waitFor(async () => expect((await fila.documentosEsperando()).esperando).toHaveLength(1))
})

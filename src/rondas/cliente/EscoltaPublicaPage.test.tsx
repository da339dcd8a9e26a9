// @vitest-environment happy-dom
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, render, screen } from '@testing-library/react'
import { MemoryRouter, Route, Routes } from 'react-router'
import { afterAll, expect, test, vi } from 'vitest'
import { guardarSessaoDoRelatorio, lerSessaoDoRelatorio } from '@/shell/relatorios/sessao'
import { EscoltaPublicaPage } from './EscoltaPublicaPage'
import { caminhoDoAcompanhamento, destinoDaEscolta } from './servidor/acompanhamento'

/**
 * The mail server opens first because its variables are handed to the test server; letters sent by
 * the function under test then turn up in `smtp.cartas`.
 */
const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis })
afterAll(() => smtp.fechar())

test('a página que fica aberta depois de o acesso acabar volta a pedir o código', async () => {
  await entrarNoTeste(servidor, 'Colaborador')
  const { banco, links } = servidor
  const email = 'bia@porto.example'
  await banco.gravar('orgs/alfa/escoltas/m1', { codigo: 'ESC-1', status: 'em_rota', clienteNome: 'Porto' })
  await banco.gravar(caminhoDoAcompanhamento('alfa', 'm1'), { emails: [email] })
  const token = await links.criar(destinoDaEscolta('alfa', 'm1'), 1)
  const publica = noServidor<typeof import('./servidor/escoltaPublica.funcao')>('escoltaPublica')
  await publica({ acao: 'pedirCodigo', token, email })
  // `expect.fail` throws while no letter has arrived, which is what makes `waitFor` try again.
  const [carta] = await vi.waitFor(() => (smtp.cartas.length ? smtp.cartas : expect.fail('sem carta')))
  const codigo = /\b\d{6}\b/.exec(carta!.texto)![0]
  // With the session already stored, the page can open on the mission without asking for the code
  // first.
  guardarSessaoDoRelatorio((await publica({ acao: 'confirmar', token, email, codigo })).sessao ?? '')

  // Just the interval functions are faked: the page's poll moves when the test says so, while
  // other timers and the clock stay real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  render(
    <MemoryRouter initialEntries={[`/escolta/${token}`]}>
      <Routes>
        <Route path="/escolta/:token" element={<EscoltaPublicaPage />} />
      </Routes>
    </MemoryRouter>,
  )
  // This step equals the page's `ENTRE_NOTICIAS_MS`, so each call sets off one fetch. Change both
  // together.
  const maisUmaNoticia = () => act(() => vi.advanceTimersByTimeAsync(30_000))
  await vi.waitFor(() => screen.getByText('A escolta está a caminho.'))
  await banco.atualizar('orgs/alfa/escoltas/m1', { status: 'entregue' })
  await maisUmaNoticia()
  await vi.waitFor(() => screen.getByText('A carga foi entregue.'))

  // Swapping the address takes the access away from the session in use. The next fetch has to
  // notice it, bring back the request for the code and empty the stored session.
  await banco.atualizar(caminhoDoAcompanhamento('alfa', 'm1'), { emails: ['outro@porto.example'] })
  await maisUmaNoticia()
  await vi.waitFor(() => screen.getByText('Receber o código'))
  expect(lerSessaoDoRelatorio()).toBe('')
  vi.useRealTimers()
})

// @vitest-environment happy-dom

import { usarNuvem } from '@nuvem/cliente/nuvem'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { createMemoryRouter, type InitialEntry, RouterProvider } from 'react-router'
import { afterAll, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { rotasDe } from '@/shell/inicio/rotas'
import { ContextoDasSalas } from '@/shell/inicio/salas'
import { salas } from '@/telas'

/**
 * The SMTP server must be up first, because its variables configure the test server started below.
 */
const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis })

test('da entrada, quem esqueceu a senha pede o código, cria outra e já está dentro', async () => {
  const pagina = new PaginaDeTeste(servidor.endereco)
  usarNuvem(pagina.nuvem)
  // Each call unmounts the previous tree and builds a new router, so no React state survives
  // between two calls. Only the location handed in carries over.
  const abrir = (lugar: InitialEntry) => {
    cleanup()
    const roteador = createMemoryRouter(rotasDe(salas), { initialEntries: [lugar] })
    render(
      <ContextoDasSalas value={salas}>
        <AuthProvider>
          <ProvedorDeAvisos>
            <RouterProvider router={roteador} />
          </ProvedorDeAvisos>
        </AuthProvider>
      </ContextoDasSalas>,
    )
    return roteador
  }
  let roteador = abrir('/login')
  const digitar = async (rotulo: string | RegExp, value: string) =>
    fireEvent.change(await screen.findByLabelText(rotulo), { target: { value } })
  await digitar('Usuário', servidor.emailDe('RH'))
  fireEvent.click(screen.getByText('Esqueci a senha'))
  // O que já se tinha digitado vem junto.
  expect((await screen.findByLabelText<HTMLInputElement>(/^E-mail/)).value).toBe(servidor.emailDe('RH'))
  fireEvent.click(screen.getByText('Enviar o código'))
  await screen.findByText(/o código chega em instantes/)
  // The notice on screen does not prove that the letter has arrived, so the test polls the SMTP
  // server before it reads the first letter.
  await vi.waitFor(() => expect(smtp.cartas).toHaveLength(1))

  // O celular recarrega a página na volta do e-mail.
  roteador = abrir(roteador.state.location)
  // Three digits are an incomplete code. The form must answer with its own message and stay usable
  // for the real code typed next.
  await digitar(/^Código/, '123')
  fireEvent.click(screen.getByText('Criar a senha e entrar'))
  expect((await screen.findAllByText('Digite todos os números do código.')).length).toBeGreaterThan(0)
  // The word boundaries accept only a number of exactly six digits, never a piece of a longer one.
  await digitar(/^Código/, /\b\d{6}\b/.exec(smtp.cartas[0]!.texto)![0])
  await digitar(/^Senha nova/, 'uma-senha-nova')
  fireEvent.click(screen.getByText('Criar a senha e entrar'))
  // This has to be the router of the second opening: the first was unmounted and would not follow
  // the navigation.
  await waitFor(() => expect(roteador.state.location.pathname).toMatch(/^\/app/))
  cleanup()
  await pagina.fechar()
})

// @vitest-environment happy-dom

import { ErroDaNuvem } from '@nuvem/comum/erros'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { chamarPortalEntrada } from './chamarPortalEntrada'
import { FormularioDeEntrada } from './FormularioDeEntrada'

vi.mock('./chamarPortalEntrada', async importar => ({
  ...(await importar<typeof import('./chamarPortalEntrada')>()),
  chamarPortalEntrada: vi.fn(),
}))
const servidor = vi.mocked(chamarPortalEntrada)
const aoEntrar = vi.fn<(cpf: string, senha: string) => Promise<void>>()
const semSinal = () => Promise.reject(new ErroDaNuvem('unavailable', 'Sem sinal'))

beforeEach(() => void vi.resetAllMocks())
afterEach(cleanup)

function abrir(modo: 'link' | 'cadastro') {
  const token = modo === 'link' ? 'abc' : ''
  render(<FormularioDeEntrada org="alfa" recado="" modo={modo} token={token} aoEntrar={aoEntrar} />, {
    wrapper: MemoryRouter,
  })
}
const escrever = (campo: string, value: string) =>
  fireEvent.change(screen.getByLabelText(campo, { exact: false }), { target: { value } })
const apertar = (nome: string) => fireEvent.click(screen.getByRole('button', { name: nome }))

test('o link aberto sem sinal ainda cria a senha; se a resposta se perde, a segunda vez só entra', async () => {
  servidor.mockImplementation(semSinal)
  abrir('link')
  await vi.waitFor(() => expect(servidor).toHaveBeenCalledOnce())
  escrever('CPF', '52998224725')
  escrever('Crie a sua senha', 'ronda das 22h')
  apertar('Criar a senha e entrar')
  expect((await screen.findByRole('alert')).textContent).toContain('Sem internet')
  expect(aoEntrar).not.toHaveBeenCalled()

  aoEntrar.mockResolvedValue()
  apertar('Criar a senha e entrar')
  await waitFor(() => expect(aoEntrar).toHaveBeenCalledWith('529.982.247-25', 'ronda das 22h', false))
  expect(servidor).toHaveBeenCalledTimes(2)
})

test('o código que não chegou se pede outra vez, com o CPF corrigido', async () => {
  servidor.mockResolvedValue({})
  abrir('cadastro')
  escrever('CPF', '11144477735')
  apertar('Mandar o código')
  fireEvent.click(await screen.findByRole('button', { name: 'Pedir outro código' }))
  escrever('CPF', '52998224725')
  apertar('Mandar o código')
  await screen.findByLabelText('Código', { exact: false })
  expect(servidor.mock.calls.map(([pedido]) => 'cpf' in pedido && pedido.cpf)).toEqual([
    '111.444.777-35',
    '529.982.247-25',
  ])
})

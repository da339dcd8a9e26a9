// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import type { EnderecoEmPartes } from '../tipos'
import { CamposDoEndereco } from './CamposDoEndereco'
import { ENDERECO_VAZIO } from './endereco'

// The fetch stub is global, so it has to be removed or it would leak into the next test.
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

/**
 * Leaves each request pending and hands back a function that answers it, so a test can choose when
 * and in what order answers arrive. Requests are keyed by the third piece of the split path,
 * because the leading slash yields an empty first piece.
 */
function comServicoDeCep() {
  const pedidos = new Map<string, (corpo: object) => void>()
  vi.stubGlobal(
    'fetch',
    (endereco: string) =>
      new Promise<Response>(responder =>
        pedidos.set(new URL(endereco).pathname.split('/')[2]!, corpo => responder(Response.json(corpo))),
      ),
  )
  return pedidos
}

/**
 * Plays the parent that owns the address and prints it as JSON; an output element has the role
 * status, which is how endereco finds it.
 */
function Tela({ inicio }: { inicio: Partial<EnderecoEmPartes> }) {
  const [valor, mudar] = useState({ ...ENDERECO_VAZIO, ...inicio })
  return (
    <>
      <CamposDoEndereco valor={valor} mudar={mudar} antigo="Rua Velha, 1" />
      <output>{JSON.stringify(valor)}</output>
    </>
  )
}

const endereco = (): EnderecoEmPartes => JSON.parse(screen.getByRole('status').textContent!)
const digitarCep = (cep: string) => fireEvent.change(screen.getByLabelText('CEP'), { target: { value: cep } })

test('só a resposta do último CEP preenche, e não troca a rua digitada', async () => {
  const servico = comServicoDeCep()
  render(<Tela inicio={{ logradouro: 'Minha rua', municipio: 'Niterói', uf: 'RJ', ibge: '3303302' }} />)
  // Both requests are pending before either is answered, so the first answer is already out of
  // date when it arrives.
  digitarCep('50000000')
  digitarCep('01310100')
  servico.get('50000000')!({ logradouro: 'Rua A', localidade: 'Recife', uf: 'PE', ibge: '2611606' })
  servico.get('01310100')!({
    logradouro: 'Paulista',
    bairro: 'Bela Vista',
    localidade: 'São Paulo',
    uf: 'SP',
    ibge: '3550308',
  })
  // The answer passes through several promises before it reaches the state, hence the wait.
  await vi.waitFor(() => expect(endereco().municipio).toBe('São Paulo'))
  // The typed street survives, the empty district is filled, and city and code are replaced
  // together.
  expect(endereco()).toMatchObject({ cep: '01310-100', logradouro: 'Minha rua', bairro: 'Bela Vista', ibge: '3550308' })
  fireEvent.change(screen.getByLabelText('Cidade'), { target: { value: 'Santos' } })
  expect(endereco().ibge).toBe('')
})

test('diz que o CEP não existe, sem que seja um erro, e até quando vale o endereço antigo', async () => {
  const servico = comServicoDeCep()
  render(<Tela inicio={{}} />)
  expect(screen.getByText('Hoje: Rua Velha, 1. Troca quando a rua e a cidade estiverem preenchidas.')).toBeTruthy()
  digitarCep('99999999')
  servico.get('99999999')!({ erro: true })
  expect(await screen.findByText('CEP não encontrado. Preencha o endereço à mão.')).toBeTruthy()
  // An unknown CEP is a hint and must not be announced as an alert.
  expect(screen.queryByRole('alert')).toBeNull()
  expect(endereco().cep).toBe('99999-999')
  fireEvent.change(screen.getByLabelText('Logradouro'), { target: { value: 'Rua Nova' } })
  expect(screen.queryByText(/CEP não encontrado/)).toBeNull()
})

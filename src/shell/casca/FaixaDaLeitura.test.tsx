// @vitest-environment happy-dom

import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useCollection, useDoc, useDocumentosPorId } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '../inicio/AuthProvider'
import { FaixaDaLeitura } from './FaixaDaLeitura'

/**
 * Top-level await, so every test below shares one signed-in page object; the tests differ only in
 * what its assinar is made to answer.
 */
const { pagina } = await entrarNoAmbienteDeTeste()
/**
 * Captured before any spy replaces it, and bound because it is called detached from its object.
 * The mock hands other collections to it, and the first test puts it back to let a reading
 * succeed.
 */
const assinar = pagina.nuvem.assinar.bind(pagina.nuvem)
const CAIU = new ErroDaNuvem('internal', 'A leitura caiu.')

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

/**
 * Each value calls a hook, so it may only run while a component renders; the keys become the test
 * names through %s.
 */
const LEITURAS = {
  'uma coleção': () => useCollection('grupos'),
  'um documento': () => useDoc('grupos', 'um'),
  'documentos pelo id': () => useDocumentosPorId('grupos', ['um']),
}

/**
 * Calls the given hook on each render. Below the strip stand the two conclusions a failed reading
 * would turn false: an empty-list message and a zero.
 */
function Tela({ ler }: { ler: () => unknown }) {
  ler()
  return (
    <>
      <FaixaDaLeitura />
      <MensagemVazia message="Nenhum grupo." />
      <Indicadores itens={[{ rotulo: 'Grupos', valor: 0 }]} />
    </>
  )
}

/** Uma tela cujas leituras o servidor responde assim; sem resposta, ficam a caminho. */
function abrirTela(ler: () => unknown, resposta?: Error) {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const atender = vi.spyOn(pagina.nuvem, 'assinar').mockImplementation((consulta, assinante) => {
    if (!consulta.colecao.endsWith('/grupos')) return assinar(consulta, assinante)
    // The microtask delays the failure until assinar has returned its unsubscribe function, as a
    // real answer would arrive.
    if (resposta) queueMicrotask(() => assinante.aoFalhar(resposta))
    return () => {}
  })
  render(<Tela ler={ler} />, { wrapper: AuthProvider })
  return atender
}

const dito = () => screen.getByRole('status').textContent

test.each(Object.entries(LEITURAS))(
  '%s que falhou diz-se por cima da tela, e a lista não diz "nenhum" nem zero, até se ler de novo',
  async (_, ler) => {
    const atender = abrirTela(ler, CAIU)
    const deNovo = await screen.findByText('Ler de novo')
    expect(dito()).toContain('podem não ser verdade')
    expect([screen.queryByText('Nenhum grupo.'), screen.queryByText('0')]).toEqual([null, null])
    // The real assinar has to be back before the click, because the click is what subscribes
    // again.
    atender.mockImplementation(assinar)
    fireEvent.click(deNovo)
    await waitFor(() => expect(dito()).toBe(''))
    screen.getByText('Nenhum grupo.')
    screen.getByText('0')
  },
)

test('a função que falhou conta, e a que recusou já respondeu; o que o papel não recebe também não é falha', async () => {
  // The closure reads this variable at call time, so assigning CAIU later changes what the same
  // funcao rejects with.
  let resposta: Error = recusa('Falta o certificado.')
  const lido = vi.fn()
  const funcao = () => lido(useLeitura('x', () => Promise.reject(resposta)).atual?.erro)
  abrirTela(funcao)
  // Waits until the hook has reported the error; an empty strip before that would only show that
  // nothing had arrived yet.
  await waitFor(() => expect(lido).toHaveBeenLastCalledWith(resposta))
  expect(dito()).toBe('')
  cleanup()
  resposta = CAIU
  abrirTela(funcao)
  await screen.findByText('Ler de novo')
  cleanup()

  const semDireito = new ErroDaNuvem('permission-denied', 'Sem acesso.')
  abrirTela(() => lido(useDoc('grupos', 'um').erro), semDireito)
  await waitFor(() => expect(lido).toHaveBeenLastCalledWith(semDireito))
  expect(dito()).toBe('')
})

test('a leitura que passa de três segundos diz que a tela ainda pode mudar', async () => {
  abrirTela(LEITURAS['uma coleção'])
  expect(dito()).toBe('')
  await waitFor(() => expect(dito()).toContain('Ainda estou lendo'))
})

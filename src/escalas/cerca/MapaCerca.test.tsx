// @vitest-environment happy-dom
import { cleanup, fireEvent, render, waitFor } from '@testing-library/react'
import { afterEach, expect, type Mock, test, vi } from 'vitest'
import { resultadoDaPosicao } from '@/data/endereco/geocodeGoogle'
import { MapaCerca } from './MapaCerca'

// Both functions become mocks that give undefined, so a test finds an address only after setting a
// resolved value, as the first one does.
vi.mock('@/data/endereco/geocodeGoogle', () => ({ geocodificarEndereco: vi.fn(), resultadoDaPosicao: vi.fn() }))

afterEach(cleanup)

/** O mapa abre depois da biblioteca: clica até ele responder. */
const clicarAteMudar = (aoMudar: Mock) =>
  waitFor(() => {
    // The container can exist before the click listener does, so waitFor repeats the click while
    // the expectation below still throws.
    fireEvent.click(document.querySelector('.leaflet-container') ?? document.body)
    expect(aoMudar).toHaveBeenCalled()
  })

test('o primeiro clique põe uma cerca de 100 m que não bloqueia, e pergunta o endereço', async () => {
  vi.mocked(resultadoDaPosicao).mockResolvedValue({ endereco: 'Rua A, 5 - Centro, Bauru - SP' })
  const aoMudar = vi.fn()
  const aoAcharEndereco = vi.fn()
  render(<MapaCerca aoMudar={aoMudar} aoAcharEndereco={aoAcharEndereco} />)
  await clicarAteMudar(aoMudar)
  // Without cerca or ponto the map opens on BRASIL; closeTo with one digit accepts a difference
  // under 0.05 degree.
  expect(aoMudar).toHaveBeenCalledWith({
    lat: expect.closeTo(-14.24, 1),
    lng: expect.closeTo(-51.92, 1),
    raioM: 100,
    bloquearFora: false,
  })
  // The address arrives through a promise, after aoMudar has already been called, so it needs its
  // own wait.
  await waitFor(() => expect(aoAcharEndereco).toHaveBeenCalled())
  expect(aoAcharEndereco.mock.calls[0]?.[0]).toMatchObject({ logradouro: 'Rua A', municipio: 'Bauru', origem: 'mapa' })
})

test('o clique só muda o centro de uma cerca que já existe', async () => {
  const aoMudar = vi.fn()
  render(<MapaCerca cerca={{ lat: -22.97, lng: -43.18, raioM: 250, bloquearFora: true }} aoMudar={aoMudar} />)
  await clicarAteMudar(aoMudar)
  expect(aoMudar).toHaveBeenCalledWith(expect.objectContaining({ raioM: 250, bloquearFora: true }))
})

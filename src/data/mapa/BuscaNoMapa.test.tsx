// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { geocodificarEndereco } from '../endereco/geocodeGoogle'
import { BuscaNoMapa } from './BuscaNoMapa'

// Vitest hoists this call above the imports, so the component's search gets the stub and no test
// reaches the network.
vi.mock('../endereco/geocodeGoogle', () => ({ geocodificarEndereco: vi.fn() }))

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

const apertar = (nome: string) => fireEvent.click(screen.getByRole('button', { name: nome }))

test('quem escolhe na lista uma rua sem o número que pediu sabe que o ponto não é o da casa', async () => {
  // With numeroConfere false and the number 500 in the suggestion, escolher has to warn, whichever
  // street is clicked.
  const semNumero = { lat: -22.9, lng: -43.2, temNumero: false, numeroConfere: false, partes: null }
  const resultados = ['Rua A, Centro', 'Rua A, Bangu'].map(label => ({ ...semNumero, label }))
  vi.mocked(geocodificarEndereco).mockResolvedValue({ resultados })
  const aoEscolher = vi.fn()
  render(<BuscaNoMapa sugestao="Rua A, 500" aoEscolher={aoEscolher} aoLocalizar={vi.fn()} />)
  apertar('Buscar')
  // The options exist only once the mocked promise has resolved, hence findByRole, which waits,
  // rather than getByRole.
  fireEvent.click(await screen.findByRole('button', { name: 'Rua A, Bangu' }))
  expect(aoEscolher).toHaveBeenCalledExactlyOnceWith(resultados[1])
  expect(screen.getByRole('status').textContent).toContain('não conhece o número 500')
})

// An accuracy of 3200 metres must be reported as 3,2 km, rounded into kilometres with a decimal
// comma.
test.each([
  [3_200, 'erro de 3,2 km'],
  [12, ''],
])('"Onde estou" com %i metros de erro diz que o lugar é por alto', async (accuracy, aviso) => {
  const coords = { latitude: -22.9, longitude: -43.2, accuracy }
  const getCurrentPosition = (responder: (posicao: object) => void) => responder({ coords })
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition } })
  const aoLocalizar = vi.fn()
  render(<BuscaNoMapa aoEscolher={vi.fn()} aoLocalizar={aoLocalizar} />)
  apertar('Onde estou')
  // The callback runs after the await inside pedir, so it has not happened yet when the click
  // returns. The notice is set in that same callback, which is why it can be read right
  // afterwards.
  await vi.waitFor(() => expect(aoLocalizar).toHaveBeenCalledOnce())
  expect(screen.getByRole('status').textContent).toContain(aviso)
})

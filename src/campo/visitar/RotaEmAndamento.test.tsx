// @vitest-environment happy-dom
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { lerExecucaoVisita, lerRotaDeVisita } from './leitura'
import { RotaEmAndamento } from './RotaEmAndamento'

/**
 * Signing in comes first: the banco written to further down belongs to the server it returns.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Admin')

const NO_POSTO = { latitude: 0.1, longitude: 0.1, accuracy: 5 }
/**
 * Read by the fake GPS at the moment of each call, so a test must change it before rendering.
 */
let coords = NO_POSTO
const gps = {
  // Answers at once, before returning its id, and never again: each render works with a single
  // reading.
  watchPosition: (achou: (posicao: object) => void) => {
    achou({ coords, timestamp: Date.now() })
    return 1
  },
  getCurrentPosition: (achou: (posicao: object) => void) => achou({ coords, timestamp: Date.now() }),
  clearWatch() {},
}
Object.defineProperty(navigator, 'geolocation', { value: gps, configurable: true })

const rota = lerRotaDeVisita({
  id: 'r1',
  paradas: [{ postoId: 'a', postoNome: 'Portaria', lat: 0.1, lng: 0.1, raioM: 100, ordem: 1, clienteId: 'c1' }],
})
const checklist = { modeloId: 'm1', nome: 'Checklist da portaria' }
/**
 * The visit has an arrival and no exit, so it counts as under way, and it carries its own copy of
 * the checklist reference, m1, whatever the route says.
 */
const execucao = lerExecucaoVisita({
  id: 'v',
  rotaId: 'r1',
  status: 'em_andamento',
  visitas: [{ postoId: 'a', chegadaEm: new Date().toISOString(), saidaEm: null, obrigacoes: [], checklist }],
})

// Same id and status as the execucao passed in the props, so the server also knows this route as
// running.
await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/visitas_execucoes/v`, { status: 'em_andamento' })

/**
 * With lendo true the models are empty and still loading; with false they have arrived. The tree
 * has the same shape both ways, so a rerender keeps the component's state. modeloId changes the
 * route and the list, never the visit, which stays on m1.
 */
const naRua = (lendo: boolean, modeloId = 'm1') => (
  <MemoryRouter>
    <ContextoDeQuemEntrou value={{ ator: null, orgId: 'alfa' } as ContextoDaPagina}>
      <ProvedorDeAvisos>
        <RotaEmAndamento
          execucao={execucao}
          rota={{ ...rota, checklistId: modeloId }}
          veiculos={[]}
          modelos={lendo ? [] : [{ id: modeloId, nome: `Modelo ${modeloId}`, itens: [] }]}
          leituraDosModelos={{ carregando: lendo, erro: null }}
          aoVincularCarro={() => {}}
          aoVoltar={() => {}}
        />
      </ProvedorDeAvisos>
    </ContextoDeQuemEntrou>
  </MemoryRouter>
)

// The position goes back to the post's own point, so a distance set by one test does not leak into
// the next.
afterEach(() => {
  cleanup()
  coords = NO_POSTO
})

// The fence has a radius of 100 m and both readings fall outside it. At 310 m with 700 m of
// uncertainty the person may still be inside, so the work goes on; at 140 m with 6 m of
// uncertainty there is no such doubt, and the step is blocked.
test.each([
  ['só com uma antena, a 310 m, faz os passos do posto', 310, 700, true],
  ['com uma leitura boa à porta, é chamado de volta', 140, 6, false],
])('quem está em visita, %s', async (_, metros, accuracy, pode) => {
  // Dividing by 111_195 turns metres into degrees of latitude: 310 m is about 0.0028 degrees north
  // of the post.
  coords = { ...NO_POSTO, latitude: 0.1 + metros / 111_195, accuracy }
  render(naRua(false))
  const passo = await screen.findByRole('button', { name: /Checklist da portaria/ })
  await waitFor(() => expect(passo).toHaveProperty('disabled', !pode))
  expect(screen.queryAllByText(/^Volte para dentro da cerca/)).toHaveLength(pode ? 0 : 1)
})

test('o checklist que chega depois não tira da frente o que se abriu enquanto isso', async () => {
  const { rerender } = render(naRua(true))
  const passo = await screen.findByRole('button', { name: /Checklist da portaria/ })
  // The button's disabled state is how the test sees the checklist waiting: busy while the models
  // load, free once they have been dealt with.
  const espera = (sim: boolean) => waitFor(() => expect(passo).toHaveProperty('disabled', sim))
  await espera(false)
  fireEvent.click(passo)
  await espera(true)
  fireEvent.click(screen.getByRole('button', { name: 'Encerrar a rota' }))
  const pedido = await screen.findByRole('dialog')
  rerender(naRua(false))
  await espera(false)
  // Had the checklist taken over, the whole page would have been replaced and this dialog removed
  // from the document.
  expect(pedido.isConnected).toBe(true)
})

// The visit points to m1, but only m2 exists and the route names it, so the search must fall back
// to the route's model.
test('trocado o checklist da rota a meio dela, e apagado o de antes, faz-se o novo', async () => {
  render(naRua(false, 'm2'))
  fireEvent.click(await screen.findByRole('button', { name: /Checklist da portaria/ }))
  expect(await screen.findByText('Modelo m2')).toBeDefined()
})

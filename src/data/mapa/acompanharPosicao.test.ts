/*
 * Checks which sentence acompanharPosicao gives for each way the position can fail, in the browser
 * and in the installed application. The tests stub the globals underneath, so the real error
 * translation is exercised.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { acompanharPosicao } from './acompanharPosicao'

const TEXTOS = { titulo: 'Ronda', mensagem: 'Em andamento' }

afterEach(() => {
  vi.unstubAllGlobals()
})

/**
 * Works without waiting because the stubs fail during the call itself. Returning the arguments of
 * all calls flattened also proves that a failure is told just once.
 */
const falhaDe = () => {
  const aoFalhar = vi.fn()
  acompanharPosicao(TEXTOS, () => {}, aoFalhar)
  return aoFalhar.mock.calls.flat()
}

// These are the Geolocation API codes: 1 is permission denied, 2 position unavailable and 3
// timeout.
test.each([
  [1, 'Permita a LOCALIZAÇÃO para a ronda funcionar.'],
  [2, 'Sem sinal de GPS no momento...'],
  [3, 'Sem sinal de GPS no momento...'],
])('no navegador, o erro %i chega como "%s"', (code, frase) => {
  vi.stubGlobal('navigator', {
    geolocation: { watchPosition: (_: unknown, falhou: (e: object) => void) => falhou({ code }) },
  })
  expect(falhaDe()).toEqual([frase])
})

test('um aparelho sem GPS diz isso', () => {
  vi.stubGlobal('navigator', {})
  expect(falhaDe()).toEqual(['Este aparelho não tem GPS disponível.'])
})

test('no aplicativo, sem permissão para o segundo plano, abrem-se os ajustes; se o GPS não liga, também se diz', () => {
  const abrirAjustes = vi.fn(async () => {})
  const vigiarPosicao = vi.fn((_: object, _aoLer: unknown, falhou: (e: Error) => void) => {
    falhou(Object.assign(new Error(), { code: 'NOT_AUTHORIZED' }))
    return () => {}
  })
  vi.stubGlobal('ponteDoAplicativo', { vigiarPosicao, abrirAjustes })
  expect(falhaDe()).toEqual([
    'Permita a localização "o tempo todo" nas configurações para a ronda seguir em segundo plano.',
  ])
  expect(abrirAjustes).toHaveBeenCalledOnce()
  // The 3 is the default distanceFilter, since falhaDe passes no options.
  expect(vigiarPosicao.mock.calls[0]?.[0]).toEqual({ ...TEXTOS, distanciaM: 3 })

  // Here starting the watch throws instead of reporting through the callback, which exercises the
  // catch branch.
  vigiarPosicao.mockImplementation(() => {
    throw new Error('sem serviço')
  })
  expect(falhaDe()).toEqual(['Falha ao iniciar o GPS em segundo plano.'])
})

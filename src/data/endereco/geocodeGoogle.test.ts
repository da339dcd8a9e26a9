import { ErroDaNuvem } from '@nuvem/comum/erros'
import { expect, test, vi } from 'vitest'
import { criarGeocodificador, PAUSA_DO_GEOCODIFICADOR_MS } from './geocodeGoogle'

const comRelogio = (chamar: Parameters<typeof criarGeocodificador>[0]) => {
  // It starts well above zero because the geocoder uses 0 to mean "no refusal yet".
  const relogio = { agora: 1_000_000 }
  return { relogio, ...criarGeocodificador(chamar, () => relogio.agora) }
}

test('sem cota, o servidor só é chamado de novo dez minutos depois', async () => {
  const chamar = vi.fn(() => Promise.reject(new ErroDaNuvem('resource-exhausted', 'Acabou a cota.')))
  const { relogio, geocodificarEndereco, enderecoDaPosicao } = comRelogio(chamar)
  expect(await geocodificarEndereco('Rua Augusta 500', '500')).toBeNull()
  // One millisecond before the end the pause still holds, and it also covers a different function
  // from the one that was refused.
  relogio.agora += PAUSA_DO_GEOCODIFICADOR_MS - 1
  expect(await enderecoDaPosicao(-23, -46)).toBeNull()
  expect(chamar).toHaveBeenCalledTimes(1)
  // At exactly the full length the pause is over and the server is called again.
  relogio.agora += 1
  await enderecoDaPosicao(-23, -46)
  expect(chamar).toHaveBeenCalledTimes(2)
})

test('uma falha passageira não cala as próximas chamadas', async () => {
  // "unavailable" is not among the codes that pause, so the second call goes through.
  const chamar = vi
    .fn()
    .mockRejectedValueOnce(new ErroDaNuvem('unavailable', 'Sem rede.'))
    .mockResolvedValue({ resultados: [{ endereco: 'Rua Augusta, 500' }] })
  const { enderecoDaPosicao } = comRelogio(chamar)
  expect(await enderecoDaPosicao(-23, -46)).toBeNull()
  expect(await enderecoDaPosicao(-23, -46)).toBe('Rua Augusta, 500')
})

test('de muitas posições, as que demoram ficam sem nome e as que passam do máximo ficam de fora', async () => {
  // The position with latitude 1 never gets an answer; only the 20 ms limit ends its wait.
  const { enderecosDasPosicoes } = comRelogio(pedido =>
    'lat' in pedido && pedido.lat === 1
      ? new Promise(() => {})
      : Promise.resolve({ resultados: [{ endereco: 'Rua Augusta' }] }),
  )
  // Fifty positions against the default maximum of 40.
  const posicoes = Array.from({ length: 50 }, (_, lat) => ({ lat, lng: 0 }))
  const nomeadas = await enderecosDasPosicoes(posicoes, { tetoPorConsultaMs: 20 })
  expect(nomeadas).toHaveLength(40)
  // The slow one keeps its place in the list with a null address.
  expect(nomeadas.slice(0, 3).map(p => p.endereco)).toEqual(['Rua Augusta', null, 'Rua Augusta'])
})

/*
 * Pins down how a typed line is split into fields, how a postal code fills the gaps, and how
 * street map items are ranked and converted. `fetch` is stubbed only where the postal code is
 * looked up; the rest are pure functions checked on their return values.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { buscarCep, juntarComCep, lerEnderecoDigitado, parametrosDaBusca, resultadosDaBusca } from './endereco'

afterEach(() => vi.unstubAllGlobals())

// The rows set apart look-alikes: in "Rua 15" the number belongs to the name, while "Rua 15, 15"
// also has a house number. A lone part after the street is read as the city, which is why "Centro"
// and "Consolação" sometimes land in `cidade`. Apartment details are dropped, and absent fields
// must not appear with a value.
test.each([
  [
    'Av. Central, 1000, Boa Vista, Recife - PE, 00000-000',
    { rua: 'Av. Central', numero: '1000', bairro: 'Boa Vista', cidade: 'Recife', uf: 'PE', cep: '00000-000' },
  ],
  ['Rua 25 de Março 300 Centro', { rua: 'Rua 25 de Março', numero: '300', cidade: 'Centro' }],
  ['Rua Augusta 500', { rua: 'Rua Augusta', numero: '500' }],
  ['Rua 15', { rua: 'Rua 15' }],
  ['Rua 15, 15, Centro, Bauru', { rua: 'Rua 15', numero: '15', bairro: 'Centro', cidade: 'Bauru' }],
  [
    'Rua Augusta, 500 - apto 12, Consolação, Recife/PE',
    { rua: 'Rua Augusta', numero: '500', bairro: 'Consolação', cidade: 'Recife', uf: 'PE' },
  ],
  ['Rua Augusta nº 1500 - Consolação', { rua: 'Rua Augusta', numero: '1500', cidade: 'Consolação' }],
  [
    'Rua Augusta, 500-Consolação, São Paulo',
    { rua: 'Rua Augusta', numero: '500', bairro: 'Consolação', cidade: 'São Paulo' },
  ],
  ['Rua São José n. 12, Aparecida, sp', { rua: 'Rua São José', numero: '12', cidade: 'Aparecida', uf: 'SP' }],
  ['  01310100 ', { rua: '', cep: '01310-100' }],
  ['   ', { rua: '' }],
])('lê "%s"', (texto, endereco) => expect(lerEnderecoDigitado(texto)).toEqual(endereco))

test('o CEP completa o que falta e não troca o que foi escrito', () => {
  const resposta = { logradouro: 'Avenida Paulista', bairro: 'Bela Vista', localidade: 'São Paulo', uf: 'SP' }
  expect(juntarComCep({ rua: '', cep: '01310-100' }, resposta)).toEqual({
    rua: 'Avenida Paulista',
    bairro: 'Bela Vista',
    cidade: 'São Paulo',
    uf: 'SP',
    cep: '01310-100',
  })
  // The typed neighbourhood wins although the postal code names another.
  expect(juntarComCep({ rua: 'Av. Paulista', bairro: 'Centro' }, resposta)).toMatchObject({ bairro: 'Centro' })
  // A reply marked with `erro` is ignored whole, including the state it carries.
  expect(juntarComCep({ rua: '' }, { erro: true, uf: 'SP' })).toEqual({ rua: '' })
})

test('um CEP que não existe, ou um serviço fora do ar, é nulo', async () => {
  // The reply has a success status and `erro` as a string, so only reading the body reveals that
  // the code does not exist.
  const pedir = vi.fn(async () => Response.json({ erro: 'true' }))
  vi.stubGlobal('fetch', pedir)
  // Seven digits are turned down before any request is made.
  expect(await buscarCep('0131010')).toBeNull()
  expect(pedir).not.toHaveBeenCalled()
  // Dots and dashes are stripped first, leaving eight digits, so this one does reach the service.
  expect(await buscarCep('99.999-999')).toBeNull()
  pedir.mockRejectedValue(new TypeError('sem rede'))
  expect(await buscarCep('01310100')).toBeNull()
})

test('no mapa de ruas, o número pedido vem primeiro e a ordem da fonte se mantém', () => {
  // Coordinates come as text with eight decimals, to show both the conversion and the rounding to
  // six.
  const item = (display_name: string, house_number?: string) => ({
    display_name,
    lat: '-23.56141234',
    lon: '-46.65588888',
    address: { house_number, town: 'Bauru', 'ISO3166-2-lvl4': 'BR-SP' },
  })
  // "50 0" matches "500" because only digits are compared. The scores are 3 for c, 1 for b and 0
  // for a and d, which keep their order.
  const achados = resultadosDaBusca([item('a'), item('b', '12'), item('c', '50 0'), item('d')], '500')
  expect(achados.map(r => r.label)).toEqual(['c', 'b', 'a', 'd'])
  // `logradouro` is empty because the item has no `road`, and "BR-SP" is cut to "SP".
  expect(achados[0]).toMatchObject({
    lat: -23.561412,
    lng: -46.655889,
    temNumero: true,
    numeroConfere: true,
    partes: { municipio: 'Bauru', uf: 'SP', logradouro: '' },
  })
})

test('a busca estruturada põe o número antes da rua', () => {
  // City and postal code were not given, so their keys must be absent rather than empty.
  expect(parametrosDaBusca({ rua: 'Rua Augusta', numero: '500', uf: 'SP' })).toEqual({
    street: '500 Rua Augusta',
    state: 'SP',
    countrycodes: 'br',
    format: 'json',
    addressdetails: '1',
    limit: '6',
  })
  // A city alone is not enough for a structured query.
  expect(parametrosDaBusca({ rua: '', cidade: 'Recife' })).toBeNull()
})

/*
 * Exercises the whole address search with the server geocoder mocked and `fetch` stubbed. Each
 * test queues the replies in the order the search will ask for them, then checks the answer and,
 * where it matters, which requests were made. The parsing and ranking underneath are the real
 * ones.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { buscaEndereco } from './buscaEndereco'
import { geocodificarEndereco } from './geocodeGoogle'

// By default the geocoder finds nothing, so a search goes on to the street map unless a test says
// otherwise.
vi.mock('./geocodeGoogle', () => ({ geocodificarEndereco: vi.fn(async () => null) }))

const item = (display_name: string, house_number?: string) => ({
  display_name,
  lat: '-23.5',
  lon: '-46.6',
  address: { house_number },
})

/** Responde a cada pedido com a próxima lista e devolve os endereços pedidos. */
function servir(...respostas: unknown[]): URL[] {
  const pedidos: URL[] = []
  // Once the queue is empty each further request gets an empty list, which the street map search
  // reads as "nothing found".
  vi.stubGlobal('fetch', async (endereco: string) => {
    pedidos.push(new URL(endereco))
    return Response.json(respostas.shift() ?? [])
  })
  return pedidos
}

// A resolved value set in one test would outlive it, since undoing the global stubs does not touch
// this mock.
beforeEach(() => vi.mocked(geocodificarEndereco).mockResolvedValue(null))
afterEach(() => vi.unstubAllGlobals())

test('o geocodificador do sistema responde antes do mapa de ruas', async () => {
  const pedidos = servir()
  const achado = { label: 'a', lat: 1, lng: 2, temNumero: true, numeroConfere: true, partes: null }
  // With two results the count alone would ask for a choice; `automatico` comes from the first one
  // matching the number.
  vi.mocked(geocodificarEndereco).mockResolvedValue({ resultados: [achado, { ...achado, numeroConfere: false }] })
  expect(await buscaEndereco(' Rua Augusta 500 ')).toMatchObject({
    fonte: 'google',
    automatico: true,
    numeroPedido: '500',
  })
  expect(geocodificarEndereco).toHaveBeenCalledWith('Rua Augusta 500', '500')
  expect(pedidos).toHaveLength(0)
})

test('um CEP sozinho vira endereço e a busca segue com ele', async () => {
  // Replies in order: the postal code, the structured search, then the free-text search. The
  // second has no house number, so the third is made and replaces it.
  const pedidos = servir(
    { logradouro: 'Rua Augusta', bairro: 'Consolação', localidade: 'São Paulo', uf: 'SP' },
    [item('sem número')],
    [item('com número', '12')],
  )
  expect(await buscaEndereco('01305-000')).toMatchObject({
    fonte: 'osm',
    resultados: [{ label: 'com número' }],
    bairroUsado: 'Consolação',
    automatico: true,
  })
  // The postal code request carries neither `street` nor `q`, hence the null.
  expect(pedidos.map(p => p.searchParams.get('street') ?? p.searchParams.get('q'))).toEqual([
    null,
    'Rua Augusta',
    'Rua Augusta, Consolação, São Paulo, SP',
  ])
})

// These addresses have no neighbourhood or city, so one non-empty reply settles the search without
// a second query.
test.each([
  ['um resultado com outro número pede escolha', 'Rua Augusta 500', [item('a', '12')], false],
  ['um resultado sem número pedido serve', 'Rua Augusta', [item('a')], true],
  ['dois resultados pedem escolha', 'Rua Augusta', [item('a'), item('b')], false],
])('%s', async (_, texto, itens, automatico) => {
  servir(itens)
  expect((await buscaEndereco(texto)).automatico).toBe(automatico)
})

test('sem achar, três pedidos no máximo e uma frase que diz o que fazer', async () => {
  // The three are the structured query, the one by street and neighbourhood, and the text as
  // typed; with no postal code, none is spent on that.
  const pedidos = servir()
  const resposta = await buscaEndereco('Rua Augusta, 500, Consolação, São Paulo')
  expect(resposta.erro).toBe('Endereço não encontrado — tente incluir bairro, cidade e UF (ou o CEP).')
  expect(pedidos).toHaveLength(3)
})

test('texto vazio e internet fora têm cada um a sua frase', async () => {
  // Blank text returns before any request, so the broken network shows only in the second search.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('sem rede')))
  expect((await buscaEndereco('  ')).erro).toBe('Digite um endereço.')
  expect((await buscaEndereco('Rua Augusta')).erro).toBe('Falha na busca — verifique a internet.')
})

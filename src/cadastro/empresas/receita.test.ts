/*
 * Exercises the CNPJ lookup from raw answers to final result. The reader tests feed sample objects
 * straight to the two parsing functions, while the lookup tests send real HTTP requests to a local
 * server that plays both databases. Each lookup first registers its answers by path in respostas,
 * and the server notes each request in pedidos, so a test can also check what was not asked. The
 * cached case must use its own first request, which is why the other lookups skip the cache.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { type Buscar, consultarCnpj, lerFichaDaPrimeiraBase, lerFichaDaSegundaBase } from './receita'
import { capitalizarSeMaiusculas, textoLimpo } from './textoDeFora'

/**
 * Both numbers have valid check digits, so a refusal caused by OUTRO comes from the mismatch with
 * the number asked for.
 */
const CNPJ = '11222333000181'
const OUTRO = '00000000000191'

/**
 * Carries the defects the reader has to repair: a postal code without its leading zero, a
 * zero-width character and a tag in the trade name, capitals throughout and a lower-case state.
 */
const daPrimeira = {
  cnpj: CNPJ,
  razao_social: 'ATALAIA DO PORTO VIGILANCIA LTDA',
  nome_fantasia: 'ATALAIA\u200b  <b>VIGILANCIA',
  situacao_cadastral: 2,
  descricao_situacao_cadastral: 'ATIVA',
  data_situacao_cadastral: '2012-05-03',
  identificador_matriz_filial: 1,
  descricao_tipo_de_logradouro: 'RUA',
  logradouro: 'DAS FLORES',
  numero: 's/n.',
  complemento: 'SALA 2',
  bairro: 'SAO CRISTOVAO',
  municipio: 'RIO DE JANEIRO',
  uf: 'rj',
  codigo_municipio_ibge: 3304557,
  cep: '1310100',
  ddd_telefone_1: '2133334444',
  email: 'Contato@Example.com',
  cnae_fiscal: 8011101,
  cnae_fiscal_descricao: 'Atividades de vigilância e segurança privada',
  codigo_natureza_juridica: 2062,
  natureza_juridica: 'Sociedade Empresária Limitada',
  data_inicio_atividade: '2012-05-03',
  opcao_pelo_simples: false,
  opcao_pelo_mei: null,
}

/**
 * The same kind of data nested in objects and lists, with a house number of zeros, a null
 * complement, an e-mail without @ and an activity code one digit short.
 */
const daSegunda = {
  updated: '2024-06-01T03:00:00.000Z',
  taxId: CNPJ,
  alias: 'Atalaia',
  founded: '2012-05-03',
  head: false,
  company: {
    name: 'ATALAIA DO PORTO VIGILANCIA LTDA',
    nature: { id: 2062, text: 'Sociedade Empresária Limitada' },
    simples: { optant: true },
    simei: { optant: false },
  },
  statusDate: '2019-01-10',
  status: { id: 8, text: 'Baixada' },
  address: {
    municipality: 3550308,
    street: 'Avenida Paulista',
    number: '000',
    details: null,
    district: 'Bela Vista',
    city: 'São Paulo',
    state: 'SP',
    zip: '01310100',
  },
  phones: [{ area: '11', number: '33334444' }],
  emails: [{ address: 'sem arroba' }],
  mainActivity: { id: 111301, text: 'Cultivo de arroz' },
}

// The number asked for is punctuated while the answer has bare digits, so this also covers the
// comparison after cleaning.
test('a primeira base vira ficha, com o texto limpo e os zeros que ela perde', () => {
  expect(lerFichaDaPrimeiraBase(daPrimeira, '11.222.333/0001-81')).toMatchObject({
    cnpj: CNPJ,
    nomeFantasia: 'ATALAIA b VIGILANCIA',
    situacao: 'ativa',
    matriz: true,
    endereco: {
      cep: '01310100',
      logradouro: 'Rua das Flores',
      numero: 'S/N',
      complemento: 'Sala 2',
      bairro: 'Sao Cristovao',
      municipio: 'Rio de Janeiro',
      uf: 'RJ',
      ibge: '3304557',
    },
    email: 'contato@example.com',
    simples: false,
    mei: null,
  })
  // Here the street already begins with its type in another case; the result must not become "RUA
  // Rua das Flores".
  const comTipo = { ...daPrimeira, logradouro: 'Rua das Flores' }
  expect(lerFichaDaPrimeiraBase(comTipo, CNPJ)?.endereco.logradouro).toBe('Rua das Flores')
})

// The final values show the repairs: '000' becomes S/N, 111301 regains its zero as 0111301, and
// the update time is cut to its day.
test('a segunda base vira a mesma ficha', () => {
  expect(lerFichaDaSegundaBase(daSegunda, CNPJ)).toMatchObject({
    situacao: 'baixada',
    situacaoDesde: '2019-01-10',
    matriz: false,
    endereco: { logradouro: 'Avenida Paulista', numero: 'S/N', complemento: '', ibge: '3550308' },
    telefone: '1133334444',
    email: '',
    cnae: { codigo: '0111301', descricao: 'Cultivo de arroz' },
    simples: true,
    mei: false,
    baseDe: '2024-06-01',
  })
})

// Each row breaks acceptance in its own way: another number, a name that is blank once cleaned,
// and a bare string with no fields to read.
test.each([
  ['de outro CNPJ', { ...daPrimeira, cnpj: OUTRO }],
  ['sem razão social', { ...daPrimeira, razao_social: ' ' }],
  ['que não é um objeto', 'erro interno'],
])('recusa a resposta %s', (_, resposta) => expect(lerFichaDaPrimeiraBase(resposta, CNPJ)).toBeNull())

// Connecting words go to lower case except at the start, as in "Da Paz". Text already in mixed
// case comes back unchanged.
test.each([
  ['RUA DA CONSOLACAO', 'Rua da Consolacao'],
  ['AV BRASIL KM 10', 'Av Brasil km 10'],
  ['QD 5 LT 3', 'QD 5 LT 3'],
  ['DA PAZ', 'Da Paz'],
  ['Rua das Flores', 'Rua das Flores'],
])('"%s" se escreve "%s"', (texto, escrito) => expect(capitalizarSeMaiusculas(texto)).toBe(escrito))

// The direction-override character and the line break don't survive, and the last result is
// exactly four characters long, trailing space included.
test('o que não é texto nem número não entra no formulário', () => {
  expect([textoLimpo({ a: 1 }), textoLimpo(true), textoLimpo(12), textoLimpo('a\u202eb\n c', 4)]).toEqual([
    '',
    '',
    '12',
    'a b ',
  ])
})

/**
 * The two strings stand for failures without a status: a request left open and a connection cut
 * before any answer.
 */
type RespostaDaBase = { status: number; corpo?: unknown } | 'não responde' | 'desliga'

/**
 * Keyed by path and not cleared between tests, so each lookup must set the paths it will reach.
 */
const respostas: Record<string, RespostaDaBase> = {}
const pedidos: string[] = []
/**
 * A path has to be registered before it is requested, because the handler reads its entry without
 * checking that it exists.
 */
const bases = createServer(({ url = '' }, saida) => {
  pedidos.push(url)
  const resposta = respostas[url]!
  if (resposta === 'desliga') saida.destroy()
  else if (resposta !== 'não responde') saida.writeHead(resposta.status).end(JSON.stringify(resposta.corpo ?? {}))
})

// Port 0 lets the system pick a free one. The number exists only after listening starts, hence the
// wait for the callback.
beforeAll(async () => {
  await new Promise<void>(pronto => bases.listen(0, '127.0.0.1', pronto))
})
// Cuts connections that are still open, so that close doesn't have to wait for them.
afterAll(() => {
  bases.closeAllConnections()
  bases.close()
})
// Restores the real timers even when the timeout test fails halfway, and empties the request log
// in place.
afterEach(() => {
  vi.useRealTimers()
  pedidos.length = 0
})

/**
 * Keeps the path, changes only the host and passes the options through; without the abort signal
 * among them, the timeout test would hang.
 */
const buscar: Buscar = (endereco, opcoes) => {
  const { port } = bases.address() as AddressInfo
  return fetch(`http://127.0.0.1:${port}${new URL(endereco).pathname}`, opcoes)
}

/**
 * semGuardar keeps a record found in one case from answering the next without a request.
 */
const consultar = (primeira: RespostaDaBase, segunda: RespostaDaBase) => {
  respostas[`/${CNPJ}`] = primeira
  respostas[`/office/${CNPJ}`] = segunda
  return consultarCnpj(CNPJ, { buscar, semGuardar: true })
}

// The rows fix how two outcomes combine: only two 404s mean the number doesn't exist, a later
// success makes up for an earlier failure, and the reason comes from the last base that failed
// with something other than 404.
test.each<[string, RespostaDaBase, RespostaDaBase, object]>([
  ['nenhuma das duas conhece', { status: 404 }, { status: 404 }, { tipo: 'nao-existe' }],
  [
    'a primeira está cheia e a segunda sabe',
    { status: 429 },
    { status: 200, corpo: daSegunda },
    { tipo: 'achou', dados: { fonte: 'CNPJá' } },
  ],
  [
    'a primeira responde por outro CNPJ',
    { status: 200, corpo: { ...daPrimeira, cnpj: OUTRO } },
    { status: 404 },
    { tipo: 'falhou', motivo: 'resposta inesperada (200)' },
  ],
  ['as duas estão cheias', { status: 429 }, { status: 429 }, { tipo: 'falhou', motivo: 'muitas consultas seguidas' }],
  ['a conexão cai', { status: 500 }, 'desliga', { tipo: 'falhou', motivo: 'sem conexão com a base da Receita' }],
])('quando %s', async (_, primeira, segunda, esperado) => {
  expect(await consultar(primeira, segunda)).toMatchObject(esperado)
})

test('uma base que não responde em seis segundos é deixada de lado', async () => {
  // Only the timeout functions are faked, so the network traffic with the local server still runs
  // for real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const resposta = consultar({ status: 404 }, 'não responde')
  // The second request must have arrived before the clock moves, since each base starts its own
  // six-second timer.
  await vi.waitFor(() => expect(pedidos).toHaveLength(2))
  await vi.advanceTimersByTimeAsync(6000)
  expect(await resposta).toEqual({ tipo: 'falhou', motivo: 'demorou demais' })
})

// The last digit, 0 instead of 1, makes the first number invalid. Afterwards the bare and the
// punctuated forms share one cache entry, so a single request is logged.
test('um CNPJ torto não sai da página, e o já achado não sai de novo', async () => {
  expect(await consultarCnpj('11.222.333/0001-80', { buscar })).toEqual({ tipo: 'invalido' })
  expect(pedidos).toEqual([])
  respostas[`/${CNPJ}`] = { status: 200, corpo: daPrimeira }
  await consultarCnpj(CNPJ, { buscar })
  expect(await consultarCnpj('11.222.333/0001-81', { buscar })).toMatchObject({ tipo: 'achou' })
  expect(pedidos).toEqual([`/${CNPJ}`])
})

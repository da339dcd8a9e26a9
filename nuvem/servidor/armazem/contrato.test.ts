import fc from 'fast-check'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { novoId } from '../../comum/caminhos'
import { type ConsultaCrua, type DocumentoCru, OPERADORES, responder } from '../../comum/consulta'
import type { Escrita, Gravacao } from '../../comum/escrita'
import type { DadosCrus } from '../../comum/valores'
import type { Armazem, Commit, IndicesDeclarados } from './porta'
import { abrirPostgres } from './postgres'
import { abrirPostgresDeTeste, type PostgresDeTeste } from './postgresDeTeste'
import { abrirSqlite } from './sqlite'

const FICHAS = 'orgs/acme/fichas'
const INDICES: IndicesDeclarados = {
  fichas: [['a'], ['a', 'b'], ['b', 'a'], ['c.d', 'a'], ['lista[]', 'b'], ['a', 'lista[]']],
}

const gravacao = (escritas: Escrita[], leituras?: Gravacao['leituras']): Gravacao => ({
  id: novoId(),
  escritas,
  ...(leituras && { leituras }),
})
const gravar = (caminho: string, dados: DadosCrus): Escrita => ({ op: 'gravar', caminho, dados })
const apagar = (caminho: string): Escrita => ({ op: 'apagar', caminho })
const tudo = (colecao: string): ConsultaCrua => ({ colecao, filtros: [], ordem: [] })
const lidos = (docs: { id: string; versao: number; texto: string }[]) =>
  docs.map(({ texto, ...resto }) => ({ ...resto, dados: JSON.parse(texto) }))
const ids = (docs: { id: string }[]) => docs.map(d => d.id)

// Poucos valores, e os difíceis: assim as consultas acham, empatam e caem nas bordas.
const escalar = fc.constantFrom<unknown>(
  ...[null, false, true, 0, -0, 1, -1, 0.5, 10, 9, 1e21, -1e-7, 5e-324, 2 ** 53, { $i: 0 }, { $i: -5 }, { $i: 1.7e12 }],
  ...[
    '',
    'a',
    'A',
    'ab',
    'a\u0000',
    'a\u0001',
    'a\u0002b',
    'é',
    '\ud7ff',
    '\ue000',
    '\uffff',
    '😀',
    '😀a',
    '\ud83d',
    '1',
  ],
  ...['x'.repeat(500), `${'x'.repeat(500)}y`, 'x'.repeat(340), `${'😀'.repeat(173)}a`, `${'😀'.repeat(180)}b`],
)
const valor = fc.oneof(
  { weight: 4, arbitrary: escalar },
  { weight: 1, arbitrary: fc.array(escalar, { maxLength: 3 }) },
  { weight: 1, arbitrary: fc.dictionary(fc.constantFrom('x', 'y', 'é'), escalar, { maxKeys: 2 }) },
)
const documento = fc.record(
  { a: valor, b: valor, c: fc.record({ d: escalar }), lista: fc.array(escalar, { maxLength: 4 }) },
  { requiredKeys: [] },
)
const id = fc.constantFrom('a', 'B', 'aa', 'z', 'é', '\ue000x', '😀', '😀b', '10', '9', 'toString', '\uffee', 'm', 'n')
const campo = fc.constantFrom('a', 'b', 'c', 'c.d', 'lista', '$id', 'toString', 'c.d.e')
const filtro = fc
  .tuple(campo, fc.constantFrom(...OPERADORES), valor, fc.array(valor, { maxLength: 4 }))
  .map(([c, operador, um, varios]): ConsultaCrua['filtros'][number] => {
    const emLista = operador === 'in' || operador === 'not-in' || operador === 'array-contains-any'
    return [c, operador, emLista ? varios : um]
  })
const consulta: fc.Arbitrary<ConsultaCrua> = fc
  .record({
    colecao: fc.constant(FICHAS),
    filtros: fc.array(filtro, { maxLength: 3 }),
    ordem: fc.array(fc.tuple(campo, fc.constantFrom('asc' as const, 'desc' as const)), { maxLength: 3 }),
    limite: fc.option(fc.integer({ min: 1, max: 6 }), { nil: undefined }),
    continua: fc.option(fc.record({ valores: fc.array(valor, { minLength: 3, maxLength: 3 }), id }), {
      nil: undefined,
    }),
  })
  .map(({ continua, ...c }) => ({
    ...c,
    depoisDe: continua && { valores: continua.valores.slice(0, c.ordem.length), id: continua.id },
  }))

let postgres: PostgresDeTeste
beforeAll(async () => {
  postgres = await abrirPostgresDeTeste()
}, 60_000)
afterAll(() => postgres?.parar())

interface Casa {
  abrir(indices?: IndicesDeclarados): Promise<Armazem>
}
const CASAS: Record<string, () => Promise<Casa>> = {
  SQLite: async () => ({ abrir: async indices => abrirSqlite({ arquivo: ':memory:', indices }) }),
  PostgreSQL: async () => {
    const url = await postgres.novoBanco()
    return { abrir: indices => abrirPostgres({ url, indices }) }
  },
}

describe.each(Object.keys(CASAS))('armazém em %s', nome => {
  let armazem: Armazem
  beforeAll(async () => {
    armazem = await (await CASAS[nome]!()).abrir(INDICES)
  })
  afterAll(() => armazem?.fechar())

  test('responde e conta como o avaliador, sejam quais forem os documentos e a consulta', async () => {
    const documentos = fc.dictionary(id, documento, { minKeys: 3, maxKeys: 12 })
    await fc.assert(
      fc.asyncProperty(documentos, fc.array(consulta, { minLength: 12, maxLength: 12 }), async (porId, consultas) => {
        const velhos = (await armazem.consultar(tudo(FICHAS))).docs.map(d => apagar(`${FICHAS}/${d.id}`))
        const novos = Object.entries(porId).map(([i, dados]) => gravar(`${FICHAS}/${i}`, dados))
        const { seqs } = await armazem.gravar(gravacao([...velhos, ...novos]))
        const docs: DocumentoCru[] = Object.entries(porId).map(([i, dados]) => ({
          id: i,
          versao: seqs.acme!,
          dados: JSON.parse(JSON.stringify(dados)),
        }))
        for (const c of consultas) {
          const esperados = responder(c, docs)
          expect(lidos((await armazem.consultar(c)).docs), JSON.stringify(c)).toEqual(esperados)
          expect(await armazem.contar(c), JSON.stringify(c)).toBe(esperados.length)
        }
      }),
      { numRuns: 60 },
    )
  }, 120_000)

  test('uma coleção folheada em páginas aparece inteira, uma vez', async () => {
    const colecao = 'orgs/folhas/fichas'
    const fichas = Array.from({ length: 40 }, (_, i) => gravar(`${colecao}/f${i}`, { a: 'igual', b: i % 4 }))
    await armazem.gravar(gravacao(fichas))
    for (const ordem of [
      [],
      [['b', 'desc']],
      [
        ['a', 'asc'],
        ['b', 'asc'],
      ],
    ] as ConsultaCrua['ordem'][]) {
      const inteira = ids((await armazem.consultar({ colecao, filtros: [], ordem })).docs)
      const folheada: string[] = []
      let depoisDe: ConsultaCrua['depoisDe']
      do {
        const { docs } = await armazem.consultar({ colecao, filtros: [], ordem, limite: 7, depoisDe })
        folheada.push(...ids(docs))
        const ultimo = lidos(docs).at(-1)
        depoisDe = ultimo && { valores: ordem.map(([c]) => ultimo.dados[c]), id: ultimo.id }
      } while (depoisDe)
      expect(folheada).toEqual(inteira)
      expect(folheada).toHaveLength(40)
    }
  })
})

/*
 * Holds two storage back ends, SQLite and PostgreSQL, to one contract. The shared block runs once
 * for each back end and takes the in-memory evaluator `responder` as the reference for random
 * documents and queries; worked cases then cover atomic writes, resends, change history and
 * listeners. After it, one test compares the two back ends directly, and the rest exercise what
 * belongs to one of them: file copies, restarts, several processes on one database. The PostgreSQL
 * server and the temporary folder are shared by all the tests and must exist before a bank is
 * opened. Inside the block the tests also share one open store, so they stay apart by writing
 * under different `orgs/...` names.
 */
import { copyFileSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import fc from 'fast-check'
import pg from 'pg'
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import { novoId } from '../../comum/caminhos'
import { type ConsultaCrua, type DocumentoCru, OPERADORES, responder } from '../../comum/consulta'
import type { Escrita, Gravacao } from '../../comum/escrita'
import type { DadosCrus } from '../../comum/valores'
import type { Armazem, Commit, IndicesDeclarados, OpcoesDaGravacao, Procurado } from './porta'
import { abrirPostgres } from './postgres'
import { abrirPostgresDeTeste, type PostgresDeTeste } from './postgresDeTeste'
import { abrirSqlite } from './sqlite'

const FICHAS = 'orgs/acme/fichas'
/**
 * Single, compound, reversed, nested and per-item (`lista[]`) indexes together, while the random
 * queries also use fields that no index here declares. Answers must be the same whichever way the
 * store reaches them.
 */
const INDICES: IndicesDeclarados = {
  fichas: [['a'], ['a', 'b'], ['b', 'a'], ['c.d', 'a'], ['lista[]', 'b'], ['a', 'lista[]']],
  postos: [['a']],
  '/postos': [['a']],
}

/**
 * Each call draws a new id, so two calls with equal contents are two writes. To test a resend,
 * keep the returned object and send that same one again.
 */
const gravacao = (escritas: Escrita[], leituras?: Gravacao['leituras']): Gravacao => ({
  id: novoId(),
  escritas,
  ...(leituras && { leituras }),
})
const gravar = (caminho: string, dados: DadosCrus): Escrita => ({ op: 'gravar', caminho, dados })
const apagar = (caminho: string): Escrita => ({ op: 'apagar', caminho })
const tudo = (colecao: string): ConsultaCrua => ({ colecao, filtros: [], ordem: [] })
/**
 * Stored documents come back as JSON text; parsing it allows comparison by value, without
 * depending on how the text was laid out.
 */
const lidos = (docs: { id: string; versao: number; texto: string }[]) =>
  docs.map(({ texto, ...resto }) => ({ ...resto, dados: JSON.parse(texto) }))
const ids = (docs: { id: string }[]) => docs.map(d => d.id)

// Poucos valores, e os difíceis: assim as consultas acham, empatam e caem nas bordas.
const escalar = fc.constantFrom<unknown>(
  null,
  false,
  true,
  0,
  -0,
  1,
  -1,
  0.5,
  10,
  9,
  1e21,
  -1e-7,
  5e-324,
  2 ** 53,
  { $i: 0 },
  { $i: -5 },
  { $i: 1.7e12 },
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
  'x'.repeat(500),
  `${'x'.repeat(500)}y`,
  'x'.repeat(340),
  `${'😀'.repeat(173)}a`,
  `${'😀'.repeat(180)}b`,
)
/**
 * Four draws in six are plain scalars, so equal values and ties stay frequent. The long texts sit
 * around the 350-unit limit of a stored key: 500 letters are cut, while 340 fit alone but not
 * beside a second long field in a compound key.
 */
const valor = fc.oneof(
  { weight: 4, arbitrary: escalar },
  { weight: 1, arbitrary: fc.array(escalar, { maxLength: 3 }) },
  { weight: 1, arbitrary: fc.dictionary(fc.constantFrom('x', 'y', 'é'), escalar, { maxKeys: 2 }) },
)
/**
 * No field is required, so documents also lack `a`, `b`, `c` or `lista`, and a missing value has
 * to sort and match the same way in the store as in the evaluator.
 */
const documento = fc.record(
  { a: valor, b: valor, c: fc.record({ d: escalar }), lista: fc.array(escalar, { maxLength: 4 }) },
  { requiredKeys: [] },
)
const id = fc.constantFrom('a', 'B', 'aa', 'z', 'é', '\ue000x', '😀', '😀b', '10', '9', 'toString', '\uffee', 'm', 'n')
const campo = fc.constantFrom('a', 'b', 'c', 'c.d', 'lista', '$id', 'toString', 'c.d.e')
/**
 * Shapes the operand to suit the operator: a pair for `not-between`, with null when the drawn list
 * is empty; a list, possibly empty, for the three list operators; a single value for the others.
 */
const filtro = fc
  .tuple(campo, fc.constantFrom(...OPERADORES), valor, fc.array(valor, { maxLength: 4 }))
  .map(([c, operador, um, varios]): ConsultaCrua['filtros'][number] => {
    if (operador === 'not-between') return [c, operador, [um, varios[0] ?? null]]
    const emLista = operador === 'in' || operador === 'not-in' || operador === 'array-contains-any'
    return [c, operador, emLista ? varios : um]
  })
/**
 * A cursor needs one value for each ordering field. Three are drawn because `ordem` has at most
 * three fields, then cut to its length: with one ordering field one value remains, with none only
 * the id.
 */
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
const pasta = mkdtempSync(join(tmpdir(), 'armazem-'))
beforeAll(async () => {
  postgres = await abrirPostgresDeTeste()
})
// The `?.` matters when the server failed to start: `postgres` is then still undefined, and a
// second error here would hide the first.
afterAll(async () => {
  rmSync(pasta, { recursive: true })
  await postgres?.parar()
})

/** Um banco novo, que se pode fechar e abrir outra vez. */
type Abrir = (indices?: IndicesDeclarados) => Promise<Armazem>
/**
 * Two steps on purpose: the outer call creates an empty bank, and the function it returns opens
 * that bank. Calling the inner one again reopens the same data, possibly with other indexes, which
 * the reopening tests depend on.
 */
const BANCOS: Record<string, () => Promise<Abrir>> = {
  SQLite: async () => {
    const arquivo = join(mkdtempSync(join(pasta, 'banco-')), 'dados.sqlite')
    return async indices => abrirSqlite({ arquivo, indices })
  },
  // `postgres` is read only when this runs. While the tests are being declared it has no value
  // yet, so the bank cannot be created any earlier than a hook or a test.
  PostgreSQL: async () => {
    const url = await postgres.novoBanco()
    return indices => abrirPostgres({ url, indices })
  },
}

describe.each(Object.keys(BANCOS))('armazém em %s', nome => {
  // Shared by the tests of this block. Commits are numbered per environment starting at 1, so an
  // expectation such as `versao: 1` holds only while no other test here writes under the same
  // `orgs/...` name.
  let armazem: Armazem
  beforeAll(async () => {
    armazem = await (await BANCOS[nome]!())(INDICES)
  })
  afterAll(() => armazem?.fechar())

  test('responde e conta como o avaliador, sejam quais forem os documentos e a consulta', async () => {
    const documentos = fc.dictionary(id, documento, { minKeys: 3, maxKeys: 12 })
    await fc.assert(
      fc.asyncProperty(documentos, fc.array(consulta, { minLength: 12, maxLength: 12 }), async (porId, consultas) => {
        // The documents of the previous round are deleted in the same write that brings the new
        // ones. Deletions go first, so an id present in both rounds ends up written, not deleted.
        const velhos = (await armazem.consultar(tudo(FICHAS))).docs.map(d => apagar(`${FICHAS}/${d.id}`))
        const novos = Object.entries(porId).map(([i, dados]) => gravar(`${FICHAS}/${i}`, dados))
        const { seqs } = await armazem.gravar(gravacao([...velhos, ...novos]))
        // The expected documents take the same trip through JSON as the stored ones: -0 becomes 0,
        // for instance, and `toEqual` tells the two apart. All share one version because they
        // entered in one commit.
        const docs: DocumentoCru[] = Object.entries(porId).map(([i, dados]) => ({
          id: i,
          versao: seqs.acme!,
          dados: JSON.parse(JSON.stringify(dados)),
        }))
        for (const c of consultas) {
          const esperados = responder(c, docs)
          expect(lidos((await armazem.consultar(c)).docs), JSON.stringify(c)).toEqual(esperados)
          // The count is compared with the full answer, so it too must respect `limite` and
          // `depoisDe`, not only the filters.
          expect(await armazem.contar(c), JSON.stringify(c)).toBe(esperados.length)
          // Checked in one direction only. The question carries just the filters, so an empty
          // answer proves nothing: the cursor may simply stand after the last matching document.
          const ambientes = await armazem.ambientesCom([{ colecao: 'fichas', filtros: c.filtros }])
          if (esperados.length) expect(ambientes, JSON.stringify(c)).toContain('acme')
        }
      }),
      { numRuns: 60 },
    )
  })

  test('uma pergunta só diz em que ambientes há o que se procura', async () => {
    // Gives p0 with a = 0 in norte, p1 with a = 1 in sul and p2 with a = 2 in the root collection,
    // whose environment is the empty name.
    const escritas = ['orgs/norte/postos', 'orgs/sul/postos', 'postos'].map((colecao, i) =>
      gravar(`${colecao}/p${i}`, { a: i }),
    )
    await armazem.gravar(gravacao([...escritas, gravar('orgs/sul/fila/g/espera/x', {})]))
    // Several things sought are joined by "or": in the last case sul comes from the queue and
    // norte from a = 0. With nothing sought, nothing is found.
    const casos: [achados: string[], ...Procurado[]][] = [
      [[]],
      [[], { colecao: 'outros' }],
      [['', 'norte', 'sul'], { colecao: 'postos' }],
      [['norte'], { colecao: 'postos', filtros: [['a', '<', 1]] }],
      [['', 'norte'], { colecao: 'postos', filtros: [['a', 'in', [0, 2, 5]]] }],
      [['sul'], { colecao: 'postos', filtros: [['$id', 'in', ['p1', 'p']]] }],
      [['norte', 'sul'], { colecao: 'fila/g/espera' }, { colecao: 'postos', filtros: [['a', '==', 0]] }],
    ]
    for (const [achados, ...procurados] of casos)
      expect([...(await armazem.ambientesCom(procurados))].sort(), JSON.stringify(procurados)).toEqual(achados)
  })

  // Both keys are longer than 350 and agree up to the cut, so the two values of the `in` lead to
  // the same range of the index. Walking it once per value must not return or count f0 and f1
  // twice.
  test('quem procura dois textos compridos que começam igual acha cada documento uma vez', async () => {
    const colecao = 'orgs/compridos/fichas'
    const textos = ['x'.repeat(500), `${'x'.repeat(500)}y`]
    await armazem.gravar(gravacao(textos.map((a, i) => gravar(`${colecao}/f${i}`, { a }))))
    const doisTextos: ConsultaCrua = { colecao, filtros: [['a', 'in', textos]], ordem: [] }
    expect(ids((await armazem.consultar(doisTextos)).docs)).toEqual(['f0', 'f1'])
    expect(await armazem.contar(doisTextos)).toBe(2)
  })

  test('uma coleção folheada em páginas aparece inteira, uma vez', async () => {
    const colecao = 'orgs/folhas/fichas'
    // `a` is equal in all 40 and `b` has only four values, ten documents for each. Pages of seven
    // therefore end in the middle of a tie, where only the id in the cursor tells what has already
    // been seen.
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
      // Stops at the first empty page, not at the first short one: five pages of seven, one of
      // five, then an empty one that leaves `ultimo` undefined.
      do {
        const { docs } = await armazem.consultar({ colecao, filtros: [], ordem, limite: 7, depoisDe })
        folheada.push(...ids(docs))
        const ultimo = lidos(docs).at(-1)
        // The cursor holds the last document's values in the order of `ordem`, then its id to
        // settle ties.
        depoisDe = ultimo && { valores: ordem.map(([c]) => ultimo.dados[c]), id: ultimo.id }
      } while (depoisDe)
      expect(folheada).toEqual(inteira)
      expect(folheada).toHaveLength(40)
    }
  })

  test('uma gravação entra inteira ou não entra, em todos os ambientes que toca', async () => {
    await armazem.gravar(gravacao([gravar('orgs/um/notas/n', { v: 1 }), gravar('orgs/dois/notas/n', { v: 1 })]))
    // Two valid changes in two environments open every refused write below. If anything entered
    // before the refusal, one of the notes would show v = 2 at the end.
    const muda = [gravar('orgs/um/notas/n', { v: 2 }), gravar('orgs/dois/notas/n', { v: 2 })]
    const muitas = Array.from({ length: 600 }, (_, i) => gravar(`orgs/um/notas/m${i}`, {}))
    // 600,000 characters but 1,200,000 bytes in UTF-8. A million plain letters are accepted in
    // another test, so what is measured here cannot be the number of characters.
    const grande = gravar('orgs/um/notas/g', { v: 'é'.repeat(600_000) })
    // Each case gives the error code, the path the message must name, and the write. One puts 600
    // good writes before the bad one, so a refusal that comes late must also undo them. In the
    // last, version 0 claims that the note did not exist, though it is at version 1.
    const recusas: [string, string, Gravacao][] = [
      ['already-exists', 'um/notas/n', gravacao([...muda, { op: 'criar', caminho: 'orgs/um/notas/n', dados: {} }])],
      ['not-found', 'um/notas/x', gravacao([...muda, { op: 'atualizar', caminho: 'orgs/um/notas/x', dados: {} }])],
      ['invalid-argument', 'um/notas/g', gravacao([...muda, grande])],
      ['invalid-argument', 'um/notas/g', gravacao([...muda, ...muitas, grande])],
      ['aborted', 'dois/notas/n', gravacao(muda, [['orgs/dois/notas/n', 0]])],
    ]
    for (const [code, caminho, recusada] of recusas) {
      const message = expect.stringContaining(`/documents/orgs/${caminho}`)
      await expect(armazem.gravar(recusada)).rejects.toMatchObject({ code, message })
    }
    // An error thrown by `conferir` must reach the caller as it is and leave nothing written.
    const conferir = () => {
      throw new Error('sem direito')
    }
    await expect(armazem.gravar(gravacao(muda), { conferir })).rejects.toThrow('sem direito')
    for (const colecao of ['orgs/um/notas', 'orgs/dois/notas'])
      expect(lidos((await armazem.consultar(tudo(colecao))).docs)).toEqual([{ id: 'n', versao: 1, dados: { v: 1 } }])
  })

  test('a gravação limitada não faz abrir muitos megas, nem passar vezes sem conta por listas compridas', async () => {
    const colecao = 'orgs/pesado/trilhas'
    // Seventeen documents of a million characters each, one more than a limited write accepts:
    // below, 17 are refused and 16 pass.
    const caminhos = Array.from({ length: 17 }, (_, i) => `${colecao}/t${i}`)
    const mudar = (caminho: string): Escrita => ({ op: 'mesclar', caminho, dados: { b: 1 } })
    const lidas = (n: number): Gravacao['leituras'] => caminhos.slice(0, n).map(caminho => [caminho, 1])
    const [leve, lista] = ['orgs/pesado/notas/n', 'orgs/pesado/notas/lista']
    const itens = Array.from({ length: 30_000 }, (_, i) => i)
    const unir: Escrita = { op: 'mesclar', caminho: lista, dados: { itens: { $m: 'unir', v: [-1] } } }
    // Each union has to go through the 30,000 items again, though the write itself is tiny. Ten
    // unions are refused and five accepted, so the work counts and not just the size sent.
    const unirVezes = (vezes: number) => [gravar(lista, { itens }), ...Array<Escrita>(vezes).fill(unir)]
    await armazem.gravar(gravacao(caminhos.map(caminho => gravar(caminho, { a: 'x'.repeat(1_000_000) }))))

    const demais = { code: 'invalid-argument', message: 'São dados demais para uma gravação só.' }
    // The same limit reached in four ways: by merging, by deleting, by merely declaring reads, and
    // by repeated unions.
    for (const recusada of [
      gravacao(caminhos.map(mudar)),
      gravacao(caminhos.map(apagar)),
      gravacao([mudar(leve)], lidas(17)),
      gravacao(unirVezes(10)),
    ])
      await expect(armazem.gravar(recusada, { limitada: true })).rejects.toMatchObject(demais)
    // Changes t1 to t16 and also declares reads of t1 to t15. It is accepted, so a document both
    // read and changed counts once; counted twice, it would come to 31 and pass the limit.
    const grande = gravacao(caminhos.slice(1).map(mudar), lidas(16)?.slice(1))
    for (const aceita of [grande, gravacao([mudar(leve)], [[caminhos[0]!, 1]]), gravacao(unirVezes(5))])
      await armazem.gravar(aceita, { limitada: true })
    // O que uma regra pergunta por causa dela também se abre.
    const conferir: OpcoesDaGravacao['conferir'] = function* () {
      const ids = caminhos.map(caminho => caminho.slice(colecao.length + 1))
      // Asks for the 17 documents four times over. What the check reads is charged to the limited
      // write, even though that write changes only one small note.
      for (let vez = 0; vez < 4; vez++) yield { colecao, filtros: [['$id', 'in', ids]], ordem: [] }
    }
    await expect(armazem.gravar(gravacao([mudar(leve)]), { limitada: true, conferir })).rejects.toMatchObject(demais)
    await armazem.gravar(gravacao([mudar(leve)]), { conferir })
    // Do próprio servidor, entra tudo; e a que já tinha entrado responde na mesma.
    await armazem.gravar(gravacao(caminhos.map(mudar)))
    // The versions this write declared as read are outdated by now, yet it is not refused: a write
    // that has already entered is recognised by its id before its reads are compared.
    expect(await armazem.gravar(grande, { limitada: true })).toMatchObject({ repetida: true })
    await armazem.gravar(gravacao(caminhos.map(apagar)))
  })

  test('a mesma gravação, enviada outra vez, responde o mesmo e não soma de novo', async () => {
    const soma = gravacao([{ op: 'mesclar', caminho: 'contas/a', dados: { total: { $m: 'somar', v: 5 } } }])
    const primeira = await armazem.gravar(soma)
    await armazem.gravar(gravacao([{ op: 'mesclar', caminho: 'contas/a', dados: { total: { $m: 'somar', v: 1 } } }]))
    // The answer carries the numbers of the first time, although another write came in between.
    // The total stays 5 + 1 = 6; adding again would give 11.
    expect(await armazem.gravar(soma)).toEqual({ seqs: primeira.seqs, repetida: true })
    expect(lidos((await armazem.consultar(tudo('contas'))).docs)[0]?.dados).toEqual({ total: 6 })
  })

  test('só o que as páginas mandam se lembra, doze dias depois também; o que já se esquece vai aos poucos, com o servidor aberto', async () => {
    const abrir = await BANCOS[nome]!()
    // `agora` moves the moment of the write into the past, so ages of days can be tested without
    // waiting.
    const haDias = (dias: number) => ({ agora: Date.now() - dias * 86_400_000 })
    // Saem em quinze partes: numa máquina ocupada, as primeiras acabam antes de a primeira gravação entrar.
    const [daPagina, doServidor, ...velhas] = Array.from({ length: 3_002 }, (_, i) =>
      gravacao([{ op: 'mesclar', caminho: `orgs/lembra${i % 8}/contas/c`, dados: { total: { $m: 'somar', v: 1 } } }]),
    ) as [Gravacao, Gravacao, ...Gravacao[]]
    let aberto = await abrir()
    await aberto.gravar(daPagina, haDias(12))
    // With `semReenvio` the id is kept for a shorter time: seven days are enough to forget this
    // one, while the page's write is still remembered after twelve.
    await aberto.gravar(doServidor, { ...haDias(7), semReenvio: true })
    await Promise.all(velhas.map(velha => aberto.gravar(velha, haDias(61))))
    await aberto.fechar()

    aberto = await abrir()
    onTestFinished(() => aberto.fechar())
    const jaEntrou = async (outraVez: Gravacao) => (await aberto.gravar(outraVez)).repetida
    // Sem uma pausa: também se esquece com o servidor sempre a gravar.
    let antes = 0
    // Counts how many times the last old write is still recognised. Once it is forgotten, the same
    // call writes it anew and the loop ends. At least one recognition shows that opening does not
    // wait for all the old ids to be cleared.
    while (await jaEntrou(velhas.at(-1)!)) antes++
    expect(antes).toBeGreaterThan(0)
    expect([await jaEntrou(daPagina), await jaEntrou(doServidor)]).toEqual([true, false])
  })

  test('o que acompanha uma gravação entra no mesmo commit, ou não entra com ela', async () => {
    const diario = 'orgs/junto/diario'
    // Receives the commit about to enter and returns further writes for it. The first save of `n`
    // has no `antes`, so it produces `n-1` with `de` null and `para` 1.
    const juntar: OpcoesDaGravacao['juntar'] = ([commit]) =>
      commit!.mudancas.map(({ id, antes, depois }) => ({
        op: 'criar',
        caminho: `${diario}/${id}-${depois?.v}`,
        dados: { de: antes?.v ?? null, para: depois?.v },
      }))
    const { seqs } = await armazem.gravar(gravacao([gravar('orgs/junto/notas/n', { v: 1 })]), { juntar })
    const passou = gravacao([gravar('orgs/junto/notas/n', { v: 2 })], [['orgs/junto/notas/n', 0]])
    await expect(armazem.gravar(passou, { juntar })).rejects.toMatchObject({ code: 'aborted' })
    // The diary entry bears the number of the commit it accompanied, and the aborted write left no
    // `n-2` behind.
    expect(lidos((await armazem.consultar(tudo(diario))).docs)).toEqual([
      { id: 'n-1', versao: seqs.junto, dados: { de: null, para: 1 } },
    ])
  })

  test('transações ao mesmo tempo não perdem nenhuma mudança', async () => {
    const caminho = 'orgs/soma/contas/a'
    // Reads, adds one and writes on condition that the version has not changed; 0 stands for a
    // document that does not exist yet. Whoever loses the race gets `aborted` and starts again
    // from a fresh read. Without the declared read, two callers could both write the same total.
    const somarUm = async (): Promise<void> => {
      const [atual] = lidos((await armazem.consultar(tudo('orgs/soma/contas'))).docs)
      const dados = { total: (atual?.dados.total ?? 0) + 1 }
      await armazem.gravar(gravacao([gravar(caminho, dados)], [[caminho, atual?.versao ?? 0]])).catch(erro => {
        if (erro.code !== 'aborted') throw erro
        return somarUm()
      })
    }
    await Promise.all(Array.from({ length: 20 }, somarUm))
    expect(lidos((await armazem.consultar(tudo('orgs/soma/contas'))).docs)[0]?.dados).toEqual({ total: 20 })
  })

  test('quem volta recebe só o que mudou para a sua consulta; história desconhecida responde nulo', async () => {
    const colecao = 'orgs/volta/fichas'
    const ativos: ConsultaCrua = { colecao, filtros: [['a', '==', 'ativo']], ordem: [] }
    // Commit 1 creates the four, commit 2 makes `sai` inactive and deletes `renasce`, commit 3
    // deletes `morre` and brings `renasce` back.
    const fichas = ['fica', 'sai', 'morre', 'renasce'].map(i => gravar(`${colecao}/${i}`, { a: 'ativo' }))
    await armazem.gravar(gravacao(fichas))
    await armazem.gravar(gravacao([gravar(`${colecao}/sai`, { a: 'inativo' }), apagar(`${colecao}/renasce`)]))
    await armazem.gravar(gravacao([apagar(`${colecao}/morre`), gravar(`${colecao}/renasce`, { a: 'ativo' })]))
    const mudancas = await armazem.mudancasDesde(ativos, 1)
    // Seen from commit 1, `fica` has not changed and is not sent. `renasce` left and returned, so
    // it counts only as present, never also among those that left.
    expect(ids(mudancas!.docs)).toEqual(['renasce'])
    expect(mudancas!.sairam.toSorted()).toEqual(['morre', 'sai'])
    expect(mudancas!.seq).toBe(3)
    expect(await armazem.mudancasDesde(ativos, 3)).toEqual({ seq: 3, docs: [], sairam: [] })
    // Commit 4 does not exist yet, so a reader who claims to have seen it comes from another
    // history.
    expect(await armazem.mudancasDesde(ativos, 4)).toBeNull()
  })

  test('os ouvintes têm cada commit antes da resposta, uma vez e em ordem; apagar o que não existe não é notícia', async () => {
    const commits: Commit[] = []
    const parar = armazem.ouvir(c => commits.push(c))
    const caminho = 'orgs/avisos/notas/n'
    // Deletes a note that was never there. It must not use up a number: the first commit heard
    // below is 1.
    await armazem.gravar(gravacao([apagar(caminho)]))
    const respostas = Array.from({ length: 10 }, async (_, v) => {
      const { seqs } = await armazem.gravar(gravacao([gravar(caminho, { v })]))
      // Runs as soon as each write answers, so the listener must already have been called by then.
      // Receiving the commit a little later would fail here.
      expect(commits.map(c => c.seq)).toContain(seqs.avisos)
    })
    await Promise.all(respostas)
    parar()
    await armazem.gravar(gravacao([apagar(caminho)]))
    expect(commits.map(c => c.seq)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10])
    // Each commit starts from the state the previous one left, which proves the order by content
    // and not only by number.
    for (const [i, { mudancas }] of commits.entries())
      expect(mudancas[0]?.antes).toEqual(i ? commits[i - 1]!.mudancas[0]!.depois : null)
  })

  test('o maior caminho e o maior texto indexado cabem no banco', async () => {
    // Characters of three bytes each in UTF-8, and random because a repeated letter would compress
    // well and hide the real size from the index.
    const aoAcaso = (n: number) =>
      String.fromCharCode(...Array.from({ length: n }, () => 0x4e00 + Math.random() * 20_000))
    const colecao = 'orgs/longo/fichas'
    const longo = { id: aoAcaso(400), dados: { a: aoAcaso(5_000) } }
    await armazem.gravar(gravacao([gravar(`${colecao}/${longo.id}`, longo.dados)]))
    const { docs } = await armazem.consultar({ colecao, filtros: [['a', '==', longo.dados.a]], ordem: [] })
    expect(lidos(docs)).toEqual([{ ...longo, versao: 1 }])
  })

  test('reaberto com outros índices responde o mesmo; o que foi apagado há muito já não se conta a quem volta', async () => {
    const abrir = await BANCOS[nome]!()
    const colecao = 'orgs/acme/fichas'
    const filtros: ConsultaCrua['filtros'] = [['a', '>=', 3]]
    // 46 days ago: old enough for the deletion in commit 2 to be forgotten after reopening.
    const antigo = { agora: Date.now() - 46 * 86_400_000 }
    let aberto = await abrir({ fichas: [['a']] })
    const fichas = Array.from({ length: 12 }, (_, i) => gravar(`${colecao}/f${i}`, { a: i % 5, b: -i }))
    await aberto.gravar(gravacao(fichas), antigo)
    await aberto.gravar(gravacao([apagar(`${colecao}/f3`)]), antigo)
    await aberto.gravar(gravacao([gravar(`${colecao}/f4`, { a: 9, b: 9 })]))
    const pergunta = { colecao, filtros, ordem: [['b', 'asc']] } satisfies ConsultaCrua
    const antes = await aberto.consultar(pergunta)
    // `a` is i % 5, so 3, 4, 8 and 9 match at first. f3 was deleted and f4 rewritten with b = 9,
    // which leaves b = -9, -8 and 9 in ascending order.
    expect(ids(antes.docs)).toEqual(['f9', 'f8', 'f4'])
    const { historia } = aberto
    await aberto.fechar()

    aberto = await abrir({ fichas: [['b']] })
    expect(await aberto.consultar(pergunta)).toEqual(antes)
    expect(await aberto.contar({ colecao, filtros: [['b', '<', -5]], ordem: [] })).toBe(6)
    expect(aberto.valeAte(historia, 'acme')).toBeGreaterThanOrEqual(3)
    // Commit 2 deleted f3 and that is no longer remembered, so a reader at commit 1 could not be
    // told about it and gets null. A reader at 2 had already seen it and only lacks f4.
    expect(await aberto.mudancasDesde(tudo(colecao), 1)).toBeNull()
    expect(ids((await aberto.mudancasDesde(tudo(colecao), 2))!.docs)).toEqual(['f4'])
    await aberto.fechar()
  })
})

test('os dois bancos dão o mesmo pela mesma ordem, também a quem não pede nenhuma', async () => {
  const bancos = await Promise.all(Object.values(BANCOS).map(async novo => (await novo())(INDICES)))
  onTestFinished(() => void Promise.all(bancos.map(banco => banco.fechar())))
  const documentos = fc.dictionary(id, documento, { minKeys: 3, maxKeys: 12 })
  let seq = 0
  await fc.assert(
    fc.asyncProperty(documentos, fc.array(id), fc.array(consulta, { minLength: 8 }), async (porId, fora, consultas) => {
      const novos = Object.entries(porId).map(([i, dados]) => gravar(`${FICHAS}/${i}`, dados))
      // Deletions come last and may hit documents written just before. Nothing is cleared between
      // rounds, so both banks carry the same growing past.
      const mudar = gravacao([...novos, ...fora.map(i => apagar(`${FICHAS}/${i}`))])
      const pelosIds: ConsultaCrua = { ...tudo(FICHAS), filtros: [['$id', 'in', fora]] }
      const respostas = await Promise.all(
        bancos.map(async banco => {
          const { seqs } = await banco.gravar(mudar)
          const lidas: unknown[] = [seqs]
          for (const c of [pelosIds, ...consultas]) {
            // Each slice is recorded separately, so the two banks must cut the answer at the same
            // places, not only agree on the whole.
            for await (const { docs } of banco.fatias(c, true)) lidas.push([c, lidos(docs)])
            lidas.push(await banco.mudancasDesde(c, seq))
          }
          return lidas
        }),
      )
      // The next round asks for changes from three commits back. After commit 10 it keeps 7, so
      // the round that makes commit 11 compares what changed in 8 to 11. Near the beginning it
      // stays at 0.
      seq = Math.max(0, ((respostas[0]![0] as Record<string, number>).acme ?? 0) - 3)
      expect(respostas[1]).toEqual(respostas[0])
    }),
    { numRuns: 40 },
  )
})

test('um segundo servidor sobre o mesmo arquivo SQLite é recusado, e entra quando o primeiro sai', async () => {
  const arquivo = join(pasta, 'um-so.sqlite')
  const primeiro = abrirSqlite({ arquivo })
  expect(() => abrirSqlite({ arquivo })).toThrow('Outro servidor já está usando')
  await primeiro.fechar()
  await abrirSqlite({ arquivo }).fechar()
})

test('SQLite: uma cópia reposta só vale até onde ela e o que a página leu ainda eram a mesma história', async () => {
  const arquivo = join(pasta, 'reposto.sqlite')
  const guardada = join(pasta, 'guardada.sqlite')
  const abrirComNotas = async (notas: number, onde = arquivo) => {
    const aberto = abrirSqlite({ arquivo: onde })
    for (let v = 0; v < notas; v++) await aberto.gravar(gravacao([gravar('orgs/acme/notas/n', { v })]))
    return aberto
  }
  const primeiro = await abrirComNotas(2)
  // Tirada com o servidor aberto, que continua a gravar.
  copyFileSync(arquivo, guardada)
  // SQLite in WAL mode keeps recent commits in this second file until they are moved to the main
  // one, so a copy taken while the server is open needs both.
  copyFileSync(`${arquivo}-wal`, `${guardada}-wal`)
  await primeiro.gravar(gravacao([gravar('orgs/acme/notas/perdida', {})]))
  await primeiro.fechar()
  const segundo = await abrirComNotas(1)
  // `primeiro` got as far as commit 3 before `segundo` opened and wrote the fourth, so what was
  // read from it is good up to 3. A store's own history has no such bound.
  expect([primeiro, segundo].map(a => segundo.valeAte(a.historia, 'acme'))).toEqual([3, Number.MAX_SAFE_INTEGER])
  await segundo.fechar()

  // O que gravou depois de reposta não é do que as páginas leram antes, abra-se quantas vezes se abrir.
  for (const notas of [5, 0]) {
    const reposto = await abrirComNotas(notas, guardada)
    // The copy was taken at commit 2. Writing five more takes it to 7, past everything the others
    // reached, but those commits are its own, so the shared part still ends at 2. It knows nothing
    // of the history of `segundo`, hence 0.
    expect([primeiro, segundo].map(a => reposto.valeAte(a.historia, 'acme'))).toEqual([2, 0])
    await reposto.fechar()
  }
})

test('PostgreSQL: uma cópia reposta só vale até onde ela e o que a página leu ainda eram a mesma história', async () => {
  const url = await postgres.novoBanco()
  // Returns the store already closed; its `historia` and `valeAte` are still consulted afterwards.
  const abrirComNotas = async (notas: number, onde = url) => {
    const aberto = await abrirPostgres({ url: onde })
    for (let v = 0; v < notas; v++) await aberto.gravar(gravacao([gravar('orgs/acme/notas/n', { v })]))
    await aberto.fechar()
    return aberto
  }
  const primeiro = await abrirComNotas(2)
  const guardado = await postgres.novoBanco(url)
  const segundo = await abrirComNotas(1)
  // Closing and reopening against the same running server continues the same history. Only after
  // the restart below does a new one begin.
  expect(segundo.historia).toBe(primeiro.historia)
  await postgres.reiniciar()
  const terceiro = await abrirComNotas(1)
  expect([primeiro, terceiro].map(a => terceiro.valeAte(a.historia, 'acme'))).toEqual([3, Number.MAX_SAFE_INTEGER])

  for (const notas of [5, 0]) {
    const reposto = await abrirComNotas(notas, guardado)
    expect([primeiro, terceiro].map(a => reposto.valeAte(a.historia, 'acme'))).toEqual([2, 0])
    // In the second round the copy is therefore opened under another run of the server and writes
    // nothing, and the limits must stay the same.
    await postgres.reiniciar()
  }
})

test('SQLite: a cópia feita a meio de uma gravação não abre, e a que ficou inteira depois de uma queda abre', async () => {
  const arquivo = join(pasta, 'vivo.sqlite')
  const aberto = abrirSqlite({ arquivo })
  const encher = (v: number) =>
    aberto.gravar(
      gravacao(Array.from({ length: 400 }, (_, i) => gravar(`orgs/acme/notas/${i}`, { v, t: 'x'.repeat(500) }))),
    )
  await encher(1)
  await aberto.fechar()
  const inteira = readFileSync(arquivo)
  const vivo = abrirSqlite({ arquivo })
  onTestFinished(() => vivo.fechar())
  const copia = (nome: string, bytes: Buffer) => {
    writeFileSync(join(pasta, nome), bytes)
    return () => abrirSqlite({ arquivo: join(pasta, nome) })
  }
  // Read while the server is still open, these bytes are what a crash would leave on disk, and
  // they must open.
  const agora = readFileSync(arquivo)
  await copia('queda.sqlite', agora)().fechar()
  // As páginas do fim ainda não tinham chegado quando foram copiadas.
  const rasgada = Buffer.concat([agora.subarray(0, agora.length / 2), Buffer.alloc(agora.length / 2)])
  const abrirRasgada = copia('rasgada.sqlite', rasgada)
  expect(abrirRasgada).toThrow('estão danificados')
  // Uma página de outro instante: cada uma está inteira, e a ordem entre elas já não.
  const fora = agora.toString('latin1').replace('acmenotas200', 'acmenotas999')
  expect(copia('fora-de-ordem.sqlite', Buffer.from(fora, 'latin1'))).toThrow('estão danificados')
  // Recusada, não fica presa.
  writeFileSync(join(pasta, 'rasgada.sqlite'), inteira)
  // The same path, now holding the whole file, opens: the refused attempt must have released its
  // hold on it.
  await abrirRasgada().fechar()
})

test('SQLite: a cópia posta por cima do banco de um servidor que morreu não se mistura com o que ele deixou por passar', async () => {
  const arquivo = join(pasta, 'morto.sqlite')
  const reposta = join(pasta, 'por-cima.sqlite')
  const encher = async (v: number) => {
    const aberto = abrirSqlite({ arquivo })
    const notas = Array.from({ length: 400 }, (_, i) => gravar(`orgs/acme/notas/${v}-${i}`, { t: 'x'.repeat(500) }))
    await aberto.gravar(gravacao(notas))
    return aberto
  }
  await (await encher(1)).fechar()
  copyFileSync(arquivo, reposta)
  await (await encher(2)).fechar()
  const morto = await encher(3)
  // This journal belongs to a database that already had the second batch, while `reposta` has only
  // the first. Applied there, its pages would mix two different moments.
  copyFileSync(`${arquivo}-wal`, `${reposta}-wal`)
  await morto.fechar()
  // Tried twice because the first refusal must not consume or discard the journal, which would let
  // the second attempt through.
  for (let vez = 0; vez < 2; vez++) expect(() => abrirSqlite({ arquivo: reposta })).toThrow('estão danificados')
  // Recusada, ficou como estava.
  const sozinha = join(pasta, 'sozinha.sqlite')
  // Copied without the journal, the main file opens with just the 400 notes of the first batch, so
  // the refusals changed nothing in it.
  copyFileSync(reposta, sozinha)
  const inteira = abrirSqlite({ arquivo: sozinha })
  expect(await inteira.contar({ colecao: 'orgs/acme/notas', filtros: [], ordem: [] })).toBe(400)
  await inteira.fechar()
})

test('dois processos no mesmo PostgreSQL: cada um ouve os commits de ambos, em ordem, mesmo depois de perder o banco', async () => {
  const url = await postgres.novoBanco()
  const processos = await Promise.all([abrirPostgres({ url }), abrirPostgres({ url, indices: { notas: [['v']] } })])
  const ouvidos = processos.map(p => {
    const seqs: number[] = []
    p.ouvir(c => seqs.push(c.seq))
    return seqs
  })
  const escrever = (n: number) =>
    Promise.all(
      Array.from({ length: n }, (_, v) => processos[v % 2]!.gravar(gravacao([gravar(`orgs/x/notas/${v}`, { v })]))),
    )
  await escrever(20)
  // Deliberately not awaited before the next writes, so the connections fall while the two
  // processes are writing.
  const caida = postgres.derrubarConexoes()
  await escrever(20)
  await caida
  // Waits until both have received commit 40, since the commits of the other process may arrive
  // after the writer has its answer.
  await Promise.all(processos.map(p => p.alcancar('x', 40)))
  const todas = Array.from({ length: 40 }, (_, i) => i + 1)
  expect(ouvidos).toEqual([todas, todas])
  // O índice que só o segundo declarou também é mantido pelo que o primeiro grava.
  const filtros: ConsultaCrua['filtros'] = [['v', '>=', 0]]
  // The second round rewrote the same 20 notes, so there are 40 commits but only 20 documents.
  expect(await processos[1].contar({ colecao: 'orgs/x/notas', filtros, ordem: [] })).toBe(20)

  const muitas = Array.from({ length: 600 }, (_, v) => gravar(`orgs/x/notas/fim${v}`, { v }))
  await processos[0].gravar(gravacao(muitas))
  // All 600 writes form a single commit, number 41. The second process hears of it on its own
  // time, hence the polling.
  await expect.poll(() => ouvidos[1]!.at(-1)).toBe(41)
  expect(await processos[1].contar({ colecao: 'orgs/x/notas', filtros, ordem: [] })).toBe(620)
  await Promise.all(processos.map(p => p.fechar()))
})

test('de duas versões que abrem o mesmo PostgreSQL ao mesmo tempo, só uma abre', async () => {
  const url = await postgres.novoBanco()
  const abertas = await Promise.allSettled(['uma', 'outra'].map(mantem => abrirPostgres({ url, mantem })))
  // Keeps only the openings that succeeded. Which of the two wins is not fixed, so the test asks
  // for exactly one.
  const [aberta, ...mais] = abertas.flatMap(um => (um.status === 'fulfilled' ? um.value : []))
  expect([!!aberta, mais]).toEqual([true, []])
  await aberta!.fechar()

  // An open server that gives no `mantem` also blocks one that does: not knowing what it maintains
  // is treated as a different version.
  const queNaoDizOQueMantem = await abrirPostgres({ url })
  await expect(abrirPostgres({ url, mantem: 'uma' })).rejects.toThrow('outra versão ainda usa este banco')
  await queNaoDizOQueMantem.fechar()
})

test('um PostgreSQL que não deixa saber quem mais o usa não impede o servidor de abrir', async () => {
  const url = await postgres.novoBanco()
  const admin = new pg.Client(url)
  await admin.connect()
  // The role owns the database so that it can create what the store needs there; what it lacks is
  // only the view of other connections, withdrawn next.
  await admin.query(`CREATE ROLE vigiado LOGIN PASSWORD 'vigiado'; ALTER DATABASE ${admin.database} OWNER TO vigiado`)
  await admin.query('REVOKE SELECT ON pg_stat_activity FROM PUBLIC')
  await admin.end()
  const doVigiado = url.replace('postgres:password@', 'vigiado:vigiado@')
  const armazem = await abrirPostgres({ url: doVigiado, mantem: 'uma' })
  await armazem.fechar()
})

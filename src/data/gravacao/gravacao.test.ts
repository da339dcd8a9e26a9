/*
 * Runs the writing functions against a test server and checks both the stored documents and the
 * audit trail they leave. It covers single records, absences split into fact and motive, batches,
 * writes made offline, the accountant's lock and the release of other locks. Server, page and
 * session are shared by all tests, so most of them work on fresh ids and read the trail by
 * document id. Where an entry may still be on its way, vi.waitFor polls for it.
 */
import { apagarCampo, consulta, lerConsulta, lerDocumento, unirNaLista } from '@nuvem/cliente/banco'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { novoId } from '@nuvem/comum/caminhos'
import { Instante } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { colecaoDoAmbiente, docDoAmbiente } from '../leituras/referencias'
import type { RegistroDeAuditoria } from '../trilha/mudanca'
import { mudarDiasDeAusencia } from './ausencias'
import { instalarTravaDoContador } from './contador'
import { addItem, deleteItem, setItem, updateItem } from './itens'
import { apagarEmLote, gravarEmLote } from './lote'
import { liberarTrava } from './travas'

const { servidor, pagina } = await entrarNoAmbienteDeTeste()

const guardado = async (colecao: string, id: string) => (await lerDocumento(docDoAmbiente(colecao, id))).data()
/**
 * Reads the whole log collection and picks out one document's entries, then sorts them by time,
 * since the query asks for no order.
 */
const trilhaDe = async (docId: string) =>
  (await lerConsulta(consulta(colecaoDoAmbiente('logs')))).docs
    .map(doc => doc.data<RegistroDeAuditoria & { docId: string }>())
    .filter(registro => registro.docId === docId)
    .sort((a, b) => (a.quando < b.quando ? -1 : 1))
const resumosDe = async (docId: string) => (await trilhaDe(docId)).map(r => r.resumo)

describe('um registro', () => {
  test('nasce, muda e some, com a hora do servidor e uma entrada por mudança', async () => {
    // Undefined fields are dropped at every depth: descricao disappears, while permissoes stays as
    // an empty map because only its inner field had no value.
    const id = await addItem('grupos', { nome: 'Portaria', descricao: undefined, permissoes: { modulos: undefined } })
    expect(await guardado('grupos', id)).toEqual({
      nome: 'Portaria',
      permissoes: {},
      criadoEm: expect.any(Instante),
      atualizadoEm: expect.any(Instante),
    })
    await updateItem('grupos', id, { 'permissoes.modulos': unirNaLista('escalas'), nome: 'Portaria' })
    // Saves the name already stored, so it leaves no entry: four writes, three summaries.
    await updateItem('grupos', id, { nome: 'Portaria' })
    await deleteItem('grupos', id)
    await vi.waitFor(async () =>
      expect(await resumosDe(id)).toEqual([
        'Criou grupo de usuários "Portaria"',
        'Alterou grupo de usuários "Portaria": Permissões: módulos',
        'Excluiu grupo de usuários "Portaria"',
      ]),
    )
    expect((await trilhaDe(id))[1]).toMatchObject({
      quemNome: 'Marta',
      setor: 'Administração',
      mudancas: [{ campo: 'Permissões: módulos', antes: '—', depois: 'escalas' }],
    })
  })

  test('`setItem` cria o que falta sem dizer quando nasceu, e de um mapa só fala do que mudou', async () => {
    const id = novoId()
    await setItem('grupos', id, { nome: 'Noite', permissoes: { acoes: { a: true }, modulos: ['x'] } })
    expect(await guardado('grupos', id)).not.toHaveProperty('criadoEm')
    await setItem('grupos', id, { permissoes: { modulos: ['x'] } })
    // The name is erased by this very write, yet the entry still calls the group Noite, which can
    // only come from the earlier version.
    await setItem('grupos', id, { nome: apagarCampo() })
    await vi.waitFor(async () =>
      expect(await resumosDe(id)).toEqual([
        'Criou grupo de usuários "Noite"',
        'Alterou grupo de usuários "Noite": Nome',
      ]),
    )
  })

  test('onde quem conta é o servidor, a página não conta outra vez', async () => {
    const id = await addItem('fornecedores', { nome: 'Sol' })
    await updateItem('fornecedores', id, { chavePix: 'pix@sol.example' })
    // More writes are awaited before the supplier's trail is read, once and without polling, so a
    // second entry sent by the page would have had time to show up.
    await updateItem('grupos', await addItem('grupos', { nome: 'Depois' }), { nome: 'Bem depois' })
    expect(await resumosDe(id)).toEqual(['Criou fornecedor "Sol"', 'Alterou fornecedor "Sol": Chave pix'])
  })

  test('`updateItem` recusa o que não existe', async () =>
    expect(updateItem('grupos', novoId(), { nome: 'Ninguém' })).rejects.toMatchObject({ code: 'not-found' }))
})

describe('ausências', () => {
  // The motive belongs to the detail alone and horaInicio to the fact alone; the other three
  // fields are copied to both.
  const falta = { funcionarioId: 'p1', data: '2024-03-10', status: 'Atestado', motivo: 'doenca', horaInicio: '08:00' }

  test('o fato e o motivo entram juntos, e o motivo se acha pelos filtros do fato', async () => {
    const id = await addItem('ocorrencias', falta)
    const { motivo, ...fato } = falta
    expect(await guardado('ocorrencias', id)).toEqual({
      ...fato,
      criadoEm: expect.any(Instante),
      atualizadoEm: expect.any(Instante),
    })
    expect(await guardado('ocorrencias_detalhe', id)).toEqual({
      funcionarioId: 'p1',
      data: '2024-03-10',
      status: 'Atestado',
      motivo,
    })

    // Kept whole, atualizadoEm included: changing only the motive must not touch the fact, whose
    // readers may not be allowed to see motives.
    const antes = await guardado('ocorrencias', id)
    await updateItem('ocorrencias', id, { motivo: 'acidente-trabalho' })
    expect(await guardado('ocorrencias', id)).toEqual(antes)
    // The date is one of the copied fields, so it has to move in the detail as well, or filtering
    // by date would lose the motive.
    await updateItem('ocorrencias', id, { data: '2024-03-11' })
    expect(await guardado('ocorrencias_detalhe', id)).toMatchObject({ data: '2024-03-11', motivo: 'acidente-trabalho' })

    // Only the fact is named here; its detail must go with it.
    await deleteItem('ocorrencias', id)
    expect(await guardado('ocorrencias_detalhe', id)).toBeUndefined()
  })

  test('os dias de um atestado mudam juntos, até 240, com uma entrada só', async () => {
    const falta = { funcionarioId: 'ana', funcionarioNome: 'Ana', status: 'Atestado' }
    // 240 is the most days accepted, so this is the largest change that passes.
    const dias = Array.from({ length: 240 }, () => ({ id: novoId(), ...falta }))
    // Seeds the days below the functions being tested, without asking for a trail entry, so the
    // later change is the only one logged. The stored documents hold just a date; the earlier
    // status in the trail comes from the dias passed in.
    await pagina.nuvem.nucleo.gravar(
      dias.map(({ id }) => ({
        op: 'gravar',
        caminho: `orgs/${AMBIENTE_DE_TESTE}/ocorrencias/${id}`,
        dados: { data: '2026-03-02' },
      })),
    )
    await mudarDiasDeAusencia(dias, { status: 'Falta', motivo: 'injustificada' })
    expect(await guardado('ocorrencias', dias[239]!.id)).toMatchObject({ status: 'Falta' })
    await vi.waitFor(async () => {
      const entradas = await trilhaDe(dias[0]!.id)
      expect(entradas).toMatchObject([{ alvo: 'Ana', funcionarioId: 'ana' }])
      expect(entradas[0]!.mudancas).toContainEqual({ campo: 'Situação', antes: 'Atestado', depois: 'Falta' })
      // The number of days is added only to the later state, which is why its earlier value shows
      // as a dash.
      expect(entradas[0]!.mudancas).toContainEqual({ campo: 'Dias', antes: '—', depois: '240' })
    })
    // An empty list returns before any batch is made, and 241 days are refused before anything is
    // written.
    await mudarDiasDeAusencia([], { status: 'Falta' })
    await expect(mudarDiasDeAusencia([...dias, { id: 'mais-um' }], {})).rejects.toThrow(
      'São dias demais para mudar de uma vez',
    )
  })
})

describe('em lote', () => {
  test('um item proibido, ainda que o último, não deixa gravar nenhum', async () => {
    const item = { name: 'grupos', id: novoId(), data: { nome: 'A' } }
    await expect(gravarEmLote([item, { name: 'funcionarios', id: 'f', data: {} }])).rejects.toThrow(
      '"funcionarios" tem documento-chave — grave com addItem/updateItem/setItem.',
    )
    // The valid item came first, so its absence shows that the refusal stopped the whole batch.
    expect(await guardado('grupos', item.id)).toBeUndefined()
  })

  test('uma ausência entra com o motivo à parte, e a que toma o lugar dela não o herda', async () => {
    const ausencia = { name: 'ocorrencias', id: novoId() }
    const fato = { funcionarioId: 'ana', data: '2024-03-10', status: 'Falta' }
    await gravarEmLote([{ ...ausencia, data: { ...fato, motivo: 'doenca', observacao: 'febre' }, criar: true }])
    // An update merges into the detail: the new date arrives and the motive stays.
    await gravarEmLote([{ ...ausencia, data: { data: '2024-03-11' }, atualizar: true }])
    const quando = { criadoEm: expect.any(Instante), atualizadoEm: expect.any(Instante) }
    expect(await guardado('ocorrencias', ausencia.id)).toEqual({ ...fato, data: '2024-03-11', ...quando })
    expect(await guardado('ocorrencias_detalhe', ausencia.id)).toMatchObject({ data: '2024-03-11', motivo: 'doenca' })

    // A replacement rewrites the detail with only the fields shared with the fact. The exact
    // comparison below would fail if doenca or febre were left over.
    await gravarEmLote([{ ...ausencia, data: fato, substituir: true }])
    expect(await guardado('ocorrencias_detalhe', ausencia.id)).toEqual(fato)
  })

  test('conta de cada item só o que mudou, também dentro de um mapa', async () => {
    const um = novoId()
    const outro = novoId()
    const acoes = { a: true, b: true }
    await gravarEmLote([
      { name: 'grupos', id: um, data: { nome: 'Dia', permissoes: { acoes } } },
      { name: 'grupos', id: outro, data: { nome: 'Sem registro' }, semLog: true },
    ])
    // Key b is left out of the second map, yet the entry names only Nome: a key that is not sent
    // does not count as changed.
    await gravarEmLote([{ name: 'grupos', id: um, data: { nome: 'Turno do dia', permissoes: { acoes: { a: true } } } }])
    await vi.waitFor(async () =>
      expect(await resumosDe(um)).toEqual([
        'Criou grupo de usuários "Dia"',
        'Alterou grupo de usuários "Turno do dia": Nome',
      ]),
    )
    expect(await resumosDe(outro)).toEqual([])
  })

  test('apaga até 450 de uma vez e devolve como estavam', async () => {
    // Only the first two ids will exist. The others show that deleting a document that is not
    // there is no error and returns null in its position.
    const ids = Array.from({ length: 450 }, () => novoId())
    await gravarEmLote(ids.slice(0, 2).map((id, i) => ({ name: 'grupos', id, data: { nome: `G${i}` }, criar: true })))
    await expect(apagarEmLote('grupos', [...ids, 'um-a-mais'])).rejects.toThrow(
      'São 451 documentos — mais do que cabe numa gravação só (450).',
    )
    // The result follows the order of the ids given, so callers can match each earlier version to
    // its id.
    const antes = await apagarEmLote('grupos', ids)
    expect([antes.length, antes[0]?.nome, antes[1]?.nome, antes[2]]).toEqual([450, 'G0', 'G1', null])
    expect(await guardado('grupos', ids[0]!)).toBeUndefined()
  })
})

describe('sem sinal', () => {
  test('o que se grava num id feito no aparelho não se perde por falta da versão anterior', async () => {
    const id = novoId()
    pagina.semRede()
    // Not awaited, since it cannot finish while the network is down. The pause that follows keeps
    // the page offline for a while with the write pending.
    const gravacao = setItem('grupos', id, { nome: 'Feito na rua' })
    await new Promise(resolver => setTimeout(resolver, 300))
    pagina.voltarRede()
    await gravacao
    expect(await guardado('grupos', id)).toMatchObject({ nome: 'Feito na rua' })
  })

  test('a trilha chega com a gravação, ainda que a página seja reaberta antes; a da recusada não existe', async () => {
    const feito = novoId()
    // This id is never created, so the server will refuse its update once the queue is sent.
    const recusado = novoId()
    // A trilha do teste anterior.
    await vi.waitFor(() => expect(pagina.nuvem.nucleo.fila.esperando).toBe(0))
    pagina.semRede()
    void updateItem('grupos', recusado, { nome: 'Já não existe' })
    void setItem('grupos', feito, { nome: 'Feito na rua' })
    // Both writes must be in the queue before the reload; the promises above are dropped, and only
    // the queue carries them over.
    await vi.waitFor(() => expect(pagina.nuvem.nucleo.fila.esperando).toBe(2))
    await pagina.recarregar()
    // Points the data functions at the cloud client of the reloaded page, so the reads below go
    // through it.
    usarNuvem(pagina.nuvem)
    pagina.voltarRede()
    await vi.waitFor(async () => expect(await resumosDe(feito)).toEqual(['Criou grupo de usuários "Feito na rua"']))
    expect(await resumosDe(recusado)).toEqual([])
  })
})

describe('a central do contador', () => {
  // Vitest runs the function returned by beforeEach after each test. The lock lives in a module
  // variable, and without this it would carry over to the tests that follow.
  beforeEach(() => () => instalarTravaDoContador(null))

  test('mantém os campos dela e avisa quais', async () => {
    const id = await addItem<string>('grupos', { nome: 'A', regime: 'simples' })
    // No alcanca is given, so the loaded module itself decides, through destinoDaTrava, whether
    // the collection is covered.
    instalarTravaDoContador({
      ligada: () => true,
      carregar: async () => ({
        destinoDaTrava: colecao => (colecao === 'grupos' ? { colecao, doc: null } : null),
        protegerCamposTravados: ({ dados }) => {
          const { regime: _, ...resto } = dados as { regime?: string }
          return { dados: resto, mantidos: ['regime'] }
        },
        EVENTO_CAMPOS_MANTIDOS: 'campos-mantidos',
      }),
    })
    const avisos: unknown[] = []
    vi.stubGlobal('window', { dispatchEvent: (evento: CustomEvent) => avisos.push(evento.detail) })
    await setItem<string>('grupos', id, { nome: 'B', regime: 'real' })
    vi.unstubAllGlobals()
    // The lock took regime out of the data, and setItem merges, so the stored simples survives
    // while nome changes.
    expect(await guardado('grupos', id)).toMatchObject({ nome: 'B', regime: 'simples' })
    expect(avisos).toEqual([{ colecao: 'grupos', doc: null, campos: ['regime'] }])
  })

  test('o que ela não alcança se grava ainda que o módulo dela não venha', async () => {
    instalarTravaDoContador({
      ligada: () => true,
      // For grupos this answers false and the write goes ahead without calling carregar. For
      // empresas the module is needed, and its failure fails the write.
      alcanca: colecao => colecao === 'empresas',
      carregar: () => Promise.reject(new Error('sem rede')),
    })
    expect(await guardado('grupos', await addItem('grupos', { nome: 'C' }))).toMatchObject({ nome: 'C' })
    await expect(addItem('empresas', { nome: 'C' })).rejects.toThrow('sem rede')
  })
})

test('quem libera uma trava deixa o nome e o motivo, que cabe em 500 letras', async () => {
  // Spaces are trimmed before the cut: cutting first would keep the two leading ones and leave 498
  // letters instead of 500.
  const id = await liberarTrava({
    trava: 'x',
    alvo: 'funcionarios/1',
    motivo: `  ${'m'.repeat(600)}`,
    porNome: 'Marta',
  })
  // The uid is not among the arguments; it comes from the signed-in session.
  expect(await guardado('liberacoes_de_trava', id)).toMatchObject({
    motivo: 'm'.repeat(500),
    porUid: servidor.uids.Admin,
    porNome: 'Marta',
  })
})

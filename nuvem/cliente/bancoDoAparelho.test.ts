/*
 * Stages the ways a device database can lose its connection and checks what gets repeated, what is
 * reported and what stays stored, against the in-memory IndexedDB that fake-indexeddb installs.
 * Faults come from closing the cached connection from outside or from spies on the IndexedDB
 * prototypes. The tests use different database names, so their records do not mix.
 */
import 'fake-indexeddb/auto'
import type { DBSchema } from 'idb'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ConsultaCrua } from '../comum/consulta'
import { BancoDoAparelho, bancosDoAparelho } from './bancoDoAparelho'
import { Disco } from './disco'
import type { Esperando } from './fila'

/** O que esta página ouve do navegador. */
const janela = vi.hoisted(() => {
  const eventos = new EventTarget()
  // Hoisted code runs before the imports, so the optional `addEventListener` call at the top level
  // of the module finds this target. Assigned any later, dispatching pagehide here would abort
  // nothing.
  globalThis.addEventListener = eventos.addEventListener.bind(eventos)
  return eventos
})

interface Esquema extends DBSchema {
  fila: { key: string; value: { id: string } }
}

const abrir = (nome: string) =>
  new BancoDoAparelho<Esquema>(nome, novo => void novo.createObjectStore('fila', { keyPath: 'id' }))
const ids = (banco: BancoDoAparelho<Esquema>) => banco.usar(db => db.getAllKeys('fila'))

test('a conexão que caiu não leva o que se guarda a seguir, e quem lê não dá por isso', async () => {
  const banco = abrir('caiu')
  await banco.guardar('fila', [{ id: 'antes' }])
  const derrubar = async () => (await banco.abrir()).close()
  await derrubar()
  // Both writes hold the same dead connection. The first to fail drops it and reopens; `largar`
  // compares promises, so the second failure leaves the new connection in place.
  await Promise.all(['a', 'b'].map(id => banco.guardar('fila', [{ id }])))
  await derrubar()
  expect(await ids(banco)).toEqual(['a', 'antes', 'b'])
  await banco.fechar()
})

test('a conexão que cai a meio de uma gravação repete-a inteira; o aparelho cheio diz-se logo', async () => {
  const banco = abrir('a meio')
  await banco.abrir()
  const { put } = IDBObjectStore.prototype
  const gravar = vi.spyOn(IDBObjectStore.prototype, 'put')
  onTestFinished(() => gravar.mockRestore())
  const falhar = (nome: string) => () => {
    throw new DOMException('An internal error was encountered in the Indexed Database server', nome)
  }
  // 'a' is written and 'b' throws, so `usar` reopens and runs the whole callback again. Writing
  // 'a' twice leaves one record, because `put` overwrites by key.
  gravar.mockImplementationOnce(put).mockImplementationOnce(falhar('UnknownError'))
  await banco.guardar('fila', [{ id: 'a' }, { id: 'b' }])
  expect(await ids(banco)).toEqual(['a', 'b'])
  // This error name is not in `SEM_CONEXAO`, so `usar` rethrows it after a single `put`.
  gravar.mockClear().mockImplementationOnce(falhar('QuotaExceededError'))
  await expect(banco.guardar('fila', [{ id: 'c' }])).rejects.toMatchObject({ name: 'QuotaExceededError' })
  expect(gravar).toHaveBeenCalledOnce()
  await banco.fechar()
})

test('fechado depois do que já se pediu; o que chega mais tarde não traz de volta um banco apagado', async () => {
  const banco = abrir('apagado')
  const outraAba = abrir('apagado')
  await outraAba.abrir()
  // `abrir` has already been called when this returns, so `fechado` comes too late to refuse it,
  // and closing a connection lets its started transactions finish.
  const ultima = banco.guardar('fila', [{ id: 'a' }])
  await banco.fechar()
  await ultima
  expect(await ids(outraAba)).toEqual(['a'])
  // The other tab still holds a connection; its `versionchange` listener closes it, or the
  // deletion would stay blocked.
  await banco.apagar()
  await expect(banco.guardar('fila', [{ id: 'tarde' }])).rejects.toThrow('já se fechou')
  expect(await bancosDoAparelho()).not.toContain('apagado')
  await outraAba.fechar()
})

test('uma gravação não precisa mais da página que a pediu: manda-se acabar antes de ela ouvir a última resposta', async () => {
  const { transaction } = IDBDatabase.prototype
  const gravacoes: string[][] = []
  const abertas = vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(function (
    this: IDBDatabase,
    ...pedido
  ) {
    const transacao = transaction.apply(this, pedido)
    if (transacao.mode === 'readonly') return transacao
    const ouvido: string[] = []
    gravacoes.push(ouvido)
    const acabar = transacao.commit.bind(transacao)
    transacao.commit = () => {
      ouvido.push('acaba')
      acabar()
    }
    // Success events do not bubble: the transaction only sees those of its requests while
    // capturing.
    transacao.addEventListener('success', () => ouvido.push('resposta'), true)
    return transacao
  })
  onTestFinished(() => abertas.mockRestore())

  const disco = (await Disco.abrir('sem a página'))!
  const consulta: ConsultaCrua = { colecao: 'orgs/a/postos', filtros: [], ordem: [] }
  const copia = { consulta, seq: 1, acesso: 'x', docs: [{ id: 'p', versao: 1, dados: {} }] }
  await disco.guardarCopia(copia)
  await disco.guardarCopia({ ...copia, seq: 2, mudou: { desde: 1, ids: new Set(['p']) } })
  await disco.trocarHistoria(undefined, 'nova', {})
  await disco.guardarNaFila([{ id: 'e' } as Esperando])
  await disco.tirarDaFila(['e'])
  await disco.esquecerCopia('uma')
  await disco.esquecerCopias()
  await disco.fechar()
  expect(gravacoes).toHaveLength(7)
  // Keeps the offenders: no commit, or a commit as the last entry. ['resposta', 'acaba'] fails,
  // since the page had to hear the answer first; ['acaba', 'resposta'] passes.
  expect(gravacoes.filter(ouvido => !ouvido.includes('acaba') || ouvido.at(-1) === 'acaba')).toEqual([])
})

test('a página que se deixa a meio não prende a seguinte: larga o que lia, e o que já mandou gravar fica', async () => {
  const deixada = abrir('deixada')
  const seguinte = abrir('deixada')
  const deixar = () => janela.dispatchEvent(new Event('pagehide'))
  let vezes = 0
  const lida = deixada.usar(async db => {
    const { store } = db.transaction('fila')
    // The first run keeps its transaction busy without end, which holds back the other page's
    // write. Aborting it rejects `count` with AbortError, `usar` runs this again, and `vezes` is
    // then 1, so it counts once and returns.
    if (!vezes++) for (;;) await store.count()
    return store.count()
  })
  await vi.waitFor(() => expect(vezes).toBe(1))
  const gravada = seguinte.guardar('fila', [{ id: 'a' }])
  deixar()
  await gravada
  expect(await lida).toBe(1)

  const { commit } = IDBTransaction.prototype
  const gravar = vi.spyOn(IDBObjectStore.prototype, 'put')
  // Pagehide arrives right after the commit, when `abort` throws and the listener swallows it, so
  // the write stands and is not repeated.
  const mandar = vi.spyOn(IDBTransaction.prototype, 'commit').mockImplementation(function (this: IDBTransaction) {
    commit.call(this)
    deixar()
  })
  onTestFinished(() => [gravar, mandar].forEach(espia => void espia.mockRestore()))
  await deixada.guardar('fila', [{ id: 'b' }])
  expect(gravar).toHaveBeenCalledOnce()
  expect(await ids(seguinte)).toEqual(['a', 'b'])
  await Promise.all([deixada.fechar(), seguinte.fechar()])
})

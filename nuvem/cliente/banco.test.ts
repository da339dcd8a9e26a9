/*
 * Runs the client database against a real server: reads, listeners, writes, batches, transactions,
 * the queue that waits without network and the copies kept on the device. The tests open pages
 * that can lose the network, reload or share a device, and compare what listeners saw with what
 * the server ends up holding. One server, opened once at the top, is shared, so documents carry a
 * `caso` field and queries filter by it to keep one test's data out of another's. The last test
 * opens its own server, because it has to stop it and swap its data file.
 */
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openDB } from 'idb'
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { abrirServidor } from '@/servidor'
import { processadorDaLinha } from '../../ferramentas/base/processadorDaLinha'
import { idDoCaminho } from '../comum/caminhos'
import { chaveDaConsulta } from '../comum/consulta'
import type { ErroDaNuvem } from '../comum/erros'
import type { Escrita } from '../comum/escrita'
import { abrirServidorDeTeste, abrirServidorDosTestes, type PapelDeTeste } from '../servidor/paraTestes'
import {
  apagarDocumento,
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  contarConsulta,
  criarDocumento,
  depoisDe,
  documentoNovo,
  documentoPorCaminho,
  gravarDocumento,
  horaDoServidor,
  lerConsulta,
  lerDocumento,
  limitar,
  novoLote,
  onde,
  ordenarPor,
  ouvir,
  somar,
  unirNaLista,
} from './banco'
import { Disco } from './disco'
import { copiarComId } from './listasPorAbrir'
import { abrirPagina, novoAparelho, type OpcoesDaPagina, type PaginaDeTeste } from './paraTestes'
import { mesmoAlvo, type RetratoDaConsulta } from './referencias'
import { esperar } from './tarefas'
import { transacao } from './transacao'

const servidor = await abrirServidorDosTestes()
const paginas: PaginaDeTeste[] = []
// splice(0) empties the list while handing over its pages, so the hook of the next test does not
// close the same page twice.
afterEach(async () => {
  await Promise.all(paginas.splice(0).map(p => p.fechar()))
})

/**
 * Registers the page for the hook above. A page opened directly with abrirPagina has to be pushed
 * into `paginas` by hand, as the last test does.
 */
async function abrir(papel: PapelDeTeste = 'Admin', opcoes?: OpcoesDaPagina): Promise<PaginaDeTeste> {
  const pagina = await abrirPagina(servidor, papel, opcoes)
  paginas.push(pagina)
  return pagina
}

const grupos = ({ banco }: PaginaDeTeste) => colecaoPorCaminho(banco, 'orgs', 'alfa', 'grupos')
const grupo = ({ banco }: PaginaDeTeste, id: string) => documentoPorCaminho(banco, 'orgs', 'alfa', 'grupos', id)
/**
 * The collection is the same for every test and nothing here clears it between them, so a new test
 * needs a `caso` of its own: a repeated one would bring in foreign documents and break the size
 * and count checks.
 */
const doCaso = (pagina: PaginaDeTeste, caso: string) => consulta(grupos(pagina), onde('caso', '==', caso))
const nomes = (retrato: RetratoDaConsulta | undefined) => retrato?.docs.map(d => d.data().nome)

const MARCADO = { batidas: Array.from({ length: 40 }, (_, i) => ({ dia: i, hora: '07:00' })) }
/**
 * Just the part of a stored block that the damaged-copy case touches, not its whole shape.
 */
type BlocoGuardado = { listas: { comprimidas: Uint8Array } }

/** Tudo o que um ouvinte viu, na ordem. */
function acompanhar(alvo: ReturnType<typeof consulta>) {
  // Asks for incluirEstado because the tests check daCopia and temPendencias besides the
  // documents. Until the first snapshot arrives ultimo() is undefined, which is why the callers
  // read it with `?.` inside vi.waitFor.
  const vistos: RetratoDaConsulta[] = []
  const parar = ouvir(alvo, (retrato: RetratoDaConsulta) => vistos.push(retrato), { incluirEstado: true })
  return { vistos, parar, ultimo: () => vistos.at(-1) }
}

describe('leituras', () => {
  test('quem grava lê os seus campos, e os outros recebem a mudança', async () => {
    const [admin, rh] = await Promise.all([abrir(), abrir('RH')])
    const dela = acompanhar(doCaso(rh, 'basico'))
    const novo = documentoNovo(grupos(admin))
    await gravarDocumento(novo, { caso: 'basico', nome: 'Noturno', em: horaDoServidor(), dia: new Date(0) })
    const lido = await lerDocumento(novo)
    // A Date goes in and a timestamp object comes out: new Date(0) reads back with seconds equal
    // to 0.
    expect(lido.data()?.dia).toMatchObject({ seconds: 0 })
    // Leaves a minute of slack between the clocks. If `em` were missing, the `?? 0` would make the
    // difference the whole time since 1970, so the check fails instead of passing by accident.
    expect(Math.abs((lido.data<{ em: { toMillis(): number } }>()?.em.toMillis() ?? 0) - Date.now())).toBeLessThan(
      60_000,
    )
    await vi.waitFor(() => expect(nomes(dela.ultimo())).toEqual(['Noturno']))
    expect((await lerDocumento(grupo(admin, 'nao-existe'))).exists()).toBe(false)
  })

  test('páginas de uma lista continuam de onde a anterior parou', async () => {
    const admin = await abrir()
    const lote = novoLote(admin.banco)
    // Written out of order on purpose. Descending gives e, d, c, b, a: the first page takes e and
    // d, the cursor is the document of d, and the second page goes on with c and b. The count runs
    // over the query without a limit, hence 5.
    for (const nome of ['d', 'a', 'c', 'b', 'e']) lote.gravar(grupo(admin, `pag-${nome}`), { caso: 'pagina', nome })
    await lote.confirmar()
    const todos = consulta(doCaso(admin, 'pagina'), ordenarPor('nome', 'desc'))
    const primeira = await lerConsulta(consulta(todos, limitar(2)))
    const segunda = await lerConsulta(consulta(todos, depoisDe(primeira.docs[1]!), limitar(2)))
    expect([nomes(primeira), nomes(segunda)]).toEqual([
      ['e', 'd'],
      ['c', 'b'],
    ])
    expect(await contarConsulta(todos)).toBe(5)
  })

  test('consultas iguais se reconhecem pelo valor', async () => {
    const admin = await abrir()
    const dia = new Date(5)
    // A function, so that each call builds new objects: equality by reference would fail the first
    // check. In the second, limit 4 is put over limit 3, and the two targets have to differ.
    const uma = () => consulta(grupos(admin), onde('dia', '>=', dia), limitar(3))
    expect(mesmoAlvo(uma(), uma())).toBe(true)
    expect(mesmoAlvo(uma(), consulta(uma(), limitar(4)))).toBe(false)
    expect(mesmoAlvo(uma(), null)).toBe(false)
  })

  test('uma consulta fechada há pouco responde na hora quando volta', async () => {
    const admin = await abrir()
    await gravarDocumento(grupo(admin, 'volta'), { caso: 'volta', nome: 'V' })
    const antes = acompanhar(doCaso(admin, 'volta'))
    await vi.waitFor(() => expect(antes.ultimo()?.daCopia).toBe(false))
    antes.parar()
    const depois = acompanhar(doCaso(admin, 'volta'))
    // A single microtask turn leaves no time for an answer from the network, so the one snapshot
    // seen has to come from what the page still holds in memory. It must also count as fresh, with
    // daCopia false, although its previous listener has already stopped.
    await Promise.resolve()
    expect(depois.vistos).toHaveLength(1)
    expect(depois.ultimo()).toMatchObject({ size: 1, daCopia: false })
  })

  test('o ouvinte pode ser um observador, com as opções antes ou depois', async () => {
    const admin = await abrir()
    // The promise's resolver is passed under the name `error`, so the refusal becomes the resolved
    // value and can be inspected. Here the options come before the observer; in the call further
    // down they come after it.
    const recusado = await new Promise(error =>
      ouvir(colecaoPorCaminho(admin.banco, 'orgs', 'outra', 'grupos'), {}, { next: () => {}, error }),
    )
    expect(recusado).toMatchObject({ code: 'permission-denied' })
    // A document that does not exist still produces a snapshot, with its id, rather than silence
    // or an error.
    const visto = await new Promise(next => ouvir(grupo(admin, 'nada'), { next }, { incluirEstado: true }))
    expect(visto).toMatchObject({ id: 'nada', daCopia: false })
  })
})

describe('escritas', () => {
  test('aparece na hora, e a recusada some da tela e rejeita com o caminho', async () => {
    const rh = await abrir('RH')
    const tela = acompanhar(doCaso(rh, 'recusa'))
    await vi.waitFor(() => expect(tela.ultimo()?.size).toBe(0))
    // The catch is attached at once and turns the rejection into a value. Without it the refusal
    // could surface as an unhandled rejection while the test is looking at the screen, and
    // `recusa` could not be awaited twice for its code and its message.
    const recusa = gravarDocumento(grupo(rh, 'proibido'), { caso: 'recusa', nome: 'X' }).catch(e => e)
    // Two microtask turns are enough for the local effect to be drawn, and too few for the server
    // to have answered: what is checked next is the optimistic state.
    await Promise.resolve()
    await Promise.resolve()
    expect(tela.ultimo()).toMatchObject({ size: 1, temPendencias: true })
    expect(await recusa).toMatchObject({ code: 'permission-denied' })
    expect((await recusa).message).toContain('/documents/orgs/alfa/grupos/proibido')
    await vi.waitFor(() => expect(tela.ultimo()).toMatchObject({ size: 0, temPendencias: false }))
  })

  test.each([
    ['rápido', 0],
    ['que só dá conta de uma mensagem por vez', 10],
  ])('uma soma nunca aparece em dobro, nem por um instante, num aparelho %s', async (_, atrasoMs) => {
    const [uma, outra] = await Promise.all([abrir(), abrir()])
    // Bound to the real clock before the spy replaces it; otherwise the mock would call itself
    // without end. Each reading then adds atrasoMs to the lag: with 10, five readings push the
    // clock 50 ms ahead, and code that measures its own work believes the device is slow. With 0
    // the time is the real one.
    const agora = performance.now.bind(performance)
    let atraso = 0
    const relogio = vi.spyOn(performance, 'now').mockImplementation(() => {
      atraso += atrasoMs
      return agora() + atraso
    })
    onTestFinished(() => relogio.mockRestore())
    await gravarDocumento(grupo(uma, 'soma'), { caso: 'soma', n: 0 })
    const telas = [acompanhar(doCaso(uma, 'soma')), acompanhar(doCaso(outra, 'soma'))]
    await vi.waitFor(() => expect(telas.map(t => t.ultimo()?.size)).toEqual([1, 1]))
    // The pauses of up to 4 ms spread the twenty sums out, so local effects and server
    // confirmations cross in different orders from one run to the next.
    const somas: Promise<void>[] = []
    for (let i = 0; i < 20; i++) {
      somas.push(atualizarDocumento(grupo(uma, 'soma'), { n: somar(1) }))
      await esperar(Math.random() * 4)
    }
    await Promise.all(somas)
    await vi.waitFor(() => expect(telas.map(t => t.ultimo()?.docs[0]?.data().n)).toEqual([20, 20]))
    // The final 20 is not enough, since a sum counted twice could be corrected a moment later. A
    // run such as 5, 7, 6 betrays it, so the values must already be in ascending order. The copy
    // matters: sort works in place, and without it the list would be compared with itself.
    for (const { vistos } of telas) {
      const valores = vistos.map(v => v.docs[0]?.data().n as number)
      expect(valores).toEqual([...valores].sort((a, b) => a - b))
    }
  })

  test('um lote entra inteiro, e as telas o veem de uma vez', async () => {
    const [uma, outra] = await Promise.all([abrir(), abrir()])
    const a = acompanhar(consulta(doCaso(outra, 'lote'), onde('tipo', '==', 'a')))
    const b = acompanhar(consulta(doCaso(outra, 'lote'), onde('tipo', '==', 'b')))
    await vi.waitFor(() => expect([a.vistos.length, b.vistos.length]).toEqual([1, 1]))
    const juntos: number[][] = []
    // Opened after the listeners of `a` and `b`, on the same query as `b`, it photographs both
    // sizes whenever it is called. [0, 0] and [1, 1] are fine; [0, 1] would mean that one screen
    // saw half of the batch.
    ouvir(consulta(doCaso(outra, 'lote'), onde('tipo', '==', 'b')), () =>
      juntos.push([a.ultimo()?.size ?? -1, b.ultimo()?.size ?? -1]),
    )
    await novoLote(uma.banco)
      .criar(grupo(uma, 'lote-a'), { caso: 'lote', tipo: 'a' })
      .criar(grupo(uma, 'lote-b'), { caso: 'lote', tipo: 'b' })
      .confirmar()
    await vi.waitFor(() => expect(juntos.at(-1)).toEqual([1, 1]))
    expect(juntos).not.toContainEqual([0, 1])

    // The write of lote-c is valid by itself, but lote-a already exists and criar refuses it. The
    // whole batch must fall with it, so lote-c may not exist afterwards.
    const repetido = novoLote(uma.banco)
      .gravar(grupo(uma, 'lote-c'), { caso: 'lote', tipo: 'a' })
      .criar(grupo(uma, 'lote-a'), {})
    await expect(repetido.confirmar()).rejects.toMatchObject({ code: 'already-exists' })
    expect((await lerDocumento(grupo(uma, 'lote-c'))).exists()).toBe(false)
  })

  test('o que se grava depois de recusado o registro a que pertence também não entra', async () => {
    const pagina = await abrir()
    const ficha = grupo(pagina, 'nunca-nasceu')
    // The batch is refused because of the update to a document that does not exist, and fazNascer
    // tells that `ficha` was to be born in it. A later write that points to that id through
    // funcionarioId is then rejected as well, though nothing else in it is wrong.
    const admissao = novoLote(pagina.banco).criar(ficha, {}).atualizar(grupo(pagina, 'nunca-existiu'), { n: 1 })
    await expect(admissao.fazNascer(ficha).confirmar()).rejects.toMatchObject({ code: 'not-found' })
    const escala = grupo(pagina, 'escala-de-ninguem')
    await expect(gravarDocumento(escala, { funcionarioId: ficha.id })).rejects.toThrow('a que este registro pertence')
    expect((await lerDocumento(escala)).exists()).toBe(false)
  })

  // The last two cases are different limits. The long text has three million characters, while the
  // 30,000 short names add up to roughly a tenth of that, so there the number of names has to be
  // what refuses it.
  test.each([
    ['um campo sem valor', { nome: undefined }],
    ['um nome que imita marca', { $m: 'hora' }],
    ['um documento grande demais', { texto: 'x'.repeat(3_000_000) }],
    ['um com nomes demais', Object.fromEntries(Array.from({ length: 30_000 }, (_, i) => [`k${i}`, 1]))],
  ])('%s é recusado antes de sair da página', async (_, dados) => {
    const admin = await abrir()
    await expect(gravarDocumento(grupo(admin, 'ruim'), dados)).rejects.toMatchObject({ code: 'invalid-argument' })
  })
})

test('duas páginas mudam o mesmo registro em transações: nenhuma mudança se perde', async () => {
  const duas = await Promise.all([abrir(), abrir()])
  await gravarDocumento(grupo(duas[0], 'saldo'), { n: 0, quem: [] })
  // Counts runs of the callback, not transactions. There are 2 × 25 = 50 transactions, so more
  // than 50 runs proves that some collided and were repeated; without that the test would say
  // nothing about conflicts. It also shows that a transaction callback must bear being run again.
  let vezes = 0
  await Promise.all(
    duas.flatMap((pagina, p) =>
      Array.from({ length: 25 }, (_, i) =>
        transacao(pagina.banco, async t => {
          vezes++
          const atual = (await t.get(grupo(pagina, 'saldo'))).data<{ n: number; quem: string[] }>()!
          // Writes the value read plus one, not somar(1), so that a lost conflict shows: two
          // transactions starting from n = 7 would both write 8. The marks `0-0` to `1-24` confirm
          // it by name, fifty distinct ones.
          t.update(grupo(pagina, 'saldo'), { n: atual.n + 1, quem: [...atual.quem, `${p}-${i}`] })
        }),
      ),
    ),
  )
  const final = (await lerDocumento(grupo(duas[0], 'saldo'))).data<{ n: number; quem: string[] }>()!
  expect(final.n).toBe(50)
  expect(new Set(final.quem).size).toBe(50)
  expect(vezes).toBeGreaterThan(50)
})

describe('sem sinal', () => {
  test('uma hora sem rede, com a página reaberta no meio: as escritas chegam uma vez, em ordem, e a recusada é contada', async () => {
    const [campo, central] = await Promise.all([abrir(), abrir()])
    const deAntes = Array.from({ length: 30 }, (_, i) => `antes ${i}`)
    await gravarDocumento(grupo(central, 'diario'), { caso: 'hora', linhas: deAntes, total: 0 })
    await gravarDocumento(grupo(central, 'sumido'), { caso: 'outro' })
    const tela = acompanhar(doCaso(campo, 'hora'))
    await vi.waitFor(() => expect(tela.ultimo()?.daCopia).toBe(false))
    // Puts the copy on the device while there is still network. The page reopened offline further
    // down has nothing else from which to show the thirty earlier lines.
    await campo.nuvem.nucleo.guardarCopias()

    campo.semRede()
    await apagarDocumento(grupo(central, 'sumido'))
    // Not awaited, because without network nobody answers. The reference is built on each call, so
    // the notes made after the reload use the page's banco as it is by then.
    const anotar = (i: number) =>
      void atualizarDocumento(grupo(campo, 'diario'), { linhas: unirNaLista(`l${i}`), total: somar(1) })
    for (let i = 0; i < 30; i++) anotar(i)
    // The central page has already deleted this document, which the disconnected page cannot know.
    // The update waits in the queue like the others and is refused when it finally arrives.
    void atualizarDocumento(grupo(campo, 'sumido'), { nome: 'tarde demais' })
    void criarDocumento(grupo(campo, 'novo-no-campo'), { caso: 'hora', nome: 'novo' })
    await esperar(50)

    await campo.recarregar()
    const reaberta = acompanhar(doCaso(campo, 'hora'))
    // Two documents: the diary from the copy and the one created offline. The diary comes first,
    // and its total of 30 shows the queued sums applied again over the stored copy.
    await vi.waitFor(() => expect(reaberta.ultimo()).toMatchObject({ size: 2, daCopia: true, temPendencias: true }))
    expect(reaberta.ultimo()!.docs[0]!.data().total).toBe(30)
    for (let i = 30; i < 40; i++) anotar(i)

    // The promise of the refused update was lost with the page that made it, so the refusal can be
    // heard only here. The listener goes in before the network returns, so as not to miss it.
    const recusadas: ErroDaNuvem[] = []
    campo.nuvem.aoRecusarGuardada(r => recusadas.push(r.erro))
    campo.voltarRede()
    await vi.waitFor(() => expect(reaberta.ultimo()).toMatchObject({ daCopia: false, temPendencias: false }))
    const { linhas, total } = (await lerDocumento(grupo(central, 'diario'))).data<{
      linhas: string[]
      total: number
    }>()!
    // Compares the whole list, so one check covers loss, repetition and order: the 30 earlier
    // lines, then l0 to l39 across the reload. The total of 40 proves that no sum was sent twice,
    // which a list of unique lines would not show.
    expect(linhas).toEqual([...deAntes, ...Array.from({ length: 40 }, (_, i) => `l${i}`)])
    expect(total).toBe(40)
    expect((await lerDocumento(grupo(central, 'novo-no-campo'))).exists()).toBe(true)
    await vi.waitFor(() => expect(recusadas).toMatchObject([{ code: 'not-found' }]))
  })

  test('cada gravação conta-se uma vez, quando entra: também a que esperou, e a que outra aba mandou', async () => {
    const aparelho = novoAparelho()
    const contadas: string[] = []
    const contar = ({ nuvem }: PaginaDeTeste) => {
      // aoGravar is assigned to the page's nuvem, so the test assigns it again after the reload.
      nuvem.aoGravar = escritas => contadas.push(...escritas.map(({ op, caminho }) => `${op} ${idDoCaminho(caminho)}`))
    }
    const abas = await Promise.all([abrir('Admin', { aparelho }), abrir('Admin', { aparelho })])
    const [rua, outraAba] = abas
    for (const aba of abas) contar(aba)
    rua.semRede()
    await gravarDocumento(grupo(rua, 'pela-outra'), { caso: 'contada' })
    // `rua` has no network and the write leaves through the other tab. Both tabs are counting, and
    // still there is one entry. The splice returns what was counted and clears it for the next
    // step.
    expect(contadas.splice(0)).toEqual(['gravar pela-outra'])

    outraAba.semRede()
    void gravarDocumento(grupo(rua, 'esperou'), { caso: 'contada' })
    await vi.waitFor(() => expect(rua.nuvem.esperaGuardado).toBe(true))
    await rua.recarregar()
    contar(rua)
    expect(contadas).toEqual([])
    for (const aba of abas) aba.voltarRede()
    // This refused update must not appear in the count. The write that waited, and the delete made
    // by a transaction, must appear once each, in that order.
    await expect(atualizarDocumento(grupo(rua, 'nunca-houve'), { n: 1 })).rejects.toMatchObject({ code: 'not-found' })
    await transacao(rua.banco, async t => void t.delete(grupo(rua, 'esperou')))
    expect(contadas).toEqual(['gravar esperou', 'apagar esperou'])
  })

  test('o que esperou sem sinal pode corrigir-se antes de sair, também numa página que entretanto se fechou', async () => {
    const rua = await abrir()
    rua.semRede()
    void gravarDocumento(grupo(rua, 'por-acertar'), { hora: 'errada' })
    await vi.waitFor(() => expect(rua.nuvem.esperaGuardado).toBe(true))
    await rua.recarregar()
    // The page calls it with a number and the account's uid, and it returns the function that
    // rewrites each waiting write. It is set after the reload and before the network returns:
    // later, the wrong version could already have left.
    const acertarOQueEspera = vi.fn(() => (escrita: Escrita) => ({ ...escrita, dados: { hora: 'certa' } }) as Escrita)
    Object.assign(rua.nuvem, { acertarOQueEspera })
    rua.voltarRede()
    const central = await abrir()
    await vi.waitFor(async () =>
      expect((await lerDocumento(grupo(central, 'por-acertar'))).data()).toEqual({ hora: 'certa' }),
    )
    expect(acertarOQueEspera).toHaveBeenCalledWith(expect.any(Number), servidor.uids.Admin)
  })

  test('o que uma aba corrigiu antes de sair também está certo na outra, que o podia mandar', async () => {
    const aparelho = novoAparelho()
    const [rua, outraAba] = await Promise.all([abrir('Admin', { aparelho }), abrir('Admin', { aparelho })])
    const tela = acompanhar(doCaso(rua, 'acertada'))
    await vi.waitFor(() => expect(tela.ultimo()?.size).toBe(0))
    for (const aba of [rua, outraAba]) aba.semRede()
    void gravarDocumento(grupo(rua, 'acertada'), { caso: 'acertada', nome: 'errada' })
    // The other tab has to know about the waiting write before it gets the correction and the
    // network, since it is the one that will send it. `rua` stays offline until the end, so
    // 'certa' can reach its screen only through what the tabs share on the device.
    await vi.waitFor(() => expect(outraAba.nuvem.quantasEsperam).toBe(1))
    const certa = (escrita: Escrita) => ({ ...escrita, dados: { caso: 'acertada', nome: 'certa' } }) as Escrita
    outraAba.nuvem.acertarOQueEspera = () => certa
    outraAba.voltarRede()
    await vi.waitFor(() => expect(nomes(tela.ultimo())).toEqual(['certa']))
  })

  test('quem conta as gravações e falha não segura a resposta de nenhuma', async () => {
    const pagina = await abrir()
    vi.spyOn(console, 'error').mockImplementation(() => {})
    // Both paths that report a count are tried, the plain write and the transaction. If the
    // exception escaped into them, one of the two awaits would reject or hang.
    pagina.nuvem.aoGravar = () => {
      throw new Error('a contagem falhou')
    }
    await gravarDocumento(grupo(pagina, 'contada-mal'), { n: 1 })
    await transacao(pagina.banco, async t => void t.delete(grupo(pagina, 'contada-mal')))
  })

  test('quem volta depois de 5.000 mudanças não trava nem redesenha a cada uma', async () => {
    const [campo, central] = await Promise.all([abrir(), abrir()])
    const gravarMil = async (de: number, nome: string | null) => {
      const lote = novoLote(central.banco)
      for (let i = de; i < de + 1_000; i++)
        if (nome) lote.gravar(grupo(central, `m${i}`), { caso: 'milhares', nome, ordem: i, texto: 'x'.repeat(200) })
        else lote.apagar(grupo(central, `m${i}`))
      await lote.confirmar()
    }
    // First m0 to m4999. While the page is away, m0 to m999 are deleted, m1000 to m4999 rewritten
    // and m5000 to m5999 created: six thousand changes, and the query ends with 5,000 documents
    // again.
    for (let i = 0; i < 5; i++) await gravarMil(i * 1_000, 'antes')
    const tela = acompanhar(doCaso(campo, 'milhares'))
    await vi.waitFor(() => expect(tela.ultimo()?.size).toBe(5_000))
    campo.semRede()
    await gravarMil(0, null)
    for (let i = 1; i < 6; i++) await gravarMil(i * 1_000, 'depois')

    const antes = tela.vistos.length
    let [maior, ultima] = [0, processadorDaLinha()]
    // A timer of 1 ms cannot run while the thread is busy, so a long stretch of work falls whole
    // into the difference between two ticks. `maior` keeps the largest one, and a catch-up done in
    // one go would show there.
    const relogio = setInterval(() => {
      const agora = processadorDaLinha()
      maior = Math.max(maior, agora - ultima)
      ultima = agora
    }, 1)
    campo.voltarRede()
    await vi.waitFor(() => expect(tela.ultimo()?.docs.at(-1)?.data().nome).toBe('depois'))
    clearInterval(relogio)
    expect(tela.ultimo()?.size).toBe(5_000)
    // Fewer than ten snapshots for the thousands of changes: they have to be grouped before they
    // reach the listener.
    expect(tela.vistos.length - antes).toBeLessThan(10)
    expect(maior).toBeLessThan(1_000)
  })

  test('o que fica no aparelho volta letra por letra', async () => {
    const disco = (await Disco.abrir('letras'))!
    onTestFinished(() => disco.apagar())
    const nome = 'João — 15 → 20 “é” \u0085\u0091 \\u2014 😀'
    // The awkward texts are here on purpose: accents, control characters, a backslash sequence
    // that must stay literal, and half of a surrogate pair, which a plain conversion to UTF-8
    // would replace with another character.
    const dados = {
      ação: '—',
      nome,
      partes: ['\ud83d', '\u2028'],
      dias: Array.from({ length: 50 }, (_, i) => ({ i, nome })),
    }
    const lugar = { ambiente: 'alfa', nome: 'letras' }
    await disco.guardarConta(lugar, 1, { feitaDe: 'x', partes: [{ id: 'a—b', dados }] })
    const lida = (await disco.lerConta(lugar))!
    // O que se leu guarda-se outra vez sem se abrir.
    await disco.guardarConta(lugar, 2, lida)
    for (const conta of [lida, await disco.lerConta(lugar)])
      expect(conta).toMatchObject({ partes: [{ id: 'a—b', dados }] })

    // The copy must behave like `{ ...dados, id }`: equal JSON means the same keys in the same
    // order with id last, and structuredClone shows that its fields are real ones. Yet `dias` is
    // the very same list, not a duplicate, and assigning to the copy leaves the original
    // untouched.
    const [doAparelho, copiado] = [lida.partes[0]!.dados, { ...dados, id: 'x' }]
    const registro = copiarComId(doAparelho, 'x') as typeof copiado
    expect(JSON.stringify(registro)).toBe(JSON.stringify(copiado))
    expect(structuredClone(registro)).toEqual(copiado)
    expect(registro.dias).toBe(doAparelho.dias)
    registro.dias = []
    expect([registro, doAparelho]).toEqual([{ ...copiado, dias: [] }, dados])
  })

  test.each([
    [
      'do programa de antes abre-se sem rede',
      'sem rede',
      () => JSON.stringify([{ id: 'b', versao: 1, dados: MARCADO }]),
    ],
    [
      'com um byte trocado lê-se de novo do servidor',
      'com rede',
      (bloco: BlocoGuardado) => {
        // Flips the lowest bit of the tenth byte, so the value certainly changes: 6 becomes 7, and
        // 7 becomes 6.
        bloco.listas.comprimidas[9]! ^= 1
        return bloco
      },
    ],
    ['com um bloco a menos lê-se de novo do servidor', 'com rede', () => null],
  ])('a cópia %s', async (caso, rede, mudar) => {
    const aparelho = novoAparelho()
    const pagina = await abrir('Admin', { aparelho, semCongelar: true })
    await gravarDocumento(grupo(pagina, 'b'), { ...MARCADO, caso })
    const antes = acompanhar(doCaso(pagina, caso))
    await vi.waitFor(() => expect(antes.ultimo()?.daCopia).toBe(false))
    await pagina.nuvem.nucleo.guardarCopias()
    const guardado = await openDB(`${aparelho.nome}:${servidor.uids.Admin}`)
    // Block 0 of this query's copy, under the same key the page uses. What `mudar` returns decides
    // its fate: a value replaces the block, null deletes it.
    const chave = [chaveDaConsulta(doCaso(pagina, caso).crua), 0]
    const bloco = mudar(await guardado.get('blocos', chave))
    await (bloco ? guardado.put('blocos', bloco, chave) : guardado.delete('blocos', chave))
    guardado.close()

    if (rede === 'sem rede') pagina.semRede()
    await pagina.recarregar()
    const depois = acompanhar(doCaso(pagina, caso))
    await vi.waitFor(() => expect(depois.ultimo()?.docs[0]?.data().batidas).toEqual(MARCADO.batidas))
    // No snapshot may come with another size. A copy that cannot be opened has to be put aside in
    // silence, without first showing an empty list as if the document were gone.
    expect(depois.vistos.every(({ size }) => size === 1)).toBe(true)
  })

  test('sem poder guardar nada, trabalha com a memória', async () => {
    const privada = await abrir('Admin', { privada: true })
    const tela = acompanhar(doCaso(privada, 'privada'))
    await vi.waitFor(() => expect(tela.vistos).toHaveLength(1))
    privada.semRede()
    const avisos: boolean[] = []
    // With nowhere to store it, the waiting write exists in memory alone, so closing the page
    // would lose it. Exactly one notice is expected, already carrying true.
    privada.nuvem.aoMudarEspera(() => avisos.push(privada.nuvem.perderiaAoFechar))
    const gravada = gravarDocumento(grupo(privada, 'privada'), { caso: 'privada', nome: 'P' })
    await vi.waitFor(() => expect(tela.ultimo()).toMatchObject({ size: 1, temPendencias: true }))
    expect(avisos).toEqual([true])
    privada.voltarRede()
    await gravada
    expect((await lerDocumento(grupo(privada, 'privada'))).exists()).toBe(true)
  })

  test('a recusa que outra aba conta enquanto esta espera a mesma resposta não para a página', async () => {
    const aparelho = novoAparelho()
    const pagina = await abrir('Admin', { aparelho })
    // Not a page but a bare channel with the name this device's tabs share. It plays a tab that
    // answers every 'enviando' with a refusal, so the page hears of the same write twice: here and
    // from the server.
    const outraAba = new BroadcastChannel(`${aparelho.nome}:${servidor.uids.Admin}`)
    onTestFinished(() => outraAba.close())
    const erro = { code: 'not-found', message: 'Não existe.' }
    outraAba.onmessage = ({ data: { t, id } }) => t === 'enviando' && outraAba.postMessage({ t: 'recusada', id, erro })
    const demorado = novoLote(pagina.banco)
    // Nine hundred writes make the server take longer, which gives the channel's refusal time to
    // arrive while the answer is still awaited. As the batch is one piece, none of them may
    // remain.
    for (let i = 0; i < 900; i++) demorado.gravar(grupo(pagina, `demorado-${i}`), { caso: 'demorado' })
    await expect(demorado.atualizar(grupo(pagina, 'nunca-existiu'), { nome: 'x' }).confirmar()).rejects.toThrow('Não')
    expect(await contarConsulta(doCaso(pagina, 'demorado'))).toBe(0)
  })

  test('a gravação só se dá por guardada quando recarregar a página já não a perde', async () => {
    const pagina = await abrir('Admin', { aparelho: novoAparelho() })
    pagina.semRede()
    const guardou = new Promise<void>(pronto => {
      pagina.nuvem.aoMudarEspera(() => pagina.nuvem.esperaGuardado && pronto())
    })
    void gravarDocumento(grupo(pagina, 'recarregada'), { caso: 'recarregada' })
    // Read in the same turn as the write: it is already counted as waiting, but not yet as stored.
    // Reporting it stored at this point would let someone reload and lose it.
    expect(pagina.nuvem).toMatchObject({ quantasEsperam: 1, esperaGuardado: false })
    await guardou
    await pagina.recarregar()
    pagina.voltarRede()
    await vi.waitFor(async () => expect(await contarConsulta(doCaso(pagina, 'recarregada'))).toBe(1))
  })

  test('com o aparelho cheio, as cópias dão lugar ao que espera; sem lugar nenhum, a página sabe que não pode fechar', async () => {
    const aparelho = novoAparelho()
    const pagina = await abrir('Admin', { aparelho })
    await gravarDocumento(grupo(pagina, 'guardado'), { caso: 'cheio' })
    await lerConsulta(doCaso(pagina, 'cheio'))
    await pagina.nuvem.nucleo.guardarCopias()
    pagina.semRede()
    // The real method is kept before the spy takes its place, so that the device can have room
    // again further down.
    const { put } = IDBObjectStore.prototype
    const cheio = vi.spyOn(IDBObjectStore.prototype, 'put')
    onTestFinished(() => cheio.mockRestore())
    const naoCabe = () => {
      throw new DOMException('Sem espaço', 'QuotaExceededError')
    }
    // Fails a single time: the next put works. The write must end up stored, which requires the
    // page to make room and try again instead of giving up on the first refusal.
    cheio.mockImplementationOnce(naoCabe)
    void gravarDocumento(grupo(pagina, 'na-rua'), { caso: 'cheio' })
    await vi.waitFor(() => expect(pagina.nuvem.esperaGuardado).toBe(true))
    expect(pagina.nuvem.perderiaAoFechar).toBe(false)
    cheio.mockImplementation(naoCabe)
    void gravarDocumento(grupo(pagina, 'sem-lugar'), { caso: 'cheio' })
    await vi.waitFor(() => expect(pagina.nuvem.perderiaAoFechar).toBe(true))
    cheio.mockImplementation(put)
    // With room again, a new write is enough for the one that did not fit to be stored too:
    // perderiaAoFechar goes back to false only if nothing is left in memory alone. Hence four
    // documents at the end: guardado, na-rua, sem-lugar and coube.
    void gravarDocumento(grupo(pagina, 'coube'), { caso: 'cheio' })
    await vi.waitFor(() => expect(pagina.nuvem.perderiaAoFechar).toBe(false))
    await pagina.recarregar()
    pagina.voltarRede()
    await vi.waitFor(async () => expect(await contarConsulta(doCaso(pagina, 'cheio'))).toBe(4))
  })

  test('duas abas do mesmo aparelho dividem a fila e a sessão', async () => {
    const aparelho = novoAparelho()
    const uma = await abrir('Admin', { aparelho })
    const outra = await abrir('Admin', { aparelho })
    const telas = [acompanhar(doCaso(uma, 'abas')), acompanhar(doCaso(outra, 'abas'))]
    await vi.waitFor(() => expect(telas.map(t => t.vistos.length)).toEqual([1, 1]))
    uma.semRede()
    const gravada = criarDocumento(grupo(uma, 'aba'), { caso: 'abas', nome: 'da outra' })
    // Resolves although this tab has no network, because the other one sends the write and passes
    // the answer back. If the queue were not shared, the test would stop here.
    await gravada
    await vi.waitFor(() => expect(telas.map(t => nomes(t.ultimo()))).toEqual([['da outra'], ['da outra']]))
  })
})

test('o servidor que responde, mas não consegue ler, deixa a tela como estava; a que nunca leu nada ouve que falhou', async () => {
  const pagina = await abrir('Admin', { privada: true })
  await gravarDocumento(grupo(pagina, 'lido'), { caso: 'falhas', nome: 'Antes' })
  const erros: Error[] = []
  const saidas: (() => void)[] = []
  const [lida, vazia] = ['falhas', 'vazio'].map(caso => {
    const vistos: unknown[] = []
    saidas.push(
      ouvir(doCaso(pagina, caso), { next: retrato => vistos.push(nomes(retrato)), error: erro => erros.push(erro) }),
    )
    return vistos
  })
  await vi.waitFor(() => expect([lida!.at(-1), vazia!.at(-1)]).toEqual([['Antes'], []]))

  // The real timer is kept before the false clock comes in. esperarPor needs both: the false one
  // moves the page's deadlines, and the real pause lets the server's answers travel.
  const umInstante = setTimeout
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  /** Cinco vezes mais depressa: numa máquina ocupada, o servidor ainda responde antes de a página desistir dele. */
  const esperarPor = async (acontecer: () => boolean) => {
    while (!acontecer()) {
      await vi.advanceTimersByTimeAsync(100)
      await new Promise(pronto => umInstante(pronto, 20))
    }
  }
  const semDisco = () => Promise.reject(new Error('o disco não responde'))
  // Both ways of reading fail, the differences and the full reading in slices, so the server stays
  // reachable but has nothing to give. Cutting the connection afterwards makes the page ask again
  // and run into it.
  const leituras = [
    vi.spyOn(servidor.armazem, 'mudancasDesde').mockImplementation(semDisco),
    // biome-ignore lint/correctness/useYield: falha antes da primeira fatia
    vi.spyOn(servidor.armazem, 'fatias').mockImplementation(async function* () {
      await semDisco()
    }),
  ]
  pagina.cortar()
  const [nova, janela] = [vi.fn(), vi.fn()]
  ouvir(doCaso(pagina, 'nunca lido'), { error: nova })
  await esperarPor(() => nova.mock.calls.length > 0 && pagina.nuvem.temLeiturasAtrasadas)
  // A janela que se abre agora, e lê o que a tela já leu, também o tem.
  saidas.push(ouvir(doCaso(pagina, 'vazio'), janela))
  await esperarPor(() => janela.mock.calls.length > 0)
  // Listeners that already had something keep it and receive no error; the query that was never
  // read is the one that hears the failure.
  expect([lida!.at(-1), vazia!.at(-1), erros]).toEqual([['Antes'], [], []])
  // Quem muda para uma tela que nada disto lê deixa de ouvir que ela pode não ser a mais recente, e ouve-o ao voltar.
  const avisos: boolean[] = []
  const parar = pagina.nuvem.aoMudarConexao(() => avisos.push(pagina.nuvem.temLeiturasAtrasadas))
  for (const sair of saidas) sair()
  expect(avisos.at(-1)).toBe(false)
  ouvir(
    doCaso(pagina, 'falhas'),
    { next: ({ atrasada }) => atrasada && lida!.push('atrasada') },
    { incluirEstado: true },
  )
  expect(avisos.at(-1)).toBe(true)
  parar()
  await esperarPor(() => lida!.at(-1) === 'atrasada')
  // The listener above notes just the delay, so this one is needed to record the names once the
  // server can read again.
  ouvir(doCaso(pagina, 'falhas'), retrato => lida!.push(nomes(retrato)))

  for (const leitura of leituras) leitura.mockRestore()
  await servidor.banco.atualizar('orgs/alfa/grupos/lido', { nome: 'Depois' })
  await esperarPor(() => !pagina.nuvem.temLeiturasAtrasadas)
  expect(lida!.at(-1)).toEqual(['Depois'])
})

test('uma partida não faz ler tudo de novo; uma cópia de segurança reposta faz, e o que se perdeu some da tela', async () => {
  // This server keeps its data in a folder, because the test has to stop it, copy the file and
  // start again over the same data.
  const pasta = mkdtempSync(join(tmpdir(), 'reposto-'))
  onTestFinished(() => rmSync(pasta, { recursive: true, force: true }))
  const dados = join(pasta, 'dados')
  const banco = join(dados, 'banco.sqlite')
  const guardado = join(pasta, 'guardado')
  // Port 0 lets the system choose a free one, so the address may change on each start. That is why
  // the page is reloaded with the new address.
  const reabrir = () => abrirServidor({ porta: 0, registro: 'calado', dados })
  const primeiro = await abrirServidorDeTeste({ memoria: false, dados })
  const pagina = await abrirPagina(primeiro)
  paginas.push(pagina)
  const lugar = { ambiente: 'alfa', nome: 'feita do que se viu' }
  const conta = () => pagina.nuvem.nucleo.lerConta(lugar)
  const ver = async (...esperados: string[]) => {
    const tela = acompanhar(doCaso(pagina, 'reposto'))
    await vi.waitFor(() => expect(tela.ultimo()?.daCopia).toBe(false))
    expect(nomes(tela.ultimo())).toEqual(esperados)
    // A cópia do aparelho também.
    await pagina.nuvem.nucleo.guardarCopias()
  }
  await gravarDocumento(grupo(pagina, 'a'), { caso: 'reposto', nome: 'Antes' })
  await ver('Antes')
  await pagina.nuvem.nucleo.guardarConta(lugar, { feitaDe: 'Antes', partes: [] })
  // Closed before the copy, so that the file is complete and nobody is still writing to it.
  await primeiro.fechar()
  copyFileSync(banco, guardado)

  const segundo = await reabrir()
  // Watches without replacing anything. The call proves that after a plain restart the page asked
  // for what changed since its copy.
  const diferencas = vi.spyOn(segundo.armazem, 'mudancasDesde')
  await pagina.recarregar(segundo.endereco)
  await ver('Antes')
  expect(diferencas).toHaveBeenCalled()
  await gravarDocumento(grupo(pagina, 'b'), { caso: 'reposto', nome: 'Perdido' })
  await ver('Antes', 'Perdido')
  expect(await conta()).toMatchObject({ feitaDe: 'Antes' })
  // This stored result now rests on 'Perdido', a document the restored file does not have. It must
  // be thrown away together with the copies.
  await pagina.nuvem.nucleo.guardarConta(lugar, { feitaDe: 'Perdido', partes: [] })
  await segundo.fechar()

  // Por cima do que lá estava, e o servidor já gravou mais do que antes quando a página volta.
  copyFileSync(guardado, banco)
  const reposto = await reabrir()
  onTestFinished(() => reposto.fechar())
  for (let i = 0; i < 20; i++) await reposto.banco.gravar<string>('orgs/alfa/grupos/outro', { i })
  await pagina.recarregar(reposto.endereco)
  // Pedida antes de o servidor responder.
  const pedidaCedo = conta()
  await ver('Antes')
  expect(await pedidaCedo).toBeNull()
  // Reloads once more, so that null comes from what is stored on the device and not just from the
  // memory of the page that noticed the change.
  await pagina.recarregar()
  expect(await conta()).toBeNull()
})

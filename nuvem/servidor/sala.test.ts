/*
 * Starts whole servers on real databases and checks triggers, routines, transactions, functions
 * and files from the outside. A test builds its pieces, opens a server on a new or shared place,
 * changes data, waits for the triggers and then compares what the pieces noted down. The first
 * group runs on both SQLite and PostgreSQL; the later tests pick the one they need, PostgreSQL
 * when two servers must share data. Routines are mostly driven by handing them an instant, and
 * expiry by moving Date.now, which is restored after each test.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import pg from 'pg'
import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest'
import { z } from 'zod'
import { lerComLinhas as lerNaPagina } from '@/data/leituras/comLinhas'
import { salas } from '@/servidor'
import { ligarAmbiente } from '@/sessao/ambiente'
import { ligarAtor } from '@/sessao/atual'
import type { Ator } from '@/sessao/permissoes/ator'
import { documentoPorCaminho, gravarDocumento, somar as somarAoCampo } from '../cliente/banco'
import { noServidor } from '../cliente/funcoes'
import { usarNuvem } from '../cliente/nuvem'
import { PaginaDeTeste } from '../cliente/paraTestes'
import { ErroDaNuvem } from '../comum/erros'
import { type ComLinhas, juntarLinhas } from '../comum/linhas'
import { Instante } from '../comum/valores'
import type { AlertaDaPlataforma } from './alertas'
import { abrirPostgresDeTeste, type PostgresDeTeste } from './armazem/postgresDeTeste'
import { Banco } from './banco'
import { type Disparo, funcao, type Gatilho, gatilho, type Rotina, rotina, rotinaPorAmbiente } from './funcoes/funcao'
import { tomarAVez } from './funcoes/rotinas'
import { esquecerPedidosAntigos } from './funcoes/umaVez'
import { vezDosGatilhos } from './gatilhos/disparos'
import { gravarComLinhas, lerComLinhas } from './linhas'
import { ninguemEspera } from './ninguemEspera'
import type { AcertoAosPoucos } from './salas'
import { abrirServidorCom, type Servidor } from './servidor'
import { PRAZO_DA_VEZ_MS } from './vez'

const NOTAS = 'orgs/alfa/notas'
type Nota = { n: number; texto?: string; quando?: Instante }

let postgres: PostgresDeTeste
const pasta = mkdtempSync(join(tmpdir(), 'sala-'))
beforeAll(async () => {
  postgres = await abrirPostgresDeTeste()
})
afterAll(async () => {
  await postgres.parar()
  rmSync(pasta, { recursive: true, force: true })
})
// Without this, a clock moved forward in one test would still be ahead in the next.
afterEach(() => void vi.restoreAllMocks())

/**
 * Where a server keeps its data. Opening the same place again stands for a restart, and opening it
 * twice at once stands for two servers side by side.
 */
interface Lugar {
  dados: string
  databaseUrl?: string
}

/**
 * What a test may vary. Pieces left out become empty sets, so the application's own triggers,
 * routines and functions do not run here.
 */
interface Sala {
  acesso?: typeof salas.acesso
  gatilhos?: Record<string, Gatilho>
  rotinas?: Record<string, Rotina>
  funcoes?: Record<string, unknown>
  acertosAosPoucos?: Record<string, AcertoAosPoucos>
}

/**
 * Gives the pieces the shape of lazily imported modules: { avisar } becomes { 'avisar.ts': async
 * () => ({ default: avisar }) }. The key without its extension is the name used later, as in
 * rotinas/avisar.
 */
const comoArquivos = <T>(porNome: Record<string, T> = {}) =>
  Object.fromEntries(Object.entries(porNome).map(([nome, peca]) => [`${nome}.ts`, async () => ({ default: peca })]))

/**
 * Opens a server on a free port, closes it when the test ends and makes sure the environment alfa
 * exists. The test's access rules are spread last, so they can replace the open ones given to
 * notas.
 */
async function abrir(lugar: Lugar, sala: Sala = {}): Promise<Servidor> {
  const todos = { le: () => true, escreve: () => true }
  // The rotinas option is on only when there are gradual adjustments to run. The other tests call
  // porEmDia themselves, with the instant they want.
  const servidor = await abrirServidorCom(
    {
      ...salas,
      acesso: {
        ...salas.acesso,
        notas: todos,
        contas_longas: todos,
        linhas: { ...todos, indices: [['registroId']] },
        ...sala.acesso,
      },
      arquivos: { extratos: { ...todos, maximo: 1_000 }, sigilo: { ...todos, le: () => false, maximo: 1_000 } },
      modulos: {
        rotas: {},
        trabalhos: {},
        gatilhos: comoArquivos(sala.gatilhos),
        rotinas: comoArquivos(sala.rotinas),
        funcoes: comoArquivos(sala.funcoes) as never,
      },
      acertosAosPoucos: sala.acertosAosPoucos,
    },
    { porta: 0, registro: 'calado', rotinas: !!sala.acertosAosPoucos, ...lugar },
  )
  // Some tests also close the server by hand, so fechar has to bear being called twice.
  onTestFinished(() => servidor.fechar())
  // Merging an empty record creates alfa where it is absent and leaves alone what a reopened place
  // already holds.
  await servidor.banco.mesclar('orgs/alfa', {})
  return servidor
}

/**
 * Creates an account in alfa with its user record and logs a test page in with it. The record is
 * written before the login, and its name is what a trigger later sees as the author. The returned
 * chamar goes through the client's own route to a function, not straight into the server.
 */
async function entrar({ banco, contas, endereco }: Servidor, nome = 'ana') {
  const email = `${nome}@alfa.example`
  const senha = 'senha-de-teste'
  const { uid } = await contas.criar({ email, senha, marcas: { orgId: 'alfa' } })
  await banco.gravar(`orgs/alfa/usuarios/${uid}`, { uid, nome, email, role: 'Admin', ativo: true })
  const pagina = new PaginaDeTeste(endereco)
  onTestFinished(() => pagina.fechar())
  await pagina.nuvem.autenticacao.entrar(email, senha)
  const chamar = (funcao: string, dados: object) => noServidor(funcao, { nuvem: pagina.nuvem })(dados as never)
  return { pagina, chamar }
}

/**
 * The clock keeps running from the new point. performance.now is left alone, so tests can still
 * measure real time after this.
 */
function adiantarORelogio(ms: number): void {
  const agora = Date.now.bind(Date)
  vi.spyOn(Date, 'now').mockImplementation(() => agora() + ms)
}

/**
 * Makes a trigger on notas and the list it fills. An entry reads id:before>after with a blank for
 * what did not exist: creating a with n 1 gives a:>1, and deleting it gives a:1>.
 */
function anotador(antes?: (disparo: Disparo<Nota>) => unknown) {
  const vistos: string[] = []
  const anotar = gatilho<Nota>({
    colecao: 'notas',
    async executar(disparo) {
      // Runs before the entry is noted, so an attempt that throws here leaves no trace in the list
      // and one held here is not yet in it.
      await antes?.(disparo)
      vistos.push(`${disparo.id}:${disparo.antes?.n ?? ''}>${disparo.depois?.n ?? ''}`)
    },
  })
  return { vistos, anotar }
}

const novaPasta = (): Lugar => ({ dados: mkdtempSync(join(pasta, 'dados-')) })
/**
 * The server gets a folder of its own here too, besides a new database.
 */
const noPostgres = async (): Promise<Lugar> => ({ ...novaPasta(), databaseUrl: await postgres.novoBanco() })

describe.each([
  ['SQLite', async () => novaPasta()],
  ['PostgreSQL', noPostgres],
])('no %s', (_, novoLugar) => {
  test('os gatilhos veem cada mudança, na ordem, com quem a fez; o que não muda nada e o que se semeia não disparam', async () => {
    const disparos: Disparo<Nota>[] = []
    const { vistos, anotar } = anotador(disparo => disparos.push(disparo))
    const somar = gatilho<Nota>({
      colecao: 'notas',
      // Only a record stamped with 7 ms passes. The sum this trigger writes goes to the same
      // collection but carries no stamp, so it does not set off another sum.
      quando: ({ depois }) => depois?.quando?.toMillis() === 7,
      executar: async ({ id, depois }, { banco }) => banco.gravar(`${NOTAS}/${id}-soma`, { n: depois!.n + 10 }),
    })
    const servidor = await abrir(await novoLugar(), { gatilhos: { anotar, somar } })
    const { banco } = servidor
    const { pagina } = await entrar(servidor)
    // Written from the page, so that the event carries ana as its author.
    await gravarDocumento(documentoPorCaminho(pagina.banco, `${NOTAS}/a`), { n: 1 })
    // Same content as before, so no event may come of it.
    await banco.gravar(`${NOTAS}/a`, { n: 1 })
    await banco.semGatilhos().gravar(`${NOTAS}/semeada`, { n: 1 })
    // Creating a fails because it already exists, and the whole batch goes with it: recusada must
    // not reach the trigger either.
    await banco.escrever(banco.lote().gravar(`${NOTAS}/recusada`, { n: 1 }).criar(`${NOTAS}/a`, {})).catch(() => {})
    await banco.apagar(`${NOTAS}/a`)
    // Gives two events: b with n 2, then b-soma with 2 + 10 = 12. The Date written here must reach
    // the trigger as an Instante.
    await banco.gravar(`${NOTAS}/b`, { n: 2, quando: new Date(7) })
    await servidor.gatilhos.esperar()
    expect(vistos).toEqual(['a:>1', 'a:1>', 'b:>2', 'b-soma:>12'])
    expect(disparos[0]).toMatchObject({ ambiente: 'alfa', colecao: 'notas', autor: { nome: 'ana' } })
    expect(disparos[2]!.depois!.quando).toBeInstanceOf(Instante)
  })

  test('um registro do maior tamanho chega inteiro ao gatilho, antes e depois', async () => {
    const tamanhos: unknown[] = []
    const { anotar } = anotador(({ antes, depois }) => tamanhos.push([antes?.texto?.length, depois?.texto?.length]))
    const { banco, gatilhos } = await abrir(await novoLugar(), { gatilhos: { anotar } })
    const tamanho = 1_048_550
    // n changes while the text stays the same, since an identical second write would fire nothing.
    // That second event has to carry both versions, about two million characters.
    for (const n of [1, 2]) await banco.gravar(`${NOTAS}/a`, { n, texto: 'x'.repeat(tamanho) })
    await gatilhos.esperar()
    expect(tamanhos).toEqual([
      [undefined, tamanho],
      [tamanho, tamanho],
    ])
  })

  test('o gatilho que falha é repetido e só segura o mesmo registro; o que empaca não segura outro gatilho', async () => {
    let quebrado = true
    // Fails only on the first change of a. The second change of a does not fail by itself, so its
    // absence from the list shows that it waits for the first.
    const falho = anotador(({ id, depois }) => {
      if (quebrado && id === 'a' && depois?.n === 1) throw new Error('quebrou')
    })
    let soltar = () => {}
    const preso = new Promise<void>(pronto => (soltar = pronto))
    const lento = anotador(() => preso)
    const servidor = await abrir(await novoLugar(), { gatilhos: { falho: falho.anotar, lento: lento.anotar } })
    const registrado = vi.spyOn(servidor.registro, 'error')
    // The order matters: both changes of a come before b, so b can only be noted if the failure of
    // a does not hold up other records.
    for (const [id, n] of [['a', 1] as const, ['a', 2], ['b', 1]]) await servidor.banco.gravar(`${NOTAS}/${id}`, { n })
    // At this point the other trigger is still stuck on its promise. It is released even if the
    // expectation fails, so that it does not stay pending.
    await vi.waitFor(() => expect(falho.vistos).toEqual(['b:>1'])).finally(soltar)
    await expect(servidor.gatilhos.esperar()).rejects.toThrow('quebrou')
    expect(registrado.mock.calls[0]![0]).toMatchObject({ gatilho: 'falho', registro: 'notas/a', falhas: 1 })
    quebrado = false
    // Nobody asks for the retry: once the cause is gone, the held changes of a run by themselves,
    // in their order.
    await vi.waitFor(() => expect(falho.vistos).toEqual(['b:>1', 'a:>1', 'a:1>2']))
  })

  test('o que acaba durante um commit sai com o seguinte; se um falha, o gatilho repete, e nunca vê um registro voltar atrás', async () => {
    const [um, outro] = [anotador(), anotador()]
    const servidor = await abrir(await novoLugar(), { gatilhos: { um: um.anotar, outro: outro.anotar } })
    const { banco, gatilhos } = servidor
    const registrado = vi.spyOn(servidor.registro, 'error').mockImplementation(() => {})
    let gravou = () => {}
    const tudoGravado = new Promise<void>(pronto => (gravou = pronto))
    let saidas = 0
    // Taken before the spy goes in, so the replacement can call the real method without calling
    // itself.
    const { escrever } = Banco.prototype
    vi.spyOn(Banco.prototype, 'escrever').mockImplementation(async function (this: Banco, lote) {
      // Recognises the batches that remove finished events. The first of them waits until the
      // notes are written and then fails, so events already run are still in the database and have
      // to run again.
      const sai = lote.escritas.some(({ op, caminho }) => op === 'apagar' && caminho.includes('/disparos/'))
      if (sai && ++saidas === 1) {
        await tudoGravado
        throw new Error('o banco caiu')
      }
      return escrever.call(this, lote)
    })
    for (const n of [1, 2, 3]) await banco.gravar(`${NOTAS}/a`, { n })
    const lote = banco.lote()
    for (let n = 0; n < 50; n++) lote.gravar(`${NOTAS}/n${n}`, { n })
    await banco.escrever(lote)
    gravou()
    await vi.waitFor(() => expect(registrado).toHaveBeenCalled())
    await banco.gravar(`${NOTAS}/b`, { n: 1 })
    await gatilhos.esperar()
    for (const { vistos } of [um, outro]) {
      const deA = vistos.filter(visto => visto.startsWith('a:'))
      // Drops repeats that follow each other and keeps the rest: >1, >1, 1>2 becomes >1, 1>2. Had
      // the trigger gone back to an older change after a newer one, the extra entry would remain
      // and the comparison would fail.
      expect(deA.filter((visto, i) => visto !== deA[i - 1])).toEqual(['a:>1', 'a:1>2', 'a:2>3'])
      // 3 changes of a, 50 notes from the batch and b make 54 distinct events for each trigger.
      expect(new Set(vistos).size).toBe(54)
    }
    // More than 108 entries proves that some events were repeated after the failed commit.
    expect(um.vistos.length + outro.vistos.length).toBeGreaterThan(2 * 54)
    // The two triggers had at least 108 events to remove, so fewer than 54 removing commits means
    // that they left in groups.
    expect(saidas).toBeLessThan(54)
  })

  test('morto no meio de um gatilho, o que faltava roda no servidor seguinte', async () => {
    const lugar = await novoLugar()
    const entrada = join(import.meta.dirname, 'gatilhos/processoDeTeste.ts')
    // A separate process is needed because SIGKILL gives it no chance to close or to pass its turn
    // on. Its first output is the signal to kill it, and its exit is awaited before the same data
    // is opened here.
    const filho = spawn(process.execPath, ['--import', 'tsx', entrada, lugar.dados, lugar.databaseUrl ?? ''], {
      stdio: ['ignore', 'pipe', 'inherit'],
    })
    onTestFinished(() => void filho.kill('SIGKILL'))
    await once(filho.stdout, 'data')
    filho.kill('SIGKILL')
    await once(filho, 'exit')
    const { vistos, anotar } = anotador()
    const { gatilhos } = await abrir(lugar, { gatilhos: { anotar } })
    // The dead process may still hold the turn, so the clock jumps by one whole term to let it
    // expire.
    adiantarORelogio(PRAZO_DA_VEZ_MS)
    await gatilhos.esperar()
    expect(vistos).toEqual(['a:>1', 'a:1>2'])
  })

  test('a rotina roda em cada ambiente, recupera a hora perdida uma vez só e repete apenas onde falhou', async () => {
    const rodadas: string[] = []
    // 18:00 in the -03:00 offset used below is 21:00 UTC, hence the T21 in the expected entries.
    // It fails in alfa only, and after noting the run.
    const avisar = rotinaPorAmbiente({
      quando: '0 18 * * *',
      async executar({ ambiente, marcada }) {
        rodadas.push(`${ambiente} ${marcada.toISOString().slice(5, 13)}`)
        if (ambiente === 'alfa') throw new Error('quebrou')
      },
    })
    const lugar = await novoLugar()
    const porEmDia = async ({ rotinas }: Servidor, hora: string) => {
      await rotinas.porEmDia(Date.parse(`2030-03-${hora}-03:00`))
      return rodadas.splice(0)
    }
    const primeiro = await abrir(lugar, { rotinas: { avisar } })
    await primeiro.banco.gravar('orgs/beta', {})
    // The first pass only sets the starting point: no earlier hour is made up for.
    expect(await porEmDia(primeiro, '01T12:00')).toEqual([])
    expect(await porEmDia(primeiro, '01T18:00')).toEqual(['alfa 03-01T21', 'beta 03-01T21'])
    await primeiro.fechar()

    const segundo = await abrir(lugar, { rotinas: { avisar } })
    // Two runs were missed, on the 2nd and the 3rd, and only the latest is made up for.
    expect(await porEmDia(segundo, '04T09:00')).toEqual(['alfa 03-03T21', 'beta 03-03T21'])
    // beta succeeded and is left alone. alfa gets two more attempts, three in all for the same
    // hour, and then no more.
    for (const deNovo of [['alfa 03-03T21'], ['alfa 03-03T21'], []])
      expect(await porEmDia(segundo, '04T09:01')).toEqual(deNovo)

    await segundo.rotinas.rodar('avisar', 'beta', new Date('2030-05-05T05:00Z'))
    expect(rodadas.splice(0)).toEqual(['beta 05-05T05'])
    // Without an environment it runs in both. The failure in alfa comes out as the error but does
    // not stop beta, so two runs are noted.
    await expect(segundo.rotinas.rodar('avisar')).rejects.toThrow('quebrou')
    expect(rodadas).toHaveLength(2)
  })

  test.each([
    ['entrou', 'b', { n: 1 }, 2],
    ['mudou', 'a', { n: 1, texto: 'outro' }, 2],
    ['saiu', 'a', { n: 2 }, 2],
    ['nada tem com ela', 'b', { n: 2 }, 1],
  ])('a transação com consulta, quando um registro %s', async (_, id, dados, vezesEsperadas) => {
    const { banco } = await abrir(await novoLugar())
    await banco.gravar(`${NOTAS}/a`, { n: 1 })
    let vezes = 0
    await banco.transacao(async t => {
      const achadas = await t.buscar(NOTAS, { filtros: [['n', '==', 1]] })
      // Written outside the transaction, between its query and its commit, and only on the first
      // attempt; otherwise each retry would meet a new conflict. What counts is whether the record
      // matches n == 1 before or after the change, so b with n 2 forces no retry.
      if (++vezes === 1) await banco.gravar(`${NOTAS}/${id}`, dados)
      t.gravar('totais/notas', { total: achadas.length })
    })
    expect(vezes).toBe(vezesEsperadas)
  })

  test('o contador, disputado por muitos, não pula nem repete, nem quando alguém desiste', async () => {
    const { banco } = await abrir(await novoLugar())
    const tirar = (_: unknown, i: number) =>
      banco.transacao(async t => {
        // Both numbers are asked for at once inside the same transaction and still have to differ.
        const dois = await Promise.all([1, 2].map(() => t.proximoNumero('orgs/alfa/contadores/notas', 101)))
        if (i % 4 === 0) throw new Error('desistiu')
        return dois
      })
    const tirados = await Promise.allSettled(Array.from({ length: 40 }, tirar))
    // Of 40 attempts, the 10 whose index divides by 4 give up and the other 30 take two numbers
    // each. That must give exactly 101 to 160, so the numbers of those who gave up went back into
    // use.
    const numeros = tirados.flatMap(r => (r.status === 'fulfilled' ? r.value : [])).sort((a, b) => a - b)
    expect(numeros).toEqual(Array.from({ length: 60 }, (_, i) => 101 + i))
  })

  test('com a mesma chave a função age uma vez e responde igual; a recusa não gasta a chave', async () => {
    const emitir = funcao({
      entrada: z.object({ chave: z.string(), valor: z.number() }),
      quem: () => true,
      executar: ({ chave, valor }, { umaVez }) =>
        umaVez(chave, async t => {
          if (valor < 0) throw new ErroDaNuvem('failed-precondition', 'Negativo?')
          const numero = await t.proximoNumero('orgs/alfa/contadores/notas')
          t.criar(`${NOTAS}/${numero}`, { valor })
          return { numero, em: Instante.agora() }
        }),
    })
    const servidor = await abrir(await novoLugar(), { funcoes: { emitir } })
    const ana = await entrar(servidor)
    const bia = await entrar(servidor, 'bia')
    // The key has a slash in it, which is also what separates the parts of a record's path.
    const pedido = { chave: 'k/1', valor: 5 }
    // Refused with the same key that the next calls use: had the refusal spent it, they could not
    // succeed.
    await expect(ana.chamar('emitir', { ...pedido, valor: -5 })).rejects.toThrow('Negativo?')
    // Three equal requests at the same time: one does the work and the others must get its very
    // answer, with the same number and instant.
    const [primeira, ...outras] = await Promise.all([1, 2, 3].map(() => ana.chamar('emitir', pedido)))
    expect([...outras, await ana.chamar('emitir', pedido)]).toEqual([primeira, primeira, primeira])
    // A used key is refused when the content differs, and also when the same content comes from
    // another person.
    await expect(ana.chamar('emitir', { ...pedido, valor: 6 })).rejects.toMatchObject({ code: 'already-exists' })
    await expect(bia.chamar('emitir', pedido)).rejects.toMatchObject({ code: 'already-exists' })
    // The number is 2, so neither the refusals nor the repeats used one up.
    expect(await ana.chamar('emitir', { ...pedido, chave: 'k/2' })).toMatchObject({ numero: 2 })

    // Moves only the instant handed to the cleaning. After 59 days both answered keys, k/1 and
    // k/2, are still remembered; after 61 neither is. The refused requests left nothing to count.
    const lembrados = async (dias: number) => {
      await esquecerPedidosAntigos(servidor.banco, 'alfa', Date.now() + dias * 86_400_000)
      return servidor.banco.contar('orgs/alfa/pedidos_atendidos')
    }
    expect([await lembrados(59), await lembrados(61)]).toEqual([2, 0])
  })

  test('a função lê o arquivo que lhe apontam só se quem chama o pode ler', async () => {
    const importar = funcao({
      entrada: z.object({ caminho: z.string() }),
      quem: () => true,
      executar: async ({ caminho }, { lerArquivo }) => String(await lerArquivo(caminho)),
    })
    const servidor = await abrir(await novoLugar(), { funcoes: { importar } })
    const { chamar } = await entrar(servidor)
    const enviarEChamar = async (caminho: string) => {
      // Stored directly by the server, so the file does exist in all three cases and the refusal
      // can only come from the caller's right to read it.
      await servidor.arquivos.guardar({ caminho, bytes: Buffer.from('saldo') })
      return chamar('importar', { caminho }).catch((erro: ErroDaNuvem) => erro.code)
    }
    expect(await enviarEChamar('orgs/alfa/extratos/a.ofx')).toBe('saldo')
    expect(await enviarEChamar('orgs/alfa/sigilo/a.ofx')).toBe('storage/unauthorized')
    expect(await enviarEChamar('orgs/beta/extratos/a.ofx')).toBe('storage/unauthorized')
  })

  test('cinco mil linhas entram num commit e voltam inteiras, mesmo regravadas no meio da leitura', async () => {
    type Conta = { vez: number; itens: { id: string; vez: number; texto: string }[] }
    const forma: ComLinhas<Conta, 'itens'> = { colecao: 'contas_longas', linhas: 'linhas', campo: 'itens' }
    // vez is repeated on the head and on each line, so a reading that mixes two versions shows in
    // the comparison. With 5,000 lines of 1,500 characters, the first account holds 7.5 million
    // characters of text.
    const conta = (vez: number, quantas: number): Conta => ({
      vez,
      itens: Array.from({ length: quantas }, (_, i) => ({ id: `p${i}`, vez, texto: 'x'.repeat(1_500) })),
    })
    const servidor = await abrir(await novoLugar())
    const { banco } = servidor
    const gravar = (qual: Conta) => banco.transacao(t => gravarComLinhas(t, 'alfa', forma, 'c', qual))
    const commits = vi.fn()
    // Listens only during the first write, so that the count is of that write alone.
    const parar = servidor.armazem.ouvir(commits)
    await gravar(conta(1, 5_000))
    parar()
    expect(commits).toHaveBeenCalledOnce()
    expect(await lerComLinhas(banco, 'alfa', forma, 'c')).toEqual({ ...conta(1, 5_000), id: 'c' })
    // The page's reader takes the connection, the environment and the actor from shared state, so
    // the three must be set before it is called.
    usarNuvem((await entrar(servidor)).pagina.nuvem)
    ligarAmbiente('alfa')
    ligarAtor({} as Ator)
    expect(await lerNaPagina(forma, 'c')).toEqual({ ...conta(1, 5_000), id: 'c' })

    await gravar(conta(2, 3))
    // The shorter version must also remove the 4,997 lines left over from the first.
    expect(await banco.contar('orgs/alfa/linhas')).toBe(3)
    let leituras = 0
    const lida = await juntarLinhas(forma, 'c', async (colecao, filtro) => {
      // Rewrites the account just before the second search, when the first has already seen
      // version 2. The result must be version 3 whole, never the head of one with the lines of the
      // other.
      if (++leituras === 2) await gravar(conta(3, 3))
      return banco.buscar(`orgs/alfa/${colecao}`, { filtros: [filtro] })
    })
    expect(lida).toEqual({ ...conta(3, 3), id: 'c' })
    expect(await lerComLinhas(banco, 'alfa', forma, 'outra')).toBeNull()
  })
})

test('o acerto que leva tempo não faz ninguém esperar pelo servidor; parado a meio recomeça, e acabado não se repete', async () => {
  let comecou = 0
  let acaba = false
  // On the first start it hangs until closing the server aborts the signal, then throws, so it
  // does not count as done. On the second it ends at once.
  const contas: AcertoAosPoucos = async (_, sinal) => {
    comecou++
    if (!acaba) await once(sinal, 'abort')
    sinal.throwIfAborted()
  }
  const lugar = novaPasta()
  const partir = () => abrir(lugar, { acertosAosPoucos: { contas } })
  // Getting past this line already shows that opening does not wait for the adjustment.
  await (await partir()).fechar()
  acaba = true
  const segundo = await partir()
  await expect.poll(() => segundo.banco.ler('acertos/contas')).toMatchObject({ feito: true })
  await segundo.fechar()
  await partir()
  // Two starts for three servers: the interrupted one and the one that finished. The third found
  // it done.
  expect(comecou).toBe(2)
})

test('a rotina que trava num ambiente não segura os outros, nem nas horas seguintes', async () => {
  const rodadas: string[] = []
  const avisar = rotinaPorAmbiente({
    quando: '0 * * * *',
    async executar({ ambiente }) {
      rodadas.push(ambiente)
      // Never settles, so alfa stays busy for the rest of the test.
      if (ambiente === 'alfa') await new Promise(() => {})
    },
  })
  let acabar = () => {}
  const demorada = rotina({ quando: '0 * * * *', executar: () => new Promise<void>(acabou => (acabar = acabou)) })
  const { banco, rotinas } = await abrir(novaPasta(), { rotinas: { avisar, demorada } })
  await banco.gravar('orgs/beta', {})
  // The first pass only sets the starting point and the other two each bring one hour. beta runs
  // in both; alfa runs once, because it is still stuck when the second comes.
  for (const horas of [0, 1, 2]) await rotinas.porEmDia(Date.now() + horas * 3_600_000)
  expect(rodadas).toEqual(['alfa', 'beta', 'beta'])

  // A que acaba depois de já ninguém esperar por ela também rodou.
  expect(await banco.ler('rotinas/demorada')).not.toHaveProperty('ultimaRodadaEm')
  acabar()
  await expect.poll(() => banco.ler('rotinas/demorada')).toHaveProperty('ultimaRodadaEm')
})

test('a rotina que diz onde tem trabalho só passa por aí e por onde ainda falha; sem nada a fazer, rodou na mesma', async () => {
  const rodadas: string[] = []
  const gravados = new Set<string>()
  let quebrada = true
  const avisar = rotinaPorAmbiente({
    quando: '* * * * *',
    // The work depends on the minute being run: a line with registroId 3 starts to count at minute
    // 3.
    ondeHaTrabalho: marcada => [{ colecao: 'linhas', filtros: [['registroId', '<=', marcada.getUTCMinutes()]] }],
    async executar({ ambiente }) {
      rodadas.push(ambiente)
      if (quebrada) throw new Error('quebrou')
    },
  })
  const { banco, armazem, rotinas } = await abrir(novaPasta(), { rotinas: { avisar } })
  for (const ambiente of ['beta', 'gama']) await banco.gravar(`orgs/${ambiente}`, {})
  await rotinas.porEmDia(Date.parse('2030-03-01T12:00Z'))
  // Notes the environment of each commit from here on, to show later that looking for work wrote
  // nothing in beta or gama.
  armazem.ouvir(({ ambiente }) => void gravados.add(ambiente))
  const rodar = async (minuto: number) => {
    await rotinas.porEmDia(Date.parse('2030-03-01T12:00Z') + minuto * 60_000)
    return rodadas.splice(0)
  }
  expect(await rodar(1)).toEqual([])
  expect(await banco.ler('rotinas/avisar')).toHaveProperty('ultimaRodadaEm')

  // apagada has a line but no record of its own under orgs, so it must not be visited.
  for (const ambiente of ['alfa', 'apagada']) await banco.gravar(`orgs/${ambiente}/linhas/a`, { registroId: 3 })
  const vezes: string[][] = []
  for (const minuto of [2, 3, 4, 5]) vezes.push(await rodar(minuto))
  // Nothing at minute 2, since 3 <= 2 is false. From minute 3 on alfa runs and fails three times
  // in a row, enough to raise the alert.
  expect(vezes).toEqual([[], ['alfa'], ['alfa'], ['alfa']])
  await banco.apagar('orgs/alfa/linhas/a')
  quebrada = false
  // The work is gone by minute 6, but alfa is visited once more because its last run failed. That
  // run succeeds and settles the alert, so minute 7 has nowhere to go.
  expect([await rodar(6), await rodar(7)]).toEqual([['alfa'], []])
  const alerta = () => banco.ler('plataforma_alertas/rotina-avisar')
  const resolvido = await alerta()
  expect(resolvido).toHaveProperty('resolvidoEm')
  expect([...gravados].sort()).toEqual(['', 'alfa', 'apagada'])

  // Duas falhas, uma hora sem nada a fazer, e outras duas: nunca três seguidas.
  for (const minuto of [8, 12]) {
    quebrada = true
    // registroId 0 matches at any minute. In the first round minutes 8 and 9 fail, 10 succeeds
    // without work left and 11 is empty; the second round does the same from 12 to 15.
    await banco.gravar('orgs/alfa/linhas/a', { registroId: 0 })
    expect([await rodar(minuto), await rodar(minuto + 1)]).toEqual([['alfa'], ['alfa']])
    await banco.apagar('orgs/alfa/linhas/a')
    quebrada = false
    expect([await rodar(minuto + 2), await rodar(minuto + 3)]).toEqual([['alfa'], []])
  }
  // The settled alert is unchanged, so two failures were not added to the next two.
  expect(await alerta()).toEqual(resolvido)
})

test('com dois servidores, cada mudança e cada hora marcada rodam uma vez, e as de um registro na ordem', async () => {
  // The short wait makes each run last long enough for the two servers to overlap if nothing kept
  // them apart.
  const { vistos, anotar } = anotador(() => new Promise(seguir => setTimeout(seguir, 2)))
  const executar = vi.fn(async () => {})
  const sala = { gatilhos: { anotar }, rotinas: { avisar: rotinaPorAmbiente({ quando: '0 * * * *', executar }) } }
  const lugar = await noPostgres()
  const dois = [await abrir(lugar, sala), await abrir(lugar, sala)]
  const contar = ({ banco }: Servidor) => banco.mesclar(`${NOTAS}/a`, { n: somarAoCampo(1) })
  // The increments go to the two servers in turn, all at once. Each event must start from the
  // value where the previous one ended: a:>1, a:1>2 and so on up to a:39>40.
  await Promise.all(Array.from({ length: 40 }, (_, i) => contar(dois[i % 2]!)))
  await Promise.all(dois.map(({ gatilhos }) => gatilhos.esperar()))
  expect(vistos).toEqual(Array.from({ length: 40 }, (_, i) => `a:${i || ''}>${i + 1}`))

  // The first instant only sets the starting point. At the second, both servers compete for the
  // same hour and one run is expected.
  for (const agora of [Date.now(), Date.now() + 3_600_000])
    await Promise.all(dois.map(({ rotinas }) => rotinas.porEmDia(agora)))
  expect(executar).toHaveBeenCalledOnce()
})

test('um servidor não abre ao lado de outro que mantém outras coisas nos dados, nem lhe muda nada; parado esse, nada fica por completar', async () => {
  const lugar = await noPostgres()
  // The two rooms differ only in what is kept about notas: one asks for an index on n, the other
  // for the field dono copied from the folder.
  const notasCom = (regra: object): Sala => ({ acesso: { notas: { le: () => true, escreve: () => true, ...regra } } })
  const antiga = notasCom({ indices: [['n']] })
  const nova = notasCom({ herda: [{ campo: 'dono', de: 'pastas', por: 'pasta', valor: 'dono' }] })
  const recusado = /^Um servidor de outra versão ainda usa este banco \(este computador\)\. Pare-o antes/

  const dono = new pg.Client(lugar.databaseUrl)
  await dono.connect()
  onTestFinished(() => dono.end())
  // Read through a separate connection, so the comparison does not depend on either server.
  const indices = async () => (await dono.query('SELECT * FROM indices ORDER BY numero')).rows

  const velho = await abrir(lugar, antiga)
  const osDoVelho = await indices()
  await velho.banco.gravar('orgs/alfa/pastas/p', { dono: 'ana' })
  await expect(abrir(lugar, nova)).rejects.toThrow(recusado)
  // Written after the refusal and without dono, which the old server knows nothing about. The new
  // one has to fill it in when it opens at last.
  await velho.banco.gravar(`${NOTAS}/a`, { n: 1, pasta: 'p' })
  expect(await indices()).toEqual(osDoVelho)
  await velho.fechar()

  const novo = await abrir(lugar, nova)
  expect(await novo.banco.ler(`${NOTAS}/a`)).toMatchObject({ n: 1, dono: 'ana' })
  // The refusal works the other way round too, and a gradual adjustment that the open server lacks
  // is enough to cause it. Only an equal room opens alongside.
  await expect(abrir(lugar, antiga)).rejects.toThrow(recusado)
  // O que este não acertou, o novo também o deixava por acertar.
  const comAcerto = { ...nova, acertosAosPoucos: { contas: async () => {} } }
  await expect(abrir(lugar, comAcerto)).rejects.toThrow(recusado)
  await abrir(lugar, nova)
})

test('a vez dos gatilhos toma-se uma vez para todos, renova-se quando está a acabar, e quem fecha passa-a a outro', async () => {
  const lugar = await noPostgres()
  const abrirCom = async () => {
    const { vistos, anotar } = anotador()
    // The same annotator under three names, so one change gives three entries in the list of
    // whichever server has the turn.
    return { vistos, ...(await abrir(lugar, { gatilhos: { anotar, outro: anotar, ultimo: anotar } })) }
  }
  const [um, outro] = [await abrirCom(), await abrirCom()]
  let gravadas = 0
  // Counts the commits that touch disparos. It must stay at 1 through the first four changes, and
  // reach 2 only when the turn is close to its end and gets renewed.
  outro.armazem.ouvir(({ mudancas }) => {
    if (mudancas.some(({ colecao }) => colecao === 'disparos')) gravadas++
  })
  const mudar = async ({ banco }: Servidor) => {
    await banco.mesclar(`${NOTAS}/a`, { n: somarAoCampo(1) })
    await Promise.all([um, outro].map(({ gatilhos }) => gatilhos.esperar()))
    return [um, outro].map(({ vistos }) => vistos.splice(0).length)
  }
  // Either server may win the turn, so the result is [3, 0] or [0, 3]. The later changes must give
  // the same pair, whichever server makes them.
  const [primeira, segunda] = await mudar(um)
  expect(primeira! + segunda!).toBe(3)
  for (const quem of [outro, um, outro]) expect(await mudar(quem)).toEqual([primeira, segunda])
  await expect.poll(() => gravadas).toBe(1)

  // 70% of the term has gone by: late enough to renew and too early to expire, so the turn stays
  // where it was.
  adiantarORelogio(PRAZO_DA_VEZ_MS * 0.7)
  expect(await mudar(outro)).toEqual([primeira, segunda])
  await expect.poll(() => gravadas).toBe(2)

  const [quemTem, quemFica] = primeira ? [um, outro] : [outro, um]
  await quemTem.fechar()
  const desde = performance.now()
  await quemFica.banco.mesclar(`${NOTAS}/a`, { n: somarAoCampo(1) })
  await quemFica.gatilhos.esperar()
  expect(quemFica.vistos).toHaveLength(3)
  // Measured in real time. Less than a third of the term means that the turn was handed over on
  // closing, not waited out.
  expect(performance.now() - desde).toBeLessThan(PRAZO_DA_VEZ_MS / 3)
})

test('quem fecha a meio de um gatilho demorado passa os outros a quem fica, e ninguém lho repete', async () => {
  const lugar = await noPostgres()
  let acabar = () => {}
  const preso = new Promise<void>(acabou => (acabar = acabou))
  const demorados: string[] = []
  const abrirCom = async (quem: string) => {
    const { vistos, anotar } = anotador()
    const demorar = gatilho<Nota>({
      colecao: 'notas',
      async executar({ id }) {
        demorados.push(`${quem} ${id}`)
        // Holds the run in the server that is leaving, and only there.
        if (quem === 'sai') await preso
      },
    })
    return { vistos, ...(await abrir(lugar, { gatilhos: { anotar, demorar } })) }
  }
  const sai = await abrirCom('sai')
  await sai.banco.gravar(`${NOTAS}/a`, { n: 1 })
  await expect.poll(() => [...demorados, ...sai.vistos]).toEqual(['sai a', 'a:>1'])
  const fica = await abrirCom('fica')
  // Not awaited on purpose: closing cannot end while the slow run is held, and what matters is
  // what the other server does meanwhile.
  const fechado = sai.fechar()
  for (const id of ['a', 'b']) await fica.banco.gravar(`${NOTAS}/${id}`, { n: 2 })
  await expect.poll(() => fica.vistos, { timeout: PRAZO_DA_VEZ_MS / 3 }).toEqual(['a:1>2', 'b:>2'])
  // The other server takes b but leaves the second change of a waiting, because the first is still
  // running in the server that is closing.
  await expect.poll(() => demorados).toEqual(['sai a', 'fica b'])
  acabar()
  await fechado
  adiantarORelogio(PRAZO_DA_VEZ_MS)
  await fica.banco.gravar(`${NOTAS}/c`, { n: 1 })
  await fica.gatilhos.esperar()
  // The first change of a appears once, as sai a, even after the whole term has passed. Its second
  // change ran in the other server after the first had ended.
  expect(demorados).toEqual(['sai a', 'fica b', 'fica a', 'fica c'])
})

test('a vez dos gatilhos que outro processo tomou acaba logo, digam os relógios o que disserem', async () => {
  const donos: unknown[] = []
  const { anotar } = anotador(async ({ id }) => {
    donos.push((await banco.ler<{ dono: string }>(vezDosGatilhos('alfa')))!.dono)
    // In the middle of its own run, the trigger writes another owner into the turn, valid for one
    // second.
    if (id === 'a') await banco.gravar(vezDosGatilhos('alfa'), { dono: 'outro', ate: Date.now() + 1_000 })
  })
  const { banco, gatilhos } = await abrir(novaPasta(), { gatilhos: { anotar } })
  await banco.escrever(banco.lote().gravar(`${NOTAS}/a`, { n: 1 }).gravar(`${NOTAS}/b`, { n: 1 }))
  await gatilhos.esperar()
  // Two runs, one for a and one for b, and neither saw the other owner: b waited for the turn to
  // come back and a was not repeated.
  expect(donos).toHaveLength(2)
  expect(donos).not.toContain('outro')
})

test('o disparo que falhou com o relógio adiantado não espera por essas horas, se o acertam a meio da volta', async () => {
  const lugar = novaPasta()
  const falha = () => {
    throw new Error('quebrou')
  }
  // Both events fail here, so the next server starts with them still to be done.
  const antes = await abrir(lugar, { gatilhos: { anotar: anotador(falha).anotar } })
  for (const id of ['a', 'b']) await antes.banco.gravar(`${NOTAS}/${id}`, { n: 1 })
  await antes.fechar()
  adiantarORelogio(5 * 3_600_000)
  let falhou = false
  const { vistos, anotar } = anotador(({ id }) => {
    // The clock goes back while b runs, after a has failed five hours ahead. A retry time kept
    // from that failure would lie hours away, but a must be noted within the 5 seconds allowed
    // below.
    if (id === 'b') vi.restoreAllMocks()
    else if (!falhou) {
      falhou = true
      falha()
    }
  })
  await abrir(lugar, { gatilhos: { anotar } })
  await expect.poll(() => vistos, { timeout: 5_000 }).toEqual(['b:>1', 'a:>1'])
})

test('no SQLite, os gatilhos de quem abre não esperam pela vez de um processo que morreu', async () => {
  const lugar = novaPasta()
  const morto = await abrir(lugar)
  // Written by hand to look like a process that died just after taking the turn, with the full
  // term still ahead.
  await morto.banco.gravar(vezDosGatilhos('alfa'), { dono: 'morto', ate: Date.now() + PRAZO_DA_VEZ_MS })
  await morto.fechar()
  const { vistos, anotar } = anotador()
  const { banco, gatilhos } = await abrir(lugar, { gatilhos: { anotar } })
  const desde = performance.now()
  await banco.gravar(`${NOTAS}/a`, { n: 1 })
  await gatilhos.esperar()
  expect(vistos).toEqual(['a:>1'])
  expect(performance.now() - desde).toBeLessThan(PRAZO_DA_VEZ_MS / 3)
})

test('rotinas e gatilhos dão a vez no banco a quem espera; a rotina que alguém manda rodar, não', async () => {
  const marcados: unknown[] = []
  // Notes what ninguemEspera says during the run itself, not before or after it.
  const anotar = (quem: string) => async () => void marcados.push([quem, ninguemEspera()])
  const { banco, rotinas, gatilhos } = await abrir(novaPasta(), {
    gatilhos: { seguir: gatilho({ colecao: 'notas', executar: anotar('gatilho') }) },
    rotinas: { avisar: rotina({ quando: '0 * * * *', executar: anotar('rotina') }) },
  })
  for (const horas of [0, 1]) await rotinas.porEmDia(Date.now() + horas * 3_600_000)
  await rotinas.rodar('avisar')
  await banco.gravar(`${NOTAS}/a`, { n: 1 })
  await gatilhos.esperar()
  // The first pass runs nothing, so there is one entry for the timed routine, one for the routine
  // started by hand and one for the trigger.
  expect(marcados).toEqual([
    ['rotina', true],
    ['rotina', false],
    ['gatilho', true],
  ])
})

test('o que falha três vezes, ou fica preso uma hora, vira um alerta até dar certo', async () => {
  let quebrada = true
  const executar = async () => {
    // Two lines, because the alert must keep only the first.
    if (quebrada) throw new Error('sem índice\nna segunda linha')
  }
  const sala = {
    gatilhos: { anotar: gatilho({ colecao: 'notas', executar }) },
    rotinas: { avisar: rotinaPorAmbiente({ quando: '* * * * *', executar }) },
  }
  const { banco, rotinas, gatilhos } = await abrir(novaPasta(), sala)
  const alertas = async () =>
    (await banco.buscar<AlertaDaPlataforma>('plataforma_alertas')).map(
      ({ id, ambientes, resolvidoEm }) => `${id} ${ambientes} ${resolvidoEm ? 'resolvido' : 'aberto'}`,
    )
  // A de todo minuto nunca tenta três vezes o mesmo: são as seguidas que contam.
  const rodar = async (minutos: readonly number[]) => {
    for (const minuto of minutos) await rotinas.porEmDia(Date.parse('2030-03-01T12:00Z') + minuto * 60_000)
  }
  // Minute 0 only sets the starting point, so this makes two failures. Minute 3 brings the third,
  // and the alert with it.
  await rodar([0, 1, 2])
  expect(await alertas()).toEqual([])
  await rodar([3])
  expect(await alertas()).toEqual(['rotina-avisar alfa aberto'])
  expect(await banco.ler('plataforma_alertas/rotina-avisar')).toMatchObject({ erro: 'sem índice' })
  expect(await banco.ler('rotinas/avisar')).not.toHaveProperty('ultimaRodadaEm')

  await banco.gravar(`${NOTAS}/a`, { n: 1 })
  await expect(gatilhos.esperar()).rejects.toThrow('sem índice')
  // One hour after the failure of a, the next change is enough for the alert to be raised, without
  // three failures of the trigger.
  adiantarORelogio(3_600_000)
  await banco.gravar(`${NOTAS}/b`, { n: 1 })
  await vi.waitFor(async () => expect(await alertas()).toContain('gatilho-anotar alfa aberto'))

  quebrada = false
  await rodar([4])
  // Restored first, so the three hours count from the real clock and not from the one already
  // moved.
  vi.restoreAllMocks()
  adiantarORelogio(10_800_000)
  await banco.gravar(`${NOTAS}/c`, { n: 1 })
  await gatilhos.esperar()
  expect(await alertas()).toEqual(['gatilho-anotar alfa resolvido', 'rotina-avisar alfa resolvido'])
  expect(await banco.ler('rotinas/avisar')).toMatchObject({ ultimaRodadaEm: expect.stringMatching(/^\d{4}-/) })
})

test('a rotina que morre três vezes com o processo é dita por quem a acha largada, e só depois de ninguém estar nela', async () => {
  const executar = vi.fn(async () => {})
  const { banco, rotinas } = await abrir(novaPasta(), {
    rotinas: { avisar: rotinaPorAmbiente({ quando: '0 0 1 * *', executar }) },
  })
  // Sets the starting point before the hour under test, which is midnight of 1 March at -03:00, or
  // 03:00 UTC.
  await rotinas.porEmDia(Date.parse('2030-02-15T03:00Z'))
  const hora = Date.parse('2030-03-01T03:00Z')
  const agora = Date.now()
  // Takes the turn for that hour and does nothing more, as a process that died while running would
  // leave it.
  const morrer = (haMs: number) => tomarAVez(banco, 'orgs/alfa/vezes_das_rotinas/avisar', hora, agora - haMs)
  for (const minutos of [3, 2]) await morrer(minutos * 60_000)
  await morrer(0)
  const alerta = () => banco.ler<AlertaDaPlataforma>('plataforma_alertas/rotina-avisar')
  // The third turn was taken just now and somebody could still be in it, so there is no alert yet.
  // Only after the term has passed is the hour given up.
  await rotinas.porEmDia(hora)
  expect(await alerta()).toBeNull()

  adiantarORelogio(PRAZO_DA_VEZ_MS)
  await rotinas.porEmDia(hora)
  expect(await alerta()).toMatchObject({
    ambientes: ['alfa'],
    erro: 'Três tentativas não chegaram ao fim: esta hora já não se tenta.',
  })
  expect(executar).not.toHaveBeenCalled()
  // The next month is a new hour with its own attempts: it runs once and settles the alert.
  await rotinas.porEmDia(Date.parse('2030-04-01T03:00Z'))
  expect([executar.mock.calls.length, await alerta()]).toEqual([
    1,
    expect.objectContaining({ resolvidoEm: expect.any(String) }),
  ])
})

test('o servidor conta o que ele mesmo faz, e soma ao dia o que cada processo contou', async () => {
  const somar = funcao({ entrada: z.object({}), quem: () => true, executar: async () => 2 })
  const servidor = await abrir(novaPasta(), { funcoes: { somar } })
  const { banco, uso, arquivos, endereco } = servidor
  const { chamar } = await entrar(servidor)
  await uso.guardar()
  // The day is counted at -03:00, so between 00:00 and 03:00 UTC it is still the day before.
  const dia = new Date(Date.now() - 3 * 3_600_000).toISOString().slice(0, 10)
  const antes = (await uso.lerDia(dia))!
  await uso.guardar()

  // Two writes and one deletion, which counts even though c never existed.
  await banco.escrever(banco.lote().gravar(`${NOTAS}/a`, {}).gravar(`${NOTAS}/b`, {}).apagar(`${NOTAS}/c`))
  await banco.buscar(NOTAS)
  await Promise.all([chamar('somar', {}), chamar('somar', {})])
  await arquivos.guardar({ caminho: 'orgs/alfa/extratos/a.ofx', bytes: Buffer.from('saldo') })
  await fetch(`${endereco}${arquivos.endereco(await arquivos.ler('orgs/alfa/extratos/a.ofx'))}`)
  await uso.guardar()
  const depois = (await uso.lerDia(dia))!
  // Compared with the earlier figures because opening and logging in also write. It is a minimum,
  // since the server may write for itself in between.
  expect(depois.banco.gravacoes - antes.banco.gravacoes).toBeGreaterThanOrEqual(2)
  expect(depois.banco.exclusoes - antes.banco.exclusoes).toBe(1)
  expect(depois.banco.leituras - antes.banco.leituras).toBeGreaterThanOrEqual(2)
  expect(depois.funcoes.somar).toEqual({ chamadas: 2, segundos: expect.any(Number) })
  // The five bytes are the length of saldo, the content of the file fetched above.
  expect(depois.storage).toEqual({ operacoes: 1, bytesEnviados: 5 })
})

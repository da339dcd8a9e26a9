import { copyFileSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate as proximaVolta } from 'node:timers/promises'
import type { DatabaseSync } from '@photostructure/sqlite'
import pg from 'pg'
import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest'
import { processadorDaLinha } from '../../../ferramentas/base/processadorDaLinha'
import { type ConsultaCrua, type Filtro, responder } from '../../comum/consulta'
import { somar } from '../../comum/valores'
import { Banco } from '../banco'
import { comAlguemAEsperar, ninguemEspera, semNinguemAEsperar } from '../ninguemEspera'
import type { Armazem } from './porta'
import { abrirPostgres } from './postgres'
import { abrirPostgresDeTeste, type PostgresDeTeste } from './postgresDeTeste'
import { abrirSqlite } from './sqlite'

const conexoesSqlite = vi.hoisted((): InstanceType<typeof DatabaseSync>[] => [])
vi.mock('@photostructure/sqlite', async importar => {
  const original = await importar<typeof import('@photostructure/sqlite')>()
  const construct = (Conexao: typeof DatabaseSync, argumentos: unknown[]) => {
    conexoesSqlite.push(Reflect.construct(Conexao, argumentos))
    return conexoesSqlite.at(-1)!
  }
  return { DatabaseSync: new Proxy(original.DatabaseSync, { construct }) }
})

const indices = { batidas: [['dia'], ['pessoa'], ['nota'], ['casa', 'tipo']] }
const QUANTAS = 2_400
const batida = (n: number) => ({
  dia: n % 30,
  pessoa: n % 600,
  solto: (n * 7) % QUANTAS,
  casa: 'a',
  tipo: n % 100 ? 'comum' : 'rara',
  // As últimas não cabem na chave de um índice.
  nota: n < 2_300 ? `a${n}` : `${'z'.repeat(400)}${(n * 7) % 100}`,
  recheio: 'x'.repeat(1_000),
})
const de = (ambiente: string, busca: Partial<ConsultaCrua> = {}): ConsultaCrua => ({
  colecao: `orgs/${ambiente}/batidas`,
  filtros: [],
  ordem: [],
  ...busca,
})

async function encher(banco: Banco, ambiente: string, quantas = QUANTAS): Promise<number> {
  const lote = banco.lote()
  for (let n = 0; n < quantas; n++) lote.gravar(`orgs/${ambiente}/batidas/b${n}`, batida(n))
  return (await banco.escrever(lote)).seqs[ambiente]!
}

let postgres: PostgresDeTeste
const pasta = mkdtempSync(join(tmpdir(), 'carga-'))
beforeAll(async () => {
  postgres = await abrirPostgresDeTeste()
})
afterAll(async () => {
  rmSync(pasta, { recursive: true })
  await postgres?.parar()
})
afterEach(() => {
  vi.restoreAllMocks()
})

describe.each<[string, () => Promise<Armazem>]>([
  ['SQLite', async () => abrirSqlite({ arquivo: join(pasta, 'carga.sqlite'), indices })],
  ['PostgreSQL', async () => abrirPostgres({ url: await postgres.novoBanco(), indices })],
])('em %s', (nome, abrir) => {
  let armazem: Armazem
  let banco: Banco
  beforeAll(async () => {
    armazem = await abrir()
    banco = new Banco(armazem)
    await encher(banco, 'grande')
  })
  afterAll(() => armazem.fechar())

  test('as páginas são de um só instante, com o que se gravar no meio delas', async () => {
    await encher(banco, 'viva')
    const { colecao } = de('viva')
    const lidas: [string, number][] = []
    for await (const pagina of banco.paginas<{ dia: number }>(colecao, { filtros: [['dia', '>=', 0]] })) {
      if (!lidas.length) {
        const jaLida = banco.lote().atualizar(`${colecao}/b0`, { dia: 29 })
        const porLer = jaLida.atualizar(`${colecao}/b29`, { dia: 0 }).apagar(`${colecao}/b59`)
        await banco.escrever(porLer.gravar(`${colecao}/nova`, { dia: 29 }))
      }
      expect(pagina.length).toBeLessThan(800)
      lidas.push(...pagina.map(({ id, dia }): [string, number] => [id, dia]))
    }
    expect(lidas.sort()).toEqual(Array.from({ length: QUANTAS }, (_, n) => [`b${n}`, n % 30]).sort())
  })

  test.each<Partial<ConsultaCrua>>([
    { ordem: [['dia', 'desc']] },
    { ordem: [['solto', 'asc']], limite: 5 },
    { ordem: [['nota', 'asc']] },
    { ordem: [['nota', 'asc']], limite: 2_350 },
    { filtros: [['solto', '>', 300]], ordem: [['dia', 'asc']], limite: 1_500 },
  ])('uma resposta de muitas fatias é a do avaliador: %j', async busca => {
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    const todas = Array.from({ length: QUANTAS }, (_, n) => ({ id: `b${n}`, dados: batida(n) }))
    const esperados = responder(de('grande', busca), todas).map(({ id }) => id)
    const ids: string[] = []
    for await (const { docs } of armazem.fatias(de('grande', busca))) ids.push(...docs.map(({ id }) => id))
    expect(ids).toEqual(esperados)
    expect(await armazem.contar(de('grande', busca))).toBe(esperados.length)
  })

  test('uma leitura grande dá a vez aos outros, e as paradas de um ambiente não seguram as de outro', async () => {
    let voltas = 0
    const contarVoltas = () => {
      voltas++
      volta = setImmediate(contarVoltas)
    }
    let volta = setImmediate(contarVoltas)
    await armazem.consultar(de('grande'))
    clearImmediate(volta)
    expect(voltas).toBeGreaterThan(3)

    await encher(banco, 'vizinho')
    const paradas = Array.from({ length: 20 }, () => armazem.fatias(de('grande')))
    const primeiras = paradas.map(parada => parada.next())
    await primeiras[0]
    expect(await armazem.contar(de('vizinho', { filtros: [['solto', '>=', 0]] }))).toBe(QUANTAS)
    // Quem desiste larga a vez: todas chegam a começar.
    await Promise.all(paradas.map(parada => parada.return()))
  })

  test('quem volta só recebe a diferença se ela custa menos do que a resposta', async () => {
    const antes = await encher(banco, 'volta', 1_300)
    await encher(banco, 'volta', 150)
    const mudadas = async (...filtros: Filtro[]) =>
      (await armazem.mudancasDesde(de('volta', { filtros }), antes))?.docs.length
    expect(await mudadas(['pessoa', '==', 1])).toBeUndefined()
    expect(await mudadas(['$id', '==', 'b1'])).toBeUndefined()
    expect(await mudadas(['dia', '<', 15])).toBe(75)
    expect(await mudadas()).toBe(150)
  })

  test('a consulta sem índice aparece no registro, uma vez e sem os valores; a que salta um valor só lê os outros', async () => {
    const avisos = vi.spyOn(console, 'warn').mockImplementation(() => {})
    const raras: Filtro[] = [
      ['casa', '==', 'a'],
      ['tipo', '!=', 'comum'],
    ]
    expect((await armazem.consultar(de('grande', { filtros: raras }))).docs).toHaveLength(QUANTAS / 100)
    const campo = `semIndice${nome}`
    for (const procurado of [campo, campo, 'pessoa'])
      await armazem.consultar(de('grande', { filtros: [[procurado, '==', 'segredo']] }))
    expect(avisos.mock.calls).toEqual([
      [`[armazém] falta um índice: batidas ["${campo} =="] leu ${QUANTAS} documentos para devolver 0`],
    ])
  })
})

test('SQLite: a leitura que acabou, ou que se largou no meio, já não prende o diário', async () => {
  const armazem = abrirSqlite({ arquivo: join(pasta, 'diario.sqlite') })
  onTestFinished(() => armazem.fechar())
  // A última é a de quem só lê.
  const conexao = conexoesSqlite.at(-2)!
  const banco = new Banco(armazem)
  await encher(banco, 'a')
  await armazem.consultar(de('a'))
  for await (const _ of armazem.fatias(de('a'))) break
  await encher(banco, 'a', 1)
  expect(conexao.prepare('PRAGMA wal_checkpoint(TRUNCATE)').get()).toMatchObject({ busy: 0 })
})

test('SQLite: uma gravação de milhares dá a vez aos outros; ninguém vê metade, e uma queda no meio não deixa nada', async () => {
  const arquivo = join(pasta, 'poucos.sqlite')
  const armazem = abrirSqlite({ arquivo, indices })
  onTestFinished(() => armazem.fechar())
  const banco = new Banco(armazem)
  await banco.gravar('orgs/a/batidas/antiga', batida(1))
  const ouvidos: [seq: number, quantas: number][] = []
  armazem.ouvir(({ seq, mudancas }) => ouvidos.push([seq, mudancas.length]))

  const grande = encher(banco, 'a')
  let gravando = true
  void grande.finally(() => {
    gravando = false
  })
  const noMeio: Promise<unknown>[] = []
  const vistas = new Set<number>()
  for (let voltas = 0; gravando; voltas++) {
    await proximaVolta()
    if (voltas === 2) {
      for (const parte of ['', '-wal']) copyFileSync(arquivo + parte, join(pasta, `queda.sqlite${parte}`))
      noMeio.push(banco.atualizar('orgs/a/batidas/b0', { dia: 'depois' }), banco.gravar('orgs/b/notas/n', {}))
    }
    vistas.add(await armazem.contar(de('a')))
    expect(ouvidos.length > 0).toBe(vistas.has(QUANTAS + 1))
  }
  await Promise.all(noMeio)
  expect([...vistas]).toEqual([1, QUANTAS + 1])
  expect(ouvidos).toEqual([
    [2, QUANTAS],
    [3, 1],
    [1, 1],
  ])
  expect(await banco.ler('orgs/a/batidas/b0')).toMatchObject({ dia: 'depois', pessoa: 0 })

  const depoisDaQueda = abrirSqlite({ arquivo: join(pasta, 'queda.sqlite'), indices })
  onTestFinished(() => depoisDaQueda.fechar())
  expect((await depoisDaQueda.consultar(de('a'))).docs).toMatchObject([{ id: 'antiga' }])
})

async function abrirComDono(servidor = postgres) {
  const url = await servidor.novoBanco()
  const armazem = await abrirPostgres({ url })
  const dono = new pg.Client(url)
  await dono.connect()
  const fechar = async () => {
    await dono.end()
    await armazem.fechar()
  }
  return { url, armazem, banco: new Banco(armazem), dono, fechar }
}

test.each([
  ['de quem espera', comAlguemAEsperar],
  ['do próprio servidor', semNinguemAEsperar],
])('PostgreSQL: as gravações %s num ambiente travado não tomam as conexões dos outros', async (_, fazer) => {
  const { banco, dono, fechar } = await abrirComDono()
  onTestFinished(fechar)
  await banco.gravar('orgs/travado/notas/n', {})
  await dono.query("BEGIN; SELECT FROM ambientes WHERE ambiente = 'travado' FOR UPDATE")
  const presas = fazer(() => Array.from({ length: 12 }, (_, n) => banco.gravar(`orgs/travado/notas/${n}`, {})))
  await new Promise(seguir => setImmediate(seguir))
  await fazer(() => banco.gravar('orgs/livre/notas/n', {}))
  await dono.query('COMMIT')
  await Promise.all(presas)
})

/** Põe `fazer` entre quem manda um comando ao PostgreSQL e a resposta; ele vê o comando e os valores. */
function noMeioDosComandos(fazer: (comando: string, mandar: () => Promise<unknown>) => Promise<unknown>) {
  const query: (...pedido: unknown[]) => Promise<unknown> = pg.Client.prototype.query
  vi.spyOn(pg.Client.prototype, 'query').mockImplementation(function (this: pg.Client, ...pedido: unknown[]) {
    return fazer(JSON.stringify(pedido), () => query.apply(this, pedido))
  })
}

test.each<[string, (banco: Banco, ambiente: string) => Promise<unknown>]>([
  ['gravar', (banco, ambiente) => banco.gravar(`orgs/${ambiente}/notas/n`, {})],
  ['ler', (banco, ambiente) => banco.buscar(`orgs/${ambiente}/notas`)],
])(
  'PostgreSQL: ao %s, o trabalho que ninguém espera não toma todas as conexões nem prende a vez de ninguém',
  async (_, fazer) => {
    const { armazem, banco, fechar } = await abrirComDono()
    onTestFinished(fechar)
    // Quem ouve um commit trabalha para as páginas abertas, seja de quem for o commit.
    const aoOuvir: boolean[] = []
    armazem.ouvir(() => aoOuvir.push(ninguemEspera()))
    let soltar = () => {}
    const soltos = new Promise<void>(seguir => {
      soltar = seguir
    })
    onTestFinished(soltar)
    noMeioDosComandos(async (comando, mandar) => {
      if (comando.includes('parado')) await soltos
      return mandar()
    })
    const ambientes = Array.from({ length: 12 }, (_, n) => [`parado${n}`, 'livre']).flat()
    const doServidor = semNinguemAEsperar(() => ambientes.map(ambiente => fazer(banco, ambiente)))
    await new Promise(seguir => setTimeout(seguir, 50))
    await fazer(banco, 'livre')
    soltar()
    await Promise.all(doServidor)
    expect(aoOuvir).not.toContain(true)
  },
)

test('PostgreSQL: as leituras do próprio servidor num ambiente demorado não tomam as conexões das de outros', async () => {
  const { banco, fechar } = await abrirComDono()
  onTestFinished(fechar)
  let soltar = () => {}
  const soltos = new Promise<void>(seguir => {
    soltar = seguir
  })
  onTestFinished(soltar)
  noMeioDosComandos(async (comando, mandar) => {
    if (comando.includes('demorado')) await soltos
    return mandar()
  })
  const ler = (ambiente: string) => semNinguemAEsperar(() => banco.buscar(`orgs/${ambiente}/notas`))
  const demoradas = Array.from({ length: 12 }, () => ler('demorado'))
  await new Promise(seguir => setTimeout(seguir, 50))
  await ler('livre')
  soltar()
  await Promise.all(demoradas)
})

test('PostgreSQL: o que outro servidor já está a esquecer não para quem esquece o resto', async () => {
  const { url, dono, fechar } = await abrirComDono()
  await dono.query("INSERT INTO gravacoes SELECT 'a', n, n, '{}' FROM generate_series(1, 500) n")
  await dono.query('BEGIN; SELECT FROM gravacoes WHERE em <= 200 FOR UPDATE')
  const outro = await abrirPostgres({ url })
  onTestFinished(() => outro.fechar())
  // Primeiro este, que solta o que prendeu.
  onTestFinished(fechar)
  await expect.poll(async () => (await dono.query('SELECT FROM gravacoes')).rowCount).toBe(200)
})

test('PostgreSQL: quem grava não relê o que gravou; se a resposta do banco se perde, entra uma vez e todos sabem', async () => {
  const { armazem, banco, fechar } = await abrirComDono()
  onTestFinished(fechar)
  const totais: unknown[] = []
  armazem.ouvir(({ mudancas }) => totais.push(mudancas[0]!.depois!.total))
  const perdas: Error[] = []
  let relidos = 0
  noMeioDosComandos(async (comando, mandar) => {
    if (comando.includes('FROM diario WHERE ambiente')) relidos++
    const resposta = await mandar()
    if (!comando.includes('COMMIT')) return resposta
    // O aviso do commit chega antes da resposta.
    await new Promise(seguir => setTimeout(seguir, 20))
    if (perdas.length) throw perdas.pop()
    return resposta
  })
  const somarUm = () => banco.mesclar('orgs/a/contas/c', { total: somar(1) })
  for (let vez = 0; vez < 5; vez++) await somarUm()
  expect(relidos).toBe(0)
  perdas.push(new Error('Connection terminated unexpectedly'))
  await somarUm()
  expect(totais).toEqual([1, 2, 3, 4, 5, 6])
  perdas.push(new Error('perdida de vez'))
  await expect(somarUm()).rejects.toThrow('perdida de vez')
  await expect.poll(() => totais).toEqual([1, 2, 3, 4, 5, 6, 7])
  expect(relidos).toBe(2)
})

test('PostgreSQL: a leitura que cabe num trecho é um comando só; cada comando tem nome, o mesmo para todas as empresas', async () => {
  const { banco, fechar } = await abrirComDono()
  onTestFinished(fechar)
  const nomes: unknown[] = []
  noMeioDosComandos((comando, mandar) => {
    nomes.push(JSON.parse(comando)[0].name ?? comando)
    return mandar()
  })
  const comandosDe = async (trabalho: Promise<unknown>) => {
    await trabalho
    return nomes.splice(0)
  }
  const passar = async (empresa: string) => [
    await comandosDe(banco.gravar(`orgs/${empresa}/notas/${empresa}`, { empresa })),
    await comandosDe(banco.ler(`orgs/${empresa}/notas/${empresa}`)),
    await comandosDe(banco.buscar(`orgs/${empresa}/notas`, { filtros: [['empresa', '==', empresa]] })),
    await comandosDe(banco.contar(`orgs/${empresa}/notas`)),
  ]
  await passar('a')
  const [gravar, ler, buscar, contar] = await passar('b')
  expect([ler, buscar].map(comandos => comandos!.length)).toEqual([1, 1])
  const semNome = [...gravar!, ...ler!, ...buscar!, ...contar!].filter(nome => !/^comando \d+$/.test(String(nome)))
  expect(semNome).toEqual(['["BEGIN"]', '["COMMIT"]', expect.stringContaining('READ ONLY'), '["COMMIT"]'])
  expect((await passar('c')).slice(1)).toEqual([ler, buscar, contar])
})

test.each([
  ['se gravou', 'orgs/a/batidas'],
  ['se gravou noutra empresa', 'orgs/b/batidas'],
])('PostgreSQL: a resposta que não cabe num trecho é de um só instante, se %s a meio dela', async (_, onde) => {
  const { armazem, banco, fechar } = await abrirComDono()
  onTestFinished(fechar)
  const gravarTodas = (colecao: string, vez: number) => {
    const lote = banco.lote()
    for (let n = 0; n < 500; n++) lote.gravar(`${colecao}/b${n}`, { vez })
    return banco.escrever(lote)
  }
  await gravarTodas('orgs/a/batidas', 1)
  await armazem.consultar(de('a'))
  let gravou = false
  noMeioDosComandos(async (comando, mandar) => {
    if (comando.includes('READ ONLY') && !gravou) {
      gravou = true
      await gravarTodas(onde, 2)
    }
    return mandar()
  })
  const { seq, docs } = await armazem.consultar(de('a'))
  expect(gravou).toBe(true)
  expect(docs).toHaveLength(500)
  expect(new Set(docs.map(({ versao }) => versao))).toEqual(new Set([seq]))
  expect(seq).toBe(onde.includes('/a/') ? 2 : 1)
})

test('PostgreSQL: o plano que ficou guardado com o banco ainda pequeno serve quando ele cresce', async () => {
  const encherEEsvaziar = async (medidoEmPequeno: boolean) => {
    const { banco, dono, fechar } = await abrirComDono()
    onTestFinished(fechar)
    await banco.gravar('orgs/a/notas/n', {})
    await banco.apagar('orgs/a/notas/n')
    if (medidoEmPequeno) await dono.query('VACUUM ANALYZE')
    const desde = performance.now()
    for (let vez = 0; vez < 3; vez++) {
      const [entram, saem] = [banco.lote(), banco.lote()]
      for (let n = 0; n < 2_000; n++) {
        entram.gravar(`orgs/a/notas/${vez}-${n}`, {})
        saem.apagar(`orgs/a/notas/${vez}-${n}`)
      }
      for (const lote of [entram, saem]) await banco.escrever(lote)
    }
    return performance.now() - desde
  }
  const semMedidas = await encherEEsvaziar(false)
  expect((await encherEEsvaziar(true)) / semMedidas).toBeLessThan(6)
})

test('PostgreSQL: as poucas mudanças de uma coleção grande leem-se sem abrir outros processos', async () => {
  const { url, dono, fechar } = await abrirComDono()
  onTestFinished(fechar)
  const { rows } = await dono.query('SELECT current_database() AS nome')
  for (const ajuste of ['parallel_setup_cost = 0', 'parallel_tuple_cost = 0', "min_parallel_table_scan_size = '64kB'"])
    await dono.query(`ALTER DATABASE ${rows[0].nome} SET ${ajuste}`)
  await dono.query(`INSERT INTO ambientes VALUES ('a', 20000, 0);
    INSERT INTO documentos SELECT 'a', 'notas' || n % 5, n, n * 7919 % 20000 + 1, '{}' FROM generate_series(1, 20000) n`)
  await dono.query('VACUUM ANALYZE')
  const armazem = await abrirPostgres({ url })
  const mudancas = await armazem.mudancasDesde({ ...de('a'), colecao: 'orgs/a/notas1' }, 19_990)
  await armazem.fechar()
  expect(mudancas?.docs).toHaveLength(2)
  const abertos = 'SELECT parallel_workers_launched::int AS n FROM pg_stat_database WHERE datname = current_database()'
  expect((await dono.query(abertos)).rows).toEqual([{ n: 0 }])
})

test('PostgreSQL: quem lê enquanto outro servidor troca os índices acha o mesmo', async () => {
  const url = await postgres.novoBanco()
  const armazem = await abrirPostgres({ url, indices: { batidas: [['dia']] } })
  onTestFinished(() => armazem.fechar())
  await encher(new Banco(armazem), 'a', 60)
  const doDia = de('a', { filtros: [['dia', '==', 7]] })
  const antes = await armazem.consultar(doDia)
  expect(antes.docs.map(({ id }) => id)).toEqual(['b37', 'b7'])
  let trocou = false
  noMeioDosComandos(async (comando, mandar) => {
    if (comando.includes('FROM entradas e') && !trocou) {
      trocou = true
      await (await abrirPostgres({ url, indices: { batidas: [['pessoa']] } })).fechar()
    }
    return mandar()
  })
  expect(await armazem.consultar(doDia)).toEqual(antes)
  expect(trocou).toBe(true)
})

test('PostgreSQL: as gravações correm sem jit, e o banco tira a vez a quem para no meio delas', async () => {
  const { banco, dono, fechar } = await abrirComDono()
  onTestFinished(fechar)
  await dono.query(`ALTER TABLE documentos ADD ajustes text
    DEFAULT current_setting('jit') || ' ' || current_setting('idle_in_transaction_session_timeout')`)
  await banco.gravar('orgs/a/notas/n', {})
  expect((await dono.query('SELECT ajustes FROM documentos')).rows).toEqual([{ ajustes: 'off 10s' }])
})

test('PostgreSQL: o commit de um mês de milhares de pessoas dá a vez aos outros', async () => {
  const { banco, fechar } = await abrirComDono()
  onTestFinished(fechar)
  const verbas = Object.fromEntries(Array.from({ length: 400 }, (_, i) => [`verba${i}`, i]))
  // Da segunda vez, o que já lá estava também se abre.
  for (const versao of [1, 2]) {
    const lote = banco.lote()
    for (let i = 0; i < 2_000; i++) lote.gravar(`orgs/a/linhas/l${i}`, { ...verbas, versao })
    const inicio = processadorDaLinha()
    let gravando = true
    const gravacao = banco.escrever(lote).finally(() => {
      gravando = false
    })
    let maiorEspera = 0
    for (let antes = inicio; gravando; antes = processadorDaLinha()) {
      await proximaVolta()
      maiorEspera = Math.max(maiorEspera, processadorDaLinha() - antes)
    }
    await gravacao
    expect(maiorEspera / (processadorDaLinha() - inicio)).toBeLessThan(0.4)
  }
  expect(await banco.contar('orgs/a/linhas')).toBe(2_000)
})

test('PostgreSQL: reposto numa instalação nova, com o mesmo número de banco, é outra história', async () => {
  const historias: string[] = []
  for (const instalacao of await Promise.all([abrirPostgresDeTeste(), abrirPostgresDeTeste()])) {
    const { url, dono, fechar } = await abrirComDono(instalacao)
    await dono.query("UPDATE casa SET valor = 'a da cópia' WHERE nome = 'historia'")
    const reposto = await abrirPostgres({ url })
    historias.push(reposto.historia)
    await Promise.all([reposto.fechar(), fechar()])
    await instalacao.parar()
  }
  expect(historias[0]).not.toBe(historias[1])
})

const DISCOS_CHEIOS = {
  async SQLite() {
    const armazem = abrirSqlite({ arquivo: ':memory:' })
    const conexao = conexoesSqlite.at(-1)!
    conexao.exec('PRAGMA max_page_count = 1')
    onTestFinished(() => armazem.fechar())
    return { banco: new Banco(armazem), liberar: () => conexao.exec('PRAGMA max_page_count = 100000') }
  },
  async PostgreSQL() {
    const { banco, dono, fechar } = await abrirComDono()
    await dono.query(`CREATE FUNCTION cheio() RETURNS trigger LANGUAGE plpgsql AS 'BEGIN RAISE disk_full; END';
      CREATE TRIGGER cheio BEFORE INSERT ON documentos EXECUTE FUNCTION cheio()`)
    onTestFinished(fechar)
    return { banco, liberar: () => dono.query('DROP TRIGGER cheio ON documentos') }
  },
}

test('com o disco cheio a gravação fica para depois, e o registro diz por quê', async () => {
  const erros = vi.spyOn(console, 'error').mockImplementation(() => {})
  for (const abrir of Object.values(DISCOS_CHEIOS)) {
    const { banco, liberar } = await abrir()
    await expect(encher(banco, 'cheio', 50)).rejects.toMatchObject({ code: 'unavailable' })
    await liberar()
    expect(await encher(banco, 'cheio', 50)).toBe(1)
  }
  expect(erros).toHaveBeenCalledWith(expect.stringContaining('o disco está cheio'))
})

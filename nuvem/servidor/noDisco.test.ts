/*
 * Checks that what is called saved would survive a power cut, by recording the real file
 * operations and working out from their order what would be lost. `idasAoDisco` lists finished
 * syncs by path, `nomesDados` lists renames and links, and `perderia` combines both with the files
 * found in a folder. The later tests make a copy, a link or a rename fail and check how the code
 * recovers. They all work under one temporary root, removed at the end.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import * as fs from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join, relative } from 'node:path'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import { carregarTabelas } from '@/data/servidor/tabelas/carregarTabelas'
import { guardarEntradas } from '@/plataforma/servidor/demonstracao/entradas'
import { abrirServidor } from '@/servidor'
import { copiarDados } from './copiaDeSeguranca/copiarDados'
import { mudarNome } from './noDisco'
import { abrirSegredos } from './segredos'

// Spy mode records the calls and still runs the real functions, until a test replaces one.
vi.mock('node:fs/promises', { spy: true })

const raiz = mkdtempSync(join(tmpdir(), 'no-disco-'))
/**
 * None of these folders exists yet, so opening the server must also take the names of the new
 * parents to disk.
 */
const dados = join(raiz, 'do', 'servidor', 'dados')
afterAll(() => rmSync(raiz, { recursive: true }))
/**
 * Opened only to reach the prototype that file handles share: a spy there sees `sync` on the ones
 * opened later too.
 */
const aberto = await fs.open(raiz)
const sync = vi.spyOn(Object.getPrototypeOf(aberto) as typeof aberto, 'sync')
await aberto.close()

function idasAoDisco(ate: number) {
  // A sync knows its handle but not its path, so the handle is looked up among the results of
  // `open`, and the path is that call's first argument.
  const { calls, settledResults } = vi.mocked(fs.open).mock
  return sync.mock.contexts.flatMap((qual, i) => {
    // Vitest numbers calls across all spies with one counter, so a sync can be placed before or
    // after a rename.
    const quando = sync.mock.invocationCallOrder[i]!
    const acabou = sync.mock.settledResults[i]?.type === 'fulfilled'
    const caminho = calls[settledResults.findIndex(({ value }) => value === qual)]?.[0]
    return acabou && quando < ate ? [{ caminho, quando }] : []
  })
}

/**
 * Both ways of giving a finished file its name take the old path first and the new one second.
 */
const nomesDados = () =>
  [fs.rename, fs.link].flatMap(dar => {
    const { calls, invocationCallOrder } = vi.mocked(dar).mock
    return calls.map(([de, para], i) => ({ de, para, quando: invocationCallOrder[i]! }))
  })

/** O que uma queda de energia levaria da pasta: os arquivos sem os bytes, o nome ou o caminho até eles no disco. */
function perderia(pasta: string, ate = Number.POSITIVE_INFINITY): string[] {
  // `ate` cuts off only the syncs; names given later still count, which is how a name not yet on
  // disk shows up as a loss.
  const idas = idasAoDisco(ate)
  const foi = (caminho: string, depoisDe = 0) => idas.some(ida => ida.caminho === caminho && ida.quando > depoisDe)
  // Climbs to `raiz`, asking at each level that the parent was synced: for `dados`, that is
  // `do/servidor`, then `do`, then `raiz`.
  const temCaminho = (dentro: string): boolean =>
    dentro === raiz || (foi(dirname(dentro)) && temCaminho(dirname(dentro)))
  // Order decides: bytes synced under the old name before the last rename or link, and the folder
  // synced after it. A file written directly under its final name counts as lost.
  const estaSalvo = (arquivo: string) => {
    const nome = nomesDados().findLast(({ para }) => para === arquivo)
    const comBytes = nome && idas.some(({ caminho, quando }) => caminho === nome.de && quando < nome.quando)
    return comBytes && foi(dirname(arquivo), nome.quando) && temCaminho(dirname(arquivo))
  }
  return (
    readdirSync(pasta, { recursive: true, withFileTypes: true })
      .filter(item => item.isFile())
      .map(item => join(item.parentPath, item.name))
      // Os do SQLite, ele mesmo os leva ao disco.
      .filter(arquivo => arquivo !== join(dados, 'banco.sqlite') && !/banco\.sqlite[.-]/.test(arquivo))
      .filter(arquivo => !estaSalvo(arquivo))
      .map(arquivo => relative(pasta, arquivo))
  )
}

// On Windows folders are not synced at all, so this reckoning would find every name missing.
test.skipIf(process.platform === 'win32')(
  'o que se disse guardado já está no disco, com o nome, e a cópia só se diz inteira depois de o estar',
  async () => {
    const servidor = await abrirServidor({ porta: 0, registro: 'calado', dados })
    expect(perderia(dados)).toEqual([])

    const enviar = (nome: string) =>
      servidor.arquivos.guardar({ caminho: `orgs/alfa/extratos/c/${nome}`, bytes: new Uint8Array(7) })
    await Promise.all(['1.ofx', '2.ofx', '3.ofx'].map(enviar))
    // Cheio, o disco ainda aceita arquivos em branco.
    vi.mocked(fs.writeFile).mockImplementationOnce(async arquivo => {
      writeFileSync(String(arquivo), '')
      throw Object.assign(new Error(), { code: 'ENOSPC' })
    })
    // The check further down also covers this failure: a blank file left behind never got a name
    // by rename, and would be listed as lost.
    await expect(enviar('4.ofx')).rejects.toMatchObject({ code: 'unavailable' })
    await guardarEntradas(dados, [])
    const csv = join(raiz, 'csv')
    await fs.mkdir(csv)
    writeFileSync(join(csv, 'psc-lista.csv'), 'emitida;assinada_por;proxima\n2026-11-02;AC Raiz;2027-01-31\n')
    writeFileSync(
      join(csv, 'psc-provedores.csv'),
      'codigo;servico;marca;empresa;endereco\num;Um;;Um SA;https://um.example/\n',
    )
    await carregarTabelas(csv, dados)
    // Proves the three writers left something in `dados`; otherwise an empty list of losses would
    // say little.
    expect(readdirSync(dados)).toEqual(expect.arrayContaining(['segredos.json', 'demonstracao.json', 'tabelas']))
    expect(perderia(dados)).toEqual([])

    const copia = join(raiz, 'copias', 'segunda')
    await fs.mkdir(copia, { recursive: true })
    await copiarDados({ dados, pasta: copia, comRegistros: true })
    await servidor.fechar()
    const marcada = nomesDados().findLast(({ para }) => para === join(copia, 'copia.json'))!
    // At the moment `copia.json` gets its name, all the rest must be on disk already. Only the
    // marker itself is pending, because its folder is synced after the rename.
    expect(perderia(copia, marcada.quando)).toEqual(['copia.json'])
    expect(perderia(copia)).toEqual([])
    // Once for the folder, not once for each file copied.
    expect(idasAoDisco(marcada.quando).filter(({ caminho }) => caminho === join(copia, 'arquivos'))).toHaveLength(1)
  },
)

test('o disco da cópia que sai a meio não deixa uma cópia que se diz inteira', async () => {
  // The unspied function is needed because the replacement below calls it; calling `fs.copyFile`
  // there would call itself forever.
  const { copyFile } = await vi.importActual<typeof fs>('node:fs/promises')
  const [origem, copia] = [join(raiz, 'origem'), join(raiz, 'pendrive')]
  await fs.mkdir(join(origem, 'arquivos', 'orgs'), { recursive: true })
  for (const nome of ['segredos.json', join('arquivos', 'orgs', 'foto')]) writeFileSync(join(origem, nome), nome)
  vi.mocked(fs.copyFile).mockImplementation(async (de, para) => {
    // As chaves copiam-se no fim.
    if (String(de).endsWith('segredos.json')) rmSync(join(copia, 'arquivos'), { recursive: true })
    return copyFile(de, para)
  })
  const copiar = () => copiarDados({ dados: origem, pasta: copia, comRegistros: false })
  await expect(copiar()).rejects.toThrow('o disco dela saiu')
  vi.mocked(fs.copyFile).mockImplementation(copyFile)
  // `novos: 1` shows that the second run noticed the vanished file and copied it again.
  expect(await copiar()).toMatchObject({ arquivos: 1, novos: 1 })
})

/**
 * The code under test decides by `code`, not by the message.
 */
const recusado = (code: string) => Object.assign(new Error(code), { code })

test('num disco que não dá dois nomes a um arquivo, as chaves também se guardam', async () => {
  const pasta = await fs.mkdtemp(join(raiz, 'sem-link-'))
  vi.mocked(fs.link).mockRejectedValueOnce(recusado('EPERM'))
  const chaves = await abrirSegredos(pasta)
  // Equal keys on the second opening mean the first ones were really stored, not made anew.
  expect(await abrirSegredos(pasta)).toEqual(chaves)
  expect(readdirSync(pasta)).toEqual(['segredos.json'])
})

test('no Windows espera-se por quem segura o arquivo um momento; nos outros, a recusa é para valer', async () => {
  const aqui = Object.getOwnPropertyDescriptor(process, 'platform')!
  // Registered before the platform is changed, so a failed expectation can't leave the other tests
  // on a false one.
  onTestFinished(() => void Object.defineProperty(process, 'platform', aqui))
  const [de, para] = [join(raiz, 'escrito'), join(raiz, 'pronto')]
  writeFileSync(de, '')
  const mudarEm = (platform: NodeJS.Platform, code: string) => {
    Object.defineProperty(process, 'platform', { ...aqui, value: platform })
    // Only the first rename fails. A retry reaches the real one, so success under EBUSY proves
    // that there was a second attempt.
    vi.mocked(fs.rename).mockRejectedValueOnce(recusado(code))
    return mudarNome(de, para)
  }
  // Neither refusal moves the file, so `de` is still there for the last call, which waits 100 ms
  // and renames it.
  await expect(mudarEm('linux', 'EBUSY')).rejects.toThrow('EBUSY')
  await expect(mudarEm('win32', 'ENOSPC')).rejects.toThrow('ENOSPC')
  await mudarEm('win32', 'EBUSY')
  expect(readdirSync(raiz)).toContain('pronto')
})

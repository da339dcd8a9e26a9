import { spawn } from 'node:child_process'
import { once } from 'node:events'
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  rmSync,
  writeFileSync,
  writeSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join, relative } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterAll, expect, test } from 'vitest'
import { abrirServidor } from '@/servidor'
import { abrirSqlite } from '../armazem/sqlite'
import { Banco } from '../banco'
import { abrirServidorDeTeste } from '../paraTestes'
import { conferirRegistros } from './copiarRegistros'

const raiz = mkdtempSync(join(tmpdir(), 'copia-'))
afterAll(() => rmSync(raiz, { recursive: true, force: true }))

const aqui = (...nomes: string[]) => join(raiz, ...nomes)
const ENVIADOS = join('arquivos', 'orgs', 'a', 'ab')

function comando(dados: string, pasta?: string, databaseUrl = '') {
  const filho = spawn(process.execPath, ['ferramentas/comando.mjs', 'copia', ...(pasta ? [pasta] : [])], {
    env: { ...process.env, DADOS: dados, DATABASE_URL: databaseUrl, INIT_CWD: raiz },
  })
  let dito = ''
  for (const saida of [filho.stdout, filho.stderr]) saida.on('data', pedaco => (dito += pedaco))
  const fim = once(filho, 'close').then(([codigo]) => ({ codigo, dito: dito.trim() }))
  return { filho, fim }
}
const copiar = (...pedido: Parameters<typeof comando>) => comando(...pedido).fim

/** Os dados de um servidor fechado, com tantos registros e outros tantos arquivos a mais. */
async function guardar(dados: string, quantos: number, nome: string): Promise<void> {
  mkdirSync(join(dados, ENVIADOS), { recursive: true })
  writeFileSync(join(dados, 'segredos.json'), nome)
  const armazem = abrirSqlite({ arquivo: join(dados, 'banco.sqlite') })
  const banco = new Banco(armazem)
  const lote = banco.lote()
  for (let i = 0; i < quantos; i++) {
    writeFileSync(join(dados, ENVIADOS, `${nome}${i}`), 'x'.repeat(10_000))
    lote.gravar(`orgs/a/fotos/${nome}${i}`, { nome, texto: 'y'.repeat(2_000) })
  }
  await banco.escrever(lote)
  await armazem.fechar()
}

/** A cópia aberta por um servidor, noutro lugar: quantos registros tem. */
async function abrirCopia(pasta: string): Promise<number> {
  const reposta = mkdtempSync(aqui('reposta-'))
  cpSync(pasta, reposta, { recursive: true })
  const armazem = abrirSqlite({ arquivo: join(reposta, 'banco.sqlite') })
  const quantos = await new Banco(armazem).contar('orgs/a/fotos')
  await armazem.fechar()
  return quantos
}

test('a cópia morta a meio deixa a anterior inteira, e a seguinte acaba-a e tira o que já não há', async () => {
  const [dados, copia] = [aqui('dados'), aqui('copia')]
  await guardar(dados, 20, 'velha')
  expect((await copiar(dados, 'copia')).dito).toMatch(
    /^Cópia inteira em \S+copia, como os dados estavam em \d\d\/\d\d\/\d{4} às \d\d:\d\d: \S+ KB de registros e 20 arquivos, 20 deles novos\.$/,
  )
  await guardar(dados, 3_000, 'nova')
  rmSync(join(dados, ENVIADOS, 'velha0'))
  const { filho, fim } = comando(dados, 'copia')
  while (readdirSync(join(copia, ENVIADOS)).length < 25) await new Promise(r => setTimeout(r, 1))
  filho.kill('SIGKILL')
  await fim
  expect(await abrirCopia(copia)).toBe(20)
  expect(existsSync(join(copia, ENVIADOS, 'velha0'))).toBe(true)

  // Quem abriu a cópia anterior e não a fechou deixou um diário, que não é desta.
  writeFileSync(join(copia, 'banco.sqlite-wal'), 'de outro')
  expect(await copiar(dados, 'copia')).toMatchObject({ codigo: 0, dito: expect.stringContaining('3.019 arquivos') })
  expect(await abrirCopia(copia)).toBe(3_020)
  expect(readdirSync(join(copia, ENVIADOS)).sort()).toEqual(readdirSync(join(dados, ENVIADOS)).sort())
  expect(readFileSync(join(copia, 'segredos.json'), 'utf8')).toBe('nova')
  expect(readdirSync(copia).sort()).toEqual([
    'arquivos',
    'banco.sqlite',
    'banco.sqlite.trava',
    'copia.json',
    'segredos.json',
  ])
})

test('a cópia que passou por um pen drive, que junta "aB" e "Ab", abre todas as fotos; a segunda não leva nada', async () => {
  const [dados, copia, reposta] = [aqui('com-fotos'), aqui('no-pen-drive'), aqui('reposta-do-pen-drive')]
  const servidor = await abrirServidorDeTeste({ memoria: false, dados })
  const fotos = Array.from({ length: 200 }, (_, i) => ({ caminho: `orgs/alfa/fotos/${i}`, bytes: Buffer.from(`${i}`) }))
  await Promise.all(fotos.map(foto => servidor.arquivos.guardar(foto)))
  await servidor.fechar()
  expect((await copiar(dados, copia)).dito).toContain('200 arquivos, 200 deles novos.')
  expect(await copiar(dados, copia)).toMatchObject({
    codigo: 0,
    dito: expect.stringMatching(/200 arquivos, 0 deles novos\.$/),
  })

  const pastas = new Map<string, string>()
  for (const item of readdirSync(copia, { recursive: true, withFileTypes: true })) {
    if (!item.isFile()) continue
    const pasta = relative(copia, item.parentPath)
    const aPrimeira = pastas.get(pasta.toLowerCase()) ?? pasta
    pastas.set(aPrimeira.toLowerCase(), aPrimeira)
    cpSync(join(copia, pasta, item.name), join(reposta, aPrimeira, item.name))
  }
  const { arquivos, fechar } = await abrirServidor({ porta: 0, dados: reposta, registro: 'calado' })
  const abertas = await Promise.all(
    fotos.map(async ({ caminho }) => text(await arquivos.abrir(await arquivos.ler(caminho)))),
  )
  await fechar()
  expect(abertas).toEqual(fotos.map(({ bytes }) => `${bytes}`))
})

test('o que impede a cópia diz-se numa frase, e a anterior continua inteira', async () => {
  const dados = aqui('servidor', 'dados')
  await guardar(dados, 300, 'foto')
  mkdirSync(aqui('alheia'))
  writeFileSync(aqui('alheia', 'fotos.zip'), '')
  for (const pasta of ['boa', 'aberta']) await copiar(dados, pasta)
  const servidor = abrirSqlite({ arquivo: aqui('aberta', 'banco.sqlite') })

  const casos: [pasta: string | undefined, codigo: number, frase: string, dados?: string, databaseUrl?: string][] = [
    [undefined, 1, 'Diga a pasta da cópia: npm run copia -- <pasta>'],
    ['c', 1, `Não há dados em ${aqui('nenhuns')}.`, aqui('nenhuns')],
    ['servidor/dados', 1, 'A cópia tem de ficar fora da pasta dos dados.'],
    ['servidor/dados/copias/1', 1, 'A cópia tem de ficar fora da pasta dos dados.'],
    ['servidor', 1, 'A cópia tem de ficar fora da pasta dos dados.'],
    ['alheia', 1, `${aqui('alheia')} tem outras coisas: dê uma pasta vazia, ou a de uma cópia anterior.`],
    ['aberta', 1, `Outro servidor já está usando os dados de ${aqui('aberta', 'banco.sqlite')}.`],
    [
      'so-arquivos',
      0,
      'Os registros estão no PostgreSQL e não entram nesta cópia: copie-os antes, com pg_dump.',
      dados,
      'postgres://x',
    ],
  ]
  const ditos = await Promise.all(casos.map(([pasta, , , de = dados, url]) => copiar(de, pasta, url)))
  expect(ditos.map(({ codigo, dito }) => [codigo, dito.split('\n').at(-1)])).toEqual(
    casos.map(([, codigo, frase]) => [codigo, frase]),
  )
  await servidor.fechar()
  expect(readdirSync(aqui('so-arquivos')).sort()).toEqual([
    'arquivos',
    'banco.sqlite.trava',
    'copia.json',
    'segredos.json',
  ])
  expect(existsSync(aqui('c'))).toBe(false)

  const estragado = openSync(join(dados, 'banco.sqlite'), 'r+')
  writeSync(estragado, Buffer.alloc(100_000, 7), 0, 100_000, 300_000)
  const { codigo, dito } = await copiar(dados, 'boa')
  expect([codigo, dito.replace(/\d\d\/.*\d:\d\d/, 'ontem')]).toEqual([
    1,
    'A cópia não foi feita: os registros estão danificados. A anterior, de ontem, continua inteira.',
  ])
  expect(await abrirCopia(aqui('boa'))).toBe(300)
})

test('os registros conferidos não ficam abertos: o Windows não os deixaria tomar o lugar dos anteriores', async () => {
  const [dados, copiados] = [aqui('de-poucos'), aqui('copiados.sqlite')]
  await guardar(dados, 1, 'foto')
  cpSync(join(dados, 'banco.sqlite'), copiados)
  conferirRegistros(copiados)
  const abertos = readdirSync('/proc/self/fd').flatMap(numero => {
    try {
      return readlinkSync(`/proc/self/fd/${numero}`)
    } catch {
      return []
    }
  })
  expect(abertos.filter(arquivo => arquivo.startsWith(copiados))).toEqual([])
})

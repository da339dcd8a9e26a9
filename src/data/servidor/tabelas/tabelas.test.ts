/*
 * Tests loading the tables from CSV files and serving them over HTTP. One server stays up for the
 * whole file and reads `dados`, which starts empty; the first test depends on that, since it asks
 * for a table before and after loading it. Other loads write to folders of their own, all under
 * `raiz`, which is removed at the end.
 */
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { carregarTabelas } from './carregarTabelas'

const raiz = mkdtempSync(join(tmpdir(), 'tabelas-'))
afterAll(() => rmSync(raiz, { recursive: true }))
const novaPasta = () => mkdtempSync(join(raiz, 'p'))

const dados = novaPasta()
const servidor = await abrirServidorDosTestes({ dados })

/**
 * The samples mix CRLF with LF, upper with lower case headers, quoted cells with doubled quotes,
 * and codes out of order.
 */
const CID = {
  'cid10-capitulos.csv': 'NUMERO;DE;ATE;TITULO\r\n1;A00;B99;Infecciosas\r\n',
  'cid10-categorias.csv': 'codigo;descricao\nA09;Diarréia\nA00;"Cólera; a ""clássica"""\n',
  'cid10-subcategorias.csv': 'codigo;sexo;descricao\nA009;;Cólera não especificada\nA09;;Diarréia\n',
}

function pastaCom(arquivos: Record<string, string | null>): string {
  const pasta = novaPasta()
  // A null text leaves the file out, which is how a case below removes one. Writing in latin1
  // means the accents survive just if the loader detects that encoding.
  for (const [nome, texto] of Object.entries(arquivos)) if (texto) writeFileSync(join(pasta, nome), texto, 'latin1')
  return pasta
}

test('o servidor no ar passa a entregar a tabela carregada, e mais nada da pasta dele', async () => {
  const pedir = (arquivo: string, headers = {}) => fetch(`${servidor.endereco}/dados/${arquivo}`, { headers })
  expect((await pedir('cid10.json')).status).toBe(404)
  expect((await pedir('cid10.json?seHouver')).status).toBe(204)
  await carregarTabelas(pastaCom(CID), dados)
  const resposta = await pedir('cid10.json')
  const { capitulos, codigos } = await resposta.json()
  expect(capitulos).toEqual([[1, 'A00', 'B99', 'Infecciosas']])
  // The rows come back sorted by code, with "A009" turned into "A00.9". The sample files have no
  // U07.1, so the loader has to supply it.
  expect(codigos.slice(0, 4)).toEqual([
    ['A00', 'Cólera; a "clássica"'],
    ['A00.9', 'Cólera não especificada'],
    ['A09', 'Diarréia'],
    ['U07.1', 'COVID-19, vírus identificado'],
  ])
  expect((await pedir('cid10.json', { 'if-none-match': resposta.headers.get('etag') })).status).toBe(304)

  // This file does exist in the served folder, so its 404 shows that the name is refused, not that
  // the file is absent.
  writeFileSync(join(dados, 'segredo.json'), '{}')
  for (const outro of ['cbo.json', 'segredo.json', '..%2Fsegredo.json']) expect((await pedir(outro)).status).toBe(404)
})

test.each([
  [{ 'cid10-categorias.csv': null }, 'Falta o arquivo cid10-categorias.csv'],
  [{ 'cid10-categorias.csv': 'codigo,descricao\nA00,Cólera' }, 'falta a coluna "codigo"'],
  [{ 'cid10-categorias.csv': 'codigo;descricao\nA00;Cólera\nA01' }, 'linha 3: "" não serve em "descricao"'],
  [{ 'cbo-grandes-grupos.csv': 'codigo;titulo\n' }, 'só tem o cabeçalho'],
])('com um arquivo errado nada é guardado (%#)', async (troca, erro) => {
  const destino = novaPasta()
  await expect(carregarTabelas(pastaCom({ ...CID, ...troca }), destino)).rejects.toThrow(erro)
  expect(existsSync(join(destino, 'tabelas'))).toBe(false)
})

const OFICIAIS = '../shared/dados'

test('os arquivos oficiais entram inteiros', async ({ skip }) => {
  // The official files may not be on the machine; the test is then skipped instead of failing.
  skip(!existsSync(OFICIAIS), `sem a pasta ${OFICIAIS}`)
  const { cbo, cid10 } = await carregarTabelas(OFICIAIS, novaPasta())
  expect(Object.values(cbo!).map(nivel => nivel.length)).toEqual([10, 49, 195, 627, 2713, 7804])
  const codigos = new Set(cbo!.ocupacoes.map(o => o.codigo))
  expect(cbo!.sinonimos.filter(s => !codigos.has(s.codigo))).toEqual([])
  expect([cid10!.capitulos.length, cid10!.codigos.length > 14_000]).toEqual([22, true])
})

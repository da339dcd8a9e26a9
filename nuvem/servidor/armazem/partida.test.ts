/*
 * Takes data written under one set of access rules through a start with newer ones, and checks
 * what that costs and what it prints. The first test stacks the inheritance, copy and past
 * wrappers twice over a single store, while a listener on the bare store records what the second
 * catch-up commits. The other two work on real files, since they measure the write-ahead log or
 * reopen a base that was closed or left open.
 */
import { copyFileSync, mkdtempSync, rmSync, statSync, truncateSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { TabelaDeAcesso } from '../../comum/acesso'
import { Banco } from '../banco'
import { comCopias } from './copias'
import { derivadosDe, porEmDia } from './derivados'
import { comHerancas, preencherHerancas } from './herancas'
import { comPassados } from './passados'
import type { Armazem } from './porta'
import { abrirSqlite } from './sqlite'

const todos = { le: () => true, escreve: () => true }
const daFicha = (campo: string) => ({ campo, de: 'fichas', por: 'ficha', valor: campo })

/**
 * The two versions differ in what batidas inherits and what batidas_leves copies. The fichas
 * remember casa by day but not turno, and batidas asks for the values of its own dia.
 */
const versao = (herdados: string[], copiados: string[]): TabelaDeAcesso<never> => ({
  fichas: { ...todos, lembra: { porDia: { casa: null } } },
  batidas: { ...todos, herda: herdados.map(campo => ({ ...daFicha(campo), noDiaDe: 'dia' })) },
  batidas_leves: { ...todos, copiaDe: { colecao: 'batidas', campos: copiados }, herda: [daFicha('casa')] },
})

/**
 * Removing the whole folder also takes the -wal file and the .caido copy that the tests leave
 * beside the base.
 */
function arquivoNovo(): string {
  const pasta = mkdtempSync(join(tmpdir(), 'partida-'))
  onTestFinished(() => rmSync(pasta, { recursive: true, force: true }))
  return join(pasta, 'banco.sqlite')
}

/**
 * The wrappers and porEmDia must take their rules from the same derivados, or the catch-up would
 * follow another version than the writes.
 */
function abrirNaVersao(armazem: Armazem, tabela: TabelaDeAcesso<never>) {
  const derivados = derivadosDe(tabela)
  const { copias, herancas, lembradas } = derivados
  const banco = new Banco(comPassados(comCopias(comHerancas(armazem, herancas), copias), lembradas))
  return { banco, porEmDia: () => porEmDia(banco, derivados) }
}

test('uma versão nova só grava os registros que mudam com ela', async () => {
  const armazem = abrirSqlite({ arquivo: ':memory:' })
  onTestFinished(() => armazem.fechar())
  const antes = abrirNaVersao(armazem, versao(['casa'], ['ficha', 'dia']))
  const lote = antes.banco.lote().gravar('orgs/a', { nome: 'A' })
  lote.gravar('orgs/a/fichas/ana', { casa: 'norte', turno: 'noite' }).gravar('orgs/a/fichas/bia', { casa: 'sul' })
  for (const ficha of ['ana', 'bia', 'quem-saiu']) lote.gravar(`orgs/a/batidas/${ficha}`, { ficha, dia: '2026-05-01' })
  lote.gravar('orgs/a/batidas/com-nota', { ficha: 'bia', dia: '2026-06-01', nota: 'x' })
  await antes.banco.escrever(lote)
  // Splits bia's past: casa is sul until 2026-05-31 and leste from 2026-06-01, so her batida of
  // May keeps sul and com-nota, of June, gets leste.
  await antes.banco.atualizar('orgs/a/fichas/bia', { casa: 'leste', valeDesde: '2026-06-01' })
  await antes.porEmDia()

  const gravados: string[] = []
  // Listening starts after the first version is up to date, so its own writes stay out of the
  // list.
  armazem.ouvir(({ ambiente, mudancas }) => {
    if (ambiente) gravados.push(...mudancas.map(({ colecao, id }) => `${colecao}/${id}`))
  })
  const depois = abrirNaVersao(armazem, versao(['casa', 'turno'], ['ficha', 'dia', 'nota']))
  await depois.porEmDia()
  // Of eight derived records two change: com-nota is the one with a nota to copy, and ana the one
  // whose ficha has a turno. The order counts too: the copy is committed before the inheritance.
  expect(gravados).toEqual(['batidas_leves/com-nota', 'batidas/ana'])
  expect(await depois.banco.buscar('orgs/a/batidas')).toEqual([
    { id: 'ana', ficha: 'ana', dia: '2026-05-01', casa: 'norte', turno: 'noite' },
    { id: 'bia', ficha: 'bia', dia: '2026-05-01', casa: 'sul' },
    { id: 'com-nota', ficha: 'bia', dia: '2026-06-01', nota: 'x', casa: 'leste' },
    { id: 'quem-saiu', ficha: 'quem-saiu', dia: '2026-05-01' },
  ])
  expect(await depois.banco.ler('orgs/a/batidas_leves/com-nota')).toMatchObject({ nota: 'x', casa: 'leste' })
})

test('a versão que muda todos os registros não precisa de outro tanto de disco', async () => {
  const arquivo = arquivoNovo()
  const armazem = abrirSqlite({ arquivo })
  onTestFinished(() => armazem.fechar())
  // Written without the inheritance wrapper, so all 12,000 voltas still lack casa when the filling
  // starts.
  const banco = new Banco(armazem)
  await banco.escrever(banco.lote().gravar('orgs/a', { nome: 'A' }).gravar('orgs/a/fichas/ana', { casa: 'norte' }))
  // 12,000 records of 14,000 characters make 168 MB, above the 150 MB limit below, so rewriting
  // them in a single transaction would fail the test.
  const trilha = 'x'.repeat(14_000)
  const quantos = 12_000
  for (let i = 0; i < quantos; i += 1_000) {
    const lote = banco.lote()
    for (let j = i; j < i + 1_000; j++) lote.gravar(`orgs/a/voltas/${j}`, { ficha: 'ana', trilha })
    await banco.escrever(lote)
  }
  let maiorDiario = 0
  let mudados = 0
  armazem.ouvir(({ mudancas }) => {
    // Measured at each commit, because the log may be gone or emptied once the work ends.
    maiorDiario = Math.max(maiorDiario, statSync(`${arquivo}-wal`).size)
    mudados += mudancas.filter(({ colecao }) => colecao === 'voltas').length
  })
  const herancas = [{ ...daFicha('casa'), para: 'voltas' }]
  await preencherHerancas(new Banco(comHerancas(armazem, herancas)), herancas)
  expect(mudados).toBe(quantos)
  expect(maiorDiario).toBeLessThan(150_000_000)
})

test('quem olha para o servidor enquanto ele não abre lê o que está a fazer', async () => {
  const arquivo = arquivoNovo()
  const frases: string[] = []
  vi.spyOn(console, 'log').mockImplementation(frase => frases.push(frase))
  onTestFinished(() => void vi.restoreAllMocks())
  const primeiro = abrirSqlite({ arquivo })
  const banco = new Banco(primeiro)
  await banco.gravar('orgs/a', { nome: 'A' })
  await banco.gravar('orgs/a/fichas/ana', { casa: 'norte' })
  await banco.gravar('orgs/b/fichas/bia', { casa: 'sul' })
  await banco.gravar('orgs/a/batidas/1', { ficha: 'ana' })
  await primeiro.fechar()
  expect(frases).toEqual([])

  // The collection vazia has no records, and its new index is expected to go unannounced.
  const novo = { arquivo, indices: { fichas: [['casa']], vazia: [['a']] } }
  const segundo = abrirSqlite(novo)
  expect(frases.splice(0)).toEqual(['Preparando uma busca nova em fichas…'])
  let agora = 0
  // Each reading of the clock jumps six seconds, so a job of one record lasts long enough to
  // report progress.
  const relogio = vi.spyOn(performance, 'now').mockImplementation(() => (agora += 6_000))
  const herancas = [{ ...daFicha('casa'), para: 'batidas' }]
  await preencherHerancas(new Banco(comHerancas(segundo, herancas)), herancas)
  relogio.mockRestore()
  expect(frases.splice(0)).toEqual(['Adaptando os dados a esta versão: batidas, 1 de 1.'])
  await segundo.fechar()

  // Uma cópia dos dados com o servidor aberto é como ele os deixa ao cair.
  const terceiro = abrirSqlite(novo)
  // Must come before fechar: the copy has to keep the state of a base still open.
  copyFileSync(arquivo, `${arquivo}.caido`)
  await terceiro.fechar()
  // Stretches the copy to 310 million bytes, which the message rounds to 0,3 GB, without writing
  // that much data.
  truncateSync(`${arquivo}.caido`, 310_000_000)
  await abrirSqlite({ ...novo, arquivo: `${arquivo}.caido` }).fechar()
  expect(frases).toEqual([
    'O servidor não foi fechado da última vez: conferindo os dados (0,3 GB) antes de abrir. Pode levar minutos, e recomeça se for interrompido.',
  ])
})

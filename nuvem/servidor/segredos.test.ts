/*
 * Opens key folders and whole servers on temporary directories and checks what survives on disk
 * between one opening and the next. The first tests call `abrirSegredos` directly; the later ones
 * start a server several times over the same folder, removing one file in between, and compare the
 * `aviso` each opening gives. Each test makes its own directory or server and registers its
 * cleanup at once, so a failed assertion leaves nothing behind.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { abrirServidor } from '@/servidor'
import { criarPessoa } from '@/sessao/servidor/ambientes'
import { AMBIENTE_DE_TESTE, abrirServidorDeTeste, SENHA_DE_TESTE } from './paraTestes'
import { abrirSegredos, resumoDe } from './segredos'

test('depois da primeira vez nada se escreve na pasta: o disco pode estar cheio', async () => {
  const pasta = mkdtempSync(join(tmpdir(), 'segredos-'))
  onTestFinished(() => rmSync(pasta, { recursive: true }))
  const primeiros = await abrirSegredos(pasta)
  // Creating, renaming or deleting an entry updates the folder's modification time, so putting it
  // at zero makes even a draft that was written and removed show up below.
  utimesSync(pasta, 0, 0)
  expect(await abrirSegredos(pasta)).toEqual(primeiros)
  expect(statSync(pasta).mtimeMs).toBe(0)
})

test('um arquivo de chaves copiado pela metade é dito, e não trocado por outro', async () => {
  const pasta = mkdtempSync(join(tmpdir(), 'segredos-'))
  onTestFinished(() => rmSync(pasta, { recursive: true }))
  const arquivo = join(pasta, 'segredos.json')
  await abrirSegredos(pasta)
  // The cut at 100 characters falls right after the first key: 11 characters of opening, 88 of
  // base64 for 64 bytes, and the closing quote. That and the empty text fail to parse; '{}' parses
  // but has neither required key.
  for (const estragado of [readFileSync(arquivo, 'utf8').slice(0, 100), '', '{}']) {
    writeFileSync(arquivo, estragado)
    await expect(abrirSegredos(pasta)).rejects.toThrow('Reponha o da cópia de segurança')
    expect(readFileSync(arquivo, 'utf8')).toBe(estragado)
  }
})

test('um banco aberto com as chaves de outra pasta abre, e diz isso uma vez', async () => {
  const dados = mkdtempSync(join(tmpdir(), 'chaves-'))
  onTestFinished(() => rmSync(dados, { recursive: true }))
  const avisos: (string | null)[] = []
  // The first opening stores a digest of the keys and the second finds it equal. The third has
  // lost the key file, so new keys give another digest: it warns and stores the new one, which is
  // why the fourth is silent again.
  for (const semAsChaves of [false, false, true, false]) {
    if (semAsChaves) rmSync(join(dados, 'segredos.json'))
    const servidor = await abrirServidor({ porta: 0, registro: 'calado', dados })
    avisos.push(servidor.aviso)
    await servidor.fechar()
  }
  expect(avisos).toEqual([null, null, expect.stringContaining('dê a mesma pasta aos dois'), null])
})

test('um banco vazio sob uma pasta que já serviu a outro abre, e diz o que conferir', async () => {
  const dados = mkdtempSync(join(tmpdir(), 'vazio-'))
  onTestFinished(() => rmSync(dados, { recursive: true }))
  const avisos: (string | null)[] = []
  // The first round finds no folder of uploaded files and says nothing. It then saves a file and
  // loses only its database, so the second meets an empty one beside files already sent.
  for (const _ of ['novo', 'trocado']) {
    const servidor = await abrirServidor({ porta: 0, registro: 'calado', dados })
    avisos.push(servidor.aviso)
    await servidor.arquivos.guardar({ caminho: 'orgs/alfa/extratos/c/1.ofx', bytes: new Uint8Array(7) })
    await servidor.fechar()
    rmSync(join(dados, 'banco.sqlite'))
  }
  expect(avisos).toEqual([null, expect.stringContaining('confira DATABASE_URL')])
})

test('o arquivo e o endereço cujo resumo começa por "__" são achados depois de guardados', async () => {
  const servidor = await abrirServidorDeTeste()
  onTestFinished(() => servidor.fechar())
  const caminho = 'orgs/alfa/extratos/c/1396.ofx'
  const email = 'ana2704@alfa.example'
  // Checks the samples themselves: if either text or the digest changed, the rest would pass
  // without touching the "__" case.
  expect([caminho, email].map(texto => resumoDe(texto).slice(0, 2))).toEqual(['__', '__'])
  await servidor.arquivos.guardar({ caminho, bytes: new Uint8Array(7) })
  expect(await servidor.arquivos.ler(caminho)).toMatchObject({ tamanho: 7 })
  await criarPessoa(servidor, AMBIENTE_DE_TESTE, { nome: 'Ana', email, senha: SENHA_DE_TESTE, role: 'RH' })
  await expect(servidor.contas.entrar(email, SENHA_DE_TESTE, 'teste')).resolves.toBeTruthy()
})

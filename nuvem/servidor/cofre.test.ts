/*
 * Checks that the vault returns what was stored, keeps it unreadable on disk and ties each
 * ciphertext to its place. The first test opens servers of its own on a temporary folder, because
 * it has to restart them and remove their keys. The others share one server and its database, and
 * tell their secrets apart by environment and name.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { abrirServidor } from '@/servidor'
import { abrirServidorDosTestes } from './paraTestes'

const { cofre, banco } = await abrirServidorDosTestes()
/**
 * The non-ASCII letter makes the round trip also prove that the text encoding survives.
 */
const CERTIFICADO = { pfx: 'MIIKAQIBAzCC', senha: 'senha-do-certificado-ç' }

test.each([
  ['com a chave do cofre', undefined],
  ['só com as de assinar', { tokens: btoa('t'.repeat(64)), arquivos: btoa('a'.repeat(64)) }],
])('numa pasta %s, o segredo volta depois de reabrir e não está em claro no disco', async (_, chaves) => {
  const dados = mkdtempSync(join(tmpdir(), 'cofre-'))
  onTestFinished(() => rmSync(dados, { recursive: true }))
  // Starts from a key file that lacks the vault's key, so the server has to cope with a folder
  // that has only the signing ones.
  if (chaves) writeFileSync(join(dados, 'segredos.json'), JSON.stringify(chaves))
  const lerAoReabrir = async () => {
    const servidor = await abrirServidor({ porta: 0, dados, registro: 'calado' })
    // Closes the server even when reading fails, as the last reopening expects.
    return servidor.cofre.ler('alfa', 'certificado/e1').finally(servidor.fechar)
  }
  const primeiro = await abrirServidor({ porta: 0, dados, registro: 'calado' })
  await primeiro.cofre.guardar('alfa', 'certificado/e1', CERTIFICADO)
  await primeiro.fechar()

  for (const nome of readdirSync(dados).filter(nome => nome.startsWith('banco')))
    expect(readFileSync(join(dados, nome)).includes(CERTIFICADO.senha)).toBe(false)
  expect(await lerAoReabrir()).toEqual(CERTIFICADO)
  // Without the key file the server comes up with another key, so decryption fails and the read
  // asks for the credential to be registered again.
  rmSync(join(dados, 'segredos.json'))
  await expect(lerAoReabrir()).rejects.toThrow('Cadastre-a de novo')
})

test('o texto cifrado de um ambiente, copiado para outro, não abre', async () => {
  await cofre.guardar('beta', 'token', 'de-beta')
  expect(await cofre.ler('gama', 'token')).toBeNull()
  // Separates the id from the encrypted fields, so the copy lands under the same id in the other
  // environment.
  const [{ id, ...cifrado }] = (await banco.buscar('orgs/beta/cofre')) as [{ id: string }]
  await banco.gravar(`orgs/gama/cofre/${id}`, cifrado)
  // The document path is authenticated along with the ciphertext, so the same bytes under another
  // path fail to open.
  await expect(cofre.ler('gama', 'token')).rejects.toMatchObject({ code: 'failed-precondition' })
})

test('numa transação que não entra, o segredo guardado continua o mesmo', async () => {
  await cofre.guardar('alfa', 'token', 'antigo')
  const troca = banco.transacao(async t => {
    await cofre.guardar('alfa', 'token', 'novo', t)
    // Updating a document that does not exist makes the transaction fail, and the secret written
    // through t must be discarded with it.
    t.atualizar('orgs/alfa/empresas/nenhuma', { nome: 'Ninguém' })
  })
  await expect(troca).rejects.toMatchObject({ code: 'not-found' })
  expect(await cofre.ler('alfa', 'token')).toBe('antigo')
  await cofre.apagar('alfa', 'token')
  expect(await cofre.ler('alfa', 'token')).toBeNull()
})

/*
 * Runs the plugin on twenty small chunks in a temporary folder, counting how many compressions
 * overlap and reading each result back.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import * as zlib from 'node:zlib'
import { afterAll, expect, test, vi } from 'vitest'
import { arquivosComprimidos } from './comprimidos'

/**
 * The real function has to be taken from the actual module: through the spied one, the replacement
 * below would call itself.
 */
const { brotliCompress } = await vi.importActual<typeof zlib>('node:zlib')
vi.mock('node:zlib', { spy: true })

const dir = mkdtempSync(join(tmpdir(), 'comprimidos-'))
afterAll(() => rmSync(dir, { recursive: true }))

test('comprimem-se poucos de cada vez, para caber na memória de um servidor pequeno, e cada um abre igual', async () => {
  let [agora, maximo] = [0, 0]
  vi.mocked(zlib.brotliCompress).mockImplementation(((bytes, opcoes, pronto) => {
    maximo = Math.max(maximo, ++agora)
    brotliCompress(bytes, opcoes, (...feito) => {
      // Lowered before the callback, which lets the plugin start the next file; the other way
      // round could count five.
      agora--
      pronto(...feito)
    })
  }) as typeof zlib.brotliCompress)
  const nomes = Array.from({ length: 20 }, (_, i) => `pedaco${i}.js`)
  const feitos = nomes.map(fileName => ({ type: 'chunk', fileName, code: fileName.repeat(100) }))
  const escrever = arquivosComprimidos().writeBundle as (...pedido: object[]) => Promise<void>
  await escrever({ dir }, Object.fromEntries(feitos.map(feito => [feito.fileName, feito])))
  const abrir = (nome: string) => String(zlib.brotliDecompressSync(readFileSync(join(dir, `${nome}.br`))))
  expect(nomes.map(abrir)).toEqual(feitos.map(({ code }) => code))
  // Exactly four: fewer would mean that the work is not being shared out.
  expect(maximo).toBe(4)
})

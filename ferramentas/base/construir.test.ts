/*
 * Exercises the build steps on temporary folders, with `rodar` replaced so that no real build runs
 * until the last test. Versions are given as plain words, which avoids hashing the sources.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { afterAll, expect, test, vi } from 'vitest'
import { construir, construirParaAbrir } from './construir'
import { rodar } from './processos'

/** Construir a sério leva um minuto: aqui só se deixam as pastas. */
vi.mock('./processos', () => ({
  rodar: vi.fn(async (_: string, argumentos: string[]) => {
    // The output folder is the last argument. It must exist, because `construir` then writes its
    // mark there and renames the parent.
    mkdirSync(argumentos.at(-1)!, { recursive: true })
    return { codigo: 0, texto: '' }
  }),
}))

const raiz = mkdtempSync(join(tmpdir(), 'construir-'))
afterAll(() => rmSync(raiz, { recursive: true, force: true }))

test('abrir outro servidor, com outros ajustes, não apaga os arquivos do que está a trabalhar', async () => {
  const deSempre = join(raiz, 'dist')
  const aParte = join(raiz, 'construcoes')
  const abrir = (versao: string) => construirParaAbrir(versao, { deSempre, aParte })
  expect(await abrir('primeira')).toBe(deSempre)
  // A rebuild would delete this file, so it shows whether the folder was left alone.
  writeFileSync(join(deSempre, 'a-servir.js'), '')
  expect(await abrir('primeira')).toBe(deSempre)

  const segunda = await abrir('segunda')
  expect(segunda).toBe(join(aParte, 'segunda'))
  // Nem os da que ficou à parte, quando se constrói uma terceira muito depois.
  utimesSync(segunda, 0, 0)
  // The second folder now looks older than the thirty minutes allowed, so what keeps it from the
  // cleanup is being in use.
  await abrir('terceira')
  expect([join(deSempre, 'a-servir.js'), segunda].map(existsSync)).toEqual([true, true])
})

test('o servidor e a página constroem-se um de cada vez, para caberem em pouca memória', async () => {
  let aoMesmoTempo = 0
  const vistos: number[] = []
  vi.mocked(rodar).mockImplementation(async (_, argumentos) => {
    vistos.push(++aoMesmoTempo)
    mkdirSync(argumentos.at(-1)!, { recursive: true })
    // Gives way once while still counted, so that a build started in parallel would be seen as 2.
    await setImmediate()
    aoMesmoTempo--
    return { codigo: 0, texto: '', interrompido: false }
  })
  await construir(join(raiz, 'pequeno'), 'quinta')
  expect(vistos).toEqual([1, 1])
})

test('a construção que o sistema interrompe diz porquê', async () => {
  const deVerdade = await vi.importActual<typeof import('./processos')>('./processos')
  vi.mocked(rodar).mockImplementation(deVerdade.rodar)
  // Reaches the child through its environment and makes it kill itself with signal 9, as the
  // system does when memory runs out. The test process has already started and is not affected.
  vi.stubEnv('NODE_OPTIONS', '--import=data:text/javascript,process.kill(process.pid,9)')
  await expect(construir(join(raiz, 'sem-memoria'), 'quarta')).rejects.toThrow('quase sempre é falta de memória')
})

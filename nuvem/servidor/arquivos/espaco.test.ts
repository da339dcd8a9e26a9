/*
 * Checks the running space account of one environment against what its uploads and deletions
 * should leave, then what a sender hears when the disk fails mid-upload. The tests share one
 * server, and the first reads exact totals, so it relies on nothing having been stored under
 * `alfa` before it.
 */
import { Readable } from 'node:stream'
import { expect, test } from 'vitest'
import { abrirServidorDosTestes } from '../paraTestes'

const servidor = await abrirServidorDosTestes()

test('a conta do espaço acompanha cada arquivo, e a recontagem chega ao mesmo', async () => {
  const { arquivos, banco } = servidor
  const guardar = (caminho: string, tamanho: number) =>
    arquivos.guardar({ caminho: `orgs/alfa/${caminho}`, bytes: new Uint8Array(tamanho) })
  const conta = async () => {
    const uso = (await banco.ler<Record<string, unknown>>('espaco_uso/alfa'))!
    return { usadoBytes: uso.usadoBytes, arquivos: uso.arquivos, categorias: uso.categorias }
  }
  await guardar('financeiro/faturas/f/a.pdf', 100)
  await guardar('financeiro/faturas/f/a.pdf', 60)
  await guardar('extratos/c/b.ofx', 30)
  await guardar('extratos/c/c.ofx', 5)
  await arquivos.apagar('orgs/alfa/extratos/c/c.ofx')
  // The second `a.pdf` replaces the first, so it counts 60 and not 160; `c.ofx` came and went.
  // That leaves 60 + 30 = 90 bytes in two files.
  const certa = {
    usadoBytes: 90,
    arquivos: 2,
    categorias: { financeiro: { bytes: 60, arquivos: 1 }, extratos: { bytes: 30, arquivos: 1 } },
  }
  expect(await conta()).toEqual(certa)
  await arquivos.recontarEspaco('alfa')
  expect(await conta()).toEqual(certa)
  // Uploads that commit during the recount change the usage record it has read, so its transaction
  // runs again instead of overwriting their sums: 90 + 3 × 10 = 120.
  await Promise.all([
    arquivos.recontarEspaco('alfa'),
    ...['d', 'e', 'f'].map(nome => guardar(`extratos/c/${nome}`, 10)),
  ])
  expect(await conta()).toMatchObject({ usadoBytes: 120, arquivos: 5 })
})

test.each([
  { code: 'ENOSPC', syscall: 'write' },
  // O que o Node diz de uma pasta nova.
  { code: 'ENOENT', syscall: 'mkdir' },
])('com o disco cheio, quem envia ouve que tente de novo ($syscall)', async cheio => {
  const bytes = new Readable({
    read() {
      this.destroy(Object.assign(new Error('sem lugar'), cheio))
    },
  })
  await expect(servidor.arquivos.guardar({ caminho: 'orgs/alfa/extratos/c/x', bytes })).rejects.toMatchObject({
    code: 'unavailable',
  })
})

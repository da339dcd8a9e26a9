/*
 * Compares the median time of a write during a backup with that of the same write after it. A
 * temporary SQLite database is first filled with 40 × 500 = 20,000 documents of 14,000 characters,
 * so that the copy lasts long enough to be sampled. The backup runs as a separate process while
 * this one keeps writing.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as esperar } from 'node:timers/promises'
import { cronometrar, type Medir, mediana } from '@ferramentas/medidas/medida'
import { abrirSqlite } from '@nuvem/servidor/armazem/sqlite'
import { Banco } from '@nuvem/servidor/banco'

const LOTES = 40
const POR_LOTE = 500
const TEXTO = 'x'.repeat(14_000)

/** O que uma gravação espera a mais enquanto se faz a cópia de segurança. */
export const medir: Medir = async () => {
  const dados = mkdtempSync(join(tmpdir(), 'medidas-'))
  const copia = mkdtempSync(join(tmpdir(), 'medidas-'))
  const armazem = abrirSqlite({ arquivo: join(dados, 'banco.sqlite') })
  try {
    const banco = new Banco(armazem)
    for (let i = 0; i < LOTES; i++) {
      const lote = banco.lote()
      for (let j = 0; j < POR_LOTE; j++) lote.gravar(`orgs/a/antigos/${i}-${j}`, { TEXTO })
      await banco.escrever(lote)
    }
    let gravadas = 0
    const gravar = () => cronometrar(() => banco.gravar(`orgs/a/pontos/${gravadas++}`, { tipo: 'entrada' }))

    const comando = spawn(process.execPath, ['ferramentas/comando.mjs', 'copia', copia], {
      env: { ...process.env, DADOS: dados, DATABASE_URL: '' },
      stdio: ['ignore', 'ignore', 'inherit'],
    })
    // Listening starts before the loops, since a `close` emitted during them would otherwise be
    // missed.
    const acabou = once(comando, 'close')
    // Waiting for the partial file leaves the command's start-up out of the samples; an early exit
    // also ends the wait.
    while (comando.exitCode === null && !existsSync(join(copia, 'banco.sqlite.parcial'))) await esperar(1)
    const durante: number[] = []
    while (comando.exitCode === null) durante.push(await gravar())
    const [codigo] = await acabou
    if (codigo !== 0) throw new Error('A cópia não foi feita.')
    const fora: number[] = []
    // Takes as many samples outside the backup as were taken during it.
    while (fora.length < durante.length) fora.push(await gravar())
    return {
      nome: 'uma gravação durante a cópia de segurança ÷ fora dela',
      valor: mediana(durante) / mediana(fora),
      limite: 4,
    }
  } finally {
    await armazem.fechar()
    for (const pasta of [dados, copia]) rmSync(pasta, { recursive: true, force: true })
  }
}

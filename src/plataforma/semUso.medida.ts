/*
 * Times how long semCitacao takes to look for one photo among 40,000 stored records, as a ratio to
 * simply reading those records. A temporary SQLite file is filled with demonstration documents in
 * batches, and comparar then receives the search and the plain read. The database and its folder
 * are removed even when a step throws.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { abrirSqlite } from '@nuvem/servidor/armazem/sqlite'
import type { ArquivoGuardado } from '@nuvem/servidor/arquivos/guardado'
import { semCitacao } from '@nuvem/servidor/arquivos/semUso'
import { Banco } from '@nuvem/servidor/banco'
import { gerarDemonstracao } from '@/plataforma/servidor/demonstracao/gerar'

/**
 * Keep this a multiple of 1,000, since whole batches are written: 40,500 would store 41,000
 * records.
 */
const REGISTROS = 40_000

/** Procurar uma foto entre tudo o que se guarda, como quando se desfaz um envio. */
export const medir: Medir = async () => {
  const pasta = mkdtempSync(join(tmpdir(), 'medidas-'))
  const armazem = abrirSqlite({ arquivo: join(pasta, 'banco.sqlite') })
  try {
    const banco = new Banco(armazem)
    const exemplos = [...(await gerarDemonstracao('2024-03-01')).values()].flat()
    for (let i = 0; i < REGISTROS; i += 1_000) {
      const lote = banco.lote()
      for (let j = i; j < i + 1_000; j++) lote.gravar(`orgs/a/registros/${j}`, exemplos[j % exemplos.length]!.dados)
      await banco.escrever(lote)
    }
    const foto = { caminho: 'orgs/a/fotos/p1/1790000000000-foto.jpg' } as ArquivoGuardado
    const procurar = () => semCitacao(banco, 'a', ['registros'], [foto])
    const ler = async () => {
      // The empty body is deliberate: walking the iterator to its end is the work being timed.
      for await (const _ of banco.porAbrir('orgs/a/registros'));
    }
    const valor = await comparar(25, procurar, ler)
    return { nome: 'procurar um arquivo entre 40.000 registros ÷ lê-los', valor, limite: 1.5 }
  } finally {
    // Close before deleting, because the folder holds the open database file.
    await armazem.fechar()
    rmSync(pasta, { recursive: true, force: true })
  }
}

/*
 * Builds the selected `*.medida.ts` files for the server, imports them and prints their values
 * against their limits. With no arguments it takes all those under src. They run one at a time, so
 * two measurements don't compete for the machine; a value over its limit or an error sets the exit
 * code to 1 but lets the rest run.
 */
import { readdirSync, rmSync } from 'node:fs'
import { join, resolve, sep } from 'node:path'
import { pathToFileURL } from 'node:url'
import { build } from 'vite'
import type { Medida, Medir } from './medidas/medida'

/**
 * The process id keeps two simultaneous runs out of each other's folder.
 */
const PASTA = resolve('.cache', 'medidas', String(process.pid))
process.once('exit', () => rmSync(PASTA, { recursive: true, force: true }))

const todos = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter(arquivo => arquivo.endsWith('.medida.ts'))
  .map(arquivo => arquivo.replaceAll(sep, '/'))
  .sort()

/** Uma sala ("ponto"), uma pasta dela ou um arquivo. */
function arquivosDe(pedido: string): string[] {
  // `src/ponto/` and `ponto` ask for the same thing. The slash in the prefix test keeps `ponto`
  // from also matching a folder called `pontos`.
  const caminho = pedido.replace(/^src\/|\/$/g, '')
  const achados = todos.filter(arquivo => arquivo === caminho || arquivo.startsWith(`${caminho}/`))
  if (achados.length) return achados
  console.error(`"${pedido}" não tem medidas. Têm: ${[...new Set(todos.map(a => a.split('/')[0]))].join(', ')}.`)
  return process.exit(1)
}

/** O código do servidor só corre construído: as salas dele são achadas na construção. */
async function medidasDe(arquivo: string): Promise<Medida[]> {
  // The folder differs per file, so the import address does too; with a shared one, Node would
  // hand back the first module again.
  const outDir = join(PASTA, arquivo)
  const rolldownOptions = { output: { entryFileNames: 'medida.js' } }
  await build({ logLevel: 'warn', build: { ssr: `src/${arquivo}`, outDir, copyPublicDir: false, rolldownOptions } })
  const { medir } = (await import(pathToFileURL(join(outDir, 'medida.js')).href)) as { medir: Medir }
  return [await medir()].flat()
}

function mostrar({ nome, valor, limite, porQuePassa }: Medida): boolean {
  const cabe = valor <= limite
  console.log(`${cabe ? '✓' : '✗'} ${valor.toFixed(limite < 20 ? 2 : 0).padStart(6)}  (até ${limite})  ${nome}`)
  if (!cabe && porQuePassa) console.log(`${' '.repeat(10)}${porQuePassa}`)
  return cabe
}

const pedidos = process.argv.slice(2)
let passou = true
for (const arquivo of pedidos.length ? new Set(pedidos.flatMap(arquivosDe)) : todos)
  try {
    // `map` prints all the results before looking for a failure; `every` would stop at the first.
    if ((await medidasDe(arquivo)).map(mostrar).includes(false)) passou = false
  } catch (erro) {
    passou = false
    console.log(`✗ src/${arquivo}: ${erro instanceof Error ? erro.stack : erro}`)
  }
process.exit(passou ? 0 : 1)

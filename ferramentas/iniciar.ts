/*
 * Checks the port, builds the project and loads the built server into this same process. PAGINA
 * keeps a value already set and is filled before the import, so the server's code finds it while
 * loading.
 */
import { once } from 'node:events'
import { createServer } from 'node:net'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { ajustesDoProcesso } from '@nuvem/servidor/ajustes'
import { porQueNaoAbriu } from '@nuvem/servidor/porQueNaoAbriu'
import { construirParaAbrir } from './base/construir'

/** Antes de construir, que leva um minuto: com esta porta tomada, não se abriria nada. */
async function conferirPorta(): Promise<void> {
  const porta = createServer().listen(ajustesDoProcesso(process.env).porta)
  // Rejects if 'error' comes first, which takes a busy port to the catch below.
  await once(porta, 'listening')
  await new Promise(fechada => porta.close(fechada))
}

try {
  await conferirPorta()
} catch (erro) {
  console.error(porQueNaoAbriu(erro))
  process.exit(1)
}
const pasta = resolve(await construirParaAbrir())
process.env.PAGINA ||= join(pasta, 'pagina')
await import(pathToFileURL(join(pasta, 'servidor', 'principal.js')).href)

import { once } from 'node:events'
import { createServer } from 'node:net'
import { pathToFileURL } from 'node:url'
import { ajustesDoProcesso } from '@nuvem/servidor/ajustes'
import { porQueNaoAbriu } from '@nuvem/servidor/porQueNaoAbriu'
import { construir } from './base/construir'

/** Construir troca os arquivos de que um servidor ainda aberto precisa: com ele aberto, para-se antes. */
async function conferirPorta(): Promise<void> {
  const porta = createServer().listen(ajustesDoProcesso(process.env).porta)
  await once(porta, 'listening')
  await new Promise(fechada => porta.close(fechada))
}

try {
  await conferirPorta()
} catch (erro) {
  console.error(porQueNaoAbriu(erro))
  process.exit(1)
}
await construir()
await import(pathToFileURL('dist/servidor/principal.js').href)

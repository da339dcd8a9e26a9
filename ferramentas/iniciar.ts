import { pathToFileURL } from 'node:url'
import { construir } from './base/construir'

await construir()
await import(pathToFileURL('dist/servidor/principal.js').href)

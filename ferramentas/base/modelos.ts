/*
 * A Vite plugin that publishes files from `node_modules` under site addresses. One map from
 * address to file feeds both paths: the development server streams them on request, and the build
 * emits them as assets under the same names.
 */
import { createReadStream, readFileSync } from 'node:fs'
import { extname, join } from 'node:path'
import type { Plugin } from 'vite'
import { ARQUIVOS_DO_PRIMEIRO_MOTOR, ARQUIVOS_DO_SEGUNDO_MOTOR } from '../../src/ponto/rosto/arquivosDosMotores.ts'

const ARQUIVOS = new Map(
  Object.entries({ ...ARQUIVOS_DO_PRIMEIRO_MOTOR, ...ARQUIVOS_DO_SEGUNDO_MOTOR }).map(([endereco, origem]) => [
    endereco,
    join('node_modules', origem),
  ]),
)
const TIPOS: Readonly<Record<string, string>> = {
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.wasm': 'application/wasm',
}

/** Os motores do rosto e os pesos deles saem dos pacotes direto para o site, sem passar pelo repositório. */
export const modelosDoRosto = (): Plugin => ({
  name: 'modelos-do-rosto',
  // Skips the server build; the development server and the page build both get it.
  apply: (_, { isSsrBuild }) => !isSsrBuild,
  configureServer({ middlewares }) {
    middlewares.use((pedido, resposta, seguir) => {
      // Drops the query: `/models/a.json?v=1` is looked up as `/models/a.json`.
      const caminho = pedido.url?.split('?', 1)[0] ?? ''
      if (!/^\/models(?:-v2)?\//.test(caminho)) return seguir()
      const arquivo = ARQUIVOS.get(caminho)
      // An unlisted address under these prefixes ends here with a 404 instead of passing to the
      // next handler.
      if (!arquivo) return resposta.writeHead(404).end()
      resposta.setHeader('content-type', TIPOS[extname(arquivo)] ?? 'application/octet-stream')
      createReadStream(arquivo).on('error', seguir).pipe(resposta)
    })
  },
  generateBundle() {
    // Asset names are relative to the output folder, hence the leading slash is cut.
    for (const [endereco, arquivo] of ARQUIVOS)
      this.emitFile({ type: 'asset', fileName: endereco.slice(1), source: readFileSync(arquivo) })
  },
})

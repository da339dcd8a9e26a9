import { createReadStream, readFileSync } from 'node:fs'
import { extname, join } from 'node:path'
import type { Plugin } from 'vite'
import { ARQUIVOS_DAS_FONTES } from '../../src/data/fontes/fontesDoEstudio.ts'
import { ARQUIVOS_DO_PRIMEIRO_MOTOR, ARQUIVOS_DO_SEGUNDO_MOTOR } from '../../src/data/rosto/arquivosDosMotores.ts'

const ARQUIVOS = new Map(
  Object.entries({ ...ARQUIVOS_DO_PRIMEIRO_MOTOR, ...ARQUIVOS_DO_SEGUNDO_MOTOR, ...ARQUIVOS_DAS_FONTES }).map(
    ([endereco, origem]) => [endereco, join('node_modules', origem)],
  ),
)
const TIPOS: Readonly<Record<string, string>> = {
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.txt': 'text/plain;charset=utf-8',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
}

/** Os motores do rosto, os pesos deles e as fontes saem dos pacotes direto para o site, sem passar pelo repositório. */
export const arquivosDosPacotes = (): Plugin => ({
  name: 'arquivos-dos-pacotes',
  apply: (_, { isSsrBuild }) => !isSsrBuild,
  configureServer({ middlewares }) {
    middlewares.use((pedido, resposta, seguir) => {
      const caminho = pedido.url?.split('?', 1)[0] ?? ''
      if (!/^\/(?:models(?:-v2)?|fonts)\//.test(caminho)) return seguir()
      const arquivo = ARQUIVOS.get(caminho)
      if (!arquivo) return resposta.writeHead(404).end()
      resposta.setHeader('content-type', TIPOS[extname(caminho)] ?? 'application/octet-stream')
      createReadStream(arquivo).on('error', seguir).pipe(resposta)
    })
  },
  generateBundle() {
    for (const [endereco, arquivo] of ARQUIVOS)
      this.emitFile({ type: 'asset', fileName: endereco.slice(1), source: readFileSync(arquivo) })
  },
})

/*
 * Serves engine programs, model weights and fonts straight from `node_modules`, under the
 * addresses the page asks for. In development a middleware answers from memory; in the page's
 * build the same map is emitted as assets. Both go through `lerTodos`, which also splits the
 * models, so the two see the same parts.
 */
import { readFileSync } from 'node:fs'
import { basename, extname, join } from 'node:path'
import type { Plugin } from 'vite'
import { ARQUIVOS_DAS_FONTES } from '../../src/data/fontes/fontesDoEstudio.ts'
import {
  ARQUIVOS_DAS_PALPEBRAS,
  ARQUIVOS_DO_SEGUNDO_MOTOR,
  MODELOS_DO_PRIMEIRO_MOTOR,
  PROGRAMAS_DO_MOTOR,
} from '../../src/data/rosto/arquivosDosMotores.ts'

type Arquivos = Map<string, Buffer>

const TIPOS: Readonly<Record<string, string>> = {
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.txt': 'text/plain;charset=utf-8',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
}
/** Dez segundos de uma linha fraca: é o que perde quem fecha o aplicativo a meio de um modelo. */
const MAIOR_PARTE = 512 * 1024

const ler = (enderecos: Readonly<Record<string, string>>): Arquivos =>
  new Map(Object.entries(enderecos).map(([endereco, origem]) => [endereco, readFileSync(join('node_modules', origem))]))

/** O modelo grande vai em partes, e o manifesto dele diz quais. */
function emPartes(modelos: Arquivos): Arquivos {
  const partidos: Arquivos = new Map()
  for (const [endereco, conteudo] of modelos) {
    // Manifests are not copied: each is rewritten below, next to its model.
    if (extname(endereco) === '.json') continue
    // A model of 1,200,000 bytes gives three parts: two of 524,288 and a last one of 151,424.
    const partes = Array.from({ length: Math.ceil(conteudo.length / MAIOR_PARTE) }, (_, parte) => ({
      endereco: endereco.replace('.bin', `.${parte}.bin`),
      conteudo: conteudo.subarray(parte * MAIOR_PARTE, (parte + 1) * MAIOR_PARTE),
    }))
    for (const parte of partes) partidos.set(parte.endereco, parte.conteudo)
    const manifesto = endereco.replace('.bin', '-weights_manifest.json')
    // Takes the first group of the manifest and replaces its `paths`. The parts must stay in
    // order, because the loader joins them in the order listed.
    const [grupo] = JSON.parse(modelos.get(manifesto)!.toString())
    const paths = partes.map(parte => basename(parte.endereco))
    partidos.set(manifesto, Buffer.from(JSON.stringify([{ ...grupo, paths }])))
  }
  return partidos
}

const lerTodos = (): Arquivos =>
  new Map([
    ...ler({ ...PROGRAMAS_DO_MOTOR, ...ARQUIVOS_DO_SEGUNDO_MOTOR, ...ARQUIVOS_DAS_PALPEBRAS, ...ARQUIVOS_DAS_FONTES }),
    ...emPartes(ler(MODELOS_DO_PRIMEIRO_MOTOR)),
  ])

/** Os motores do rosto, os pesos deles e as fontes saem dos pacotes direto para o site, sem passar pelo repositório. */
export const arquivosDosPacotes = (): Plugin => ({
  name: 'arquivos-dos-pacotes',
  apply: (_, { isSsrBuild }) => !isSsrBuild,
  configureServer({ middlewares }) {
    let arquivos: Arquivos | undefined
    middlewares.use((pedido, resposta, seguir) => {
      const caminho = pedido.url?.split('?', 1)[0] ?? ''
      if (!/^\/(?:models(?:-v2)?|fonts)\//.test(caminho)) return seguir()
      // Read at the first request that needs them, then kept while the server runs.
      arquivos ??= lerTodos()
      const arquivo = arquivos.get(caminho)
      // Answers here instead of passing on, so a wrong address gets a 404 and not whatever a later
      // handler would send.
      if (!arquivo) return resposta.writeHead(404).end()
      resposta.setHeader('content-type', TIPOS[extname(caminho)] ?? 'application/octet-stream')
      resposta.end(arquivo)
    })
  },
  generateBundle() {
    // Emitted names are relative to the output folder, hence without the leading slash.
    for (const [endereco, source] of lerTodos()) this.emitFile({ type: 'asset', fileName: endereco.slice(1), source })
  },
})

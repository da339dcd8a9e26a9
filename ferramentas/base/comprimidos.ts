import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants } from 'node:zlib'
import type { Plugin } from 'vite'

const comprimir = promisify(brotliCompress)
/** Fontes e imagens já vêm apertadas. */
const ENCOLHE = /\.(?:js|css|html|json|wasm|bin)$/
/** Acima disto, cada ponto a mais custa segundos e poupa quase nada; menos nos modelos, por que alguém espera para bater o ponto. */
const qualidadeDe = (nome: string) => (nome.endsWith('.bin') ? 10 : 7)
/** Os que o Node comprime de cada vez: os outros só esperariam, cada um com a sua memória já tomada. */
const AO_MESMO_TEMPO = 4

/** Ao lado de cada arquivo, ele comprimido: o servidor não o comprime a cada pedido. */
export const arquivosComprimidos = (): Plugin => ({
  name: 'arquivos-comprimidos',
  apply: (_, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
  enforce: 'post',
  async writeBundle({ dir }, feitos) {
    const encolhem = Object.values(feitos).filter(({ fileName }) => ENCOLHE.test(fileName))
    const porComprimir = encolhem.values()
    const comprimirOsSeguintes = async () => {
      for (const feito of porComprimir) {
        const inteiro = Buffer.from(feito.type === 'chunk' ? feito.code : feito.source)
        const params = {
          [constants.BROTLI_PARAM_QUALITY]: qualidadeDe(feito.fileName),
          [constants.BROTLI_PARAM_SIZE_HINT]: inteiro.length,
        }
        await writeFile(join(dir!, `${feito.fileName}.br`), await comprimir(inteiro, { params }))
      }
    }
    await Promise.all(Array.from({ length: AO_MESMO_TEMPO }, comprimirOsSeguintes))
  },
})

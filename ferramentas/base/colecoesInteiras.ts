import { readdirSync, readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/** `useCollection('postos')`, sem filtro nenhum depois do nome. */
const INTEIRA = /\buseCollection(?:<[^(]*>)?\(\s*'([^']+)'\s*,?\s*\)/g

/** De cada coleção, os arquivos que a acompanham inteira. */
export function acharColecoesInteiras(fontes: Iterable<readonly [arquivo: string, texto: string]>) {
  const porColecao: Record<string, string[]> = {}
  for (const [arquivo, texto] of fontes)
    for (const colecao of new Set(Array.from(texto.matchAll(INTEIRA), ([, nome]) => nome!))) {
      const arquivos = porColecao[colecao] ?? []
      porColecao[colecao] = arquivos
      arquivos.push(arquivo)
    }
  return porColecao
}

function* fontesDaPagina(): Generator<readonly [string, string]> {
  for (const nome of readdirSync('src', { recursive: true, encoding: 'utf8' }).sort()) {
    const arquivo = `src/${nome.replaceAll('\\', '/')}`
    if (/\.tsx?$/.test(arquivo) && !/\.(?:test|percurso|medida)\.|\/servidor\//.test(arquivo))
      yield [arquivo, readFileSync(arquivo, 'utf8')]
  }
}

/** A página não leva o código dela para saber de onde vêm as leituras: leva só a lista. */
export const listaDasColecoesInteiras = (): Plugin => ({
  name: 'colecoes-inteiras',
  load: {
    filter: { id: /\/uso\/colecoesInteiras\.ts$/ },
    handler: () => `export const colecoesInteiras = ${JSON.stringify(acharColecoesInteiras(fontesDaPagina()))}`,
  },
})

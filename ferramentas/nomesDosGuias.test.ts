/*
 * Checks the guides against the repository: the names and paths they cite must exist, and the
 * rooms must be linked from CONTRIBUTING.md. The file lists are gathered once, when the module
 * loads, with paths relative to the working directory, so the tests have to run from the root.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path/posix'
import { expect, test } from 'vitest'

const ARQUIVOS = ['nuvem', 'src', 'ferramentas', 'docs'].flatMap(pasta =>
  readdirSync(pasta, { recursive: true, encoding: 'utf8' }).map(nome => `${pasta}/${nome.replaceAll('\\', '/')}`),
)
const GUIAS = ['CONTRIBUTING.md', 'docs/como-funciona.md', ...ARQUIVOS.filter(nome => nome.endsWith('/LEIA.md'))]
/**
 * This test is left out, or the words written in it would count as known names.
 */
const CODIGO = ARQUIVOS.filter(nome => /\.(tsx?|mjs|css)$/.test(nome) && !nome.endsWith('nomesDosGuias.test.ts'))

/** Um guia pode dar só o fim do caminho, e sem a extensão. */
const CAMINHOS = ARQUIVOS.flatMap(nome => [`/${nome}/`, `/${nome.replace(/\.tsx?$/, '')}/`]).join('\n')

const palavrasDe = (texto: string) => texto.match(/[\p{L}\p{N}_$]+/gu) ?? []

test('cada nome que um guia cita existe, e o caminho que ele dá leva lá', () => {
  const conhecidas = new Set([
    ...ARQUIVOS.flatMap(palavrasDe),
    ...CODIGO.flatMap(arquivo => palavrasDe(readFileSync(arquivo, 'utf8'))),
    ...palavrasDe(readFileSync('package.json', 'utf8')),
  ])
  const perdidos = GUIAS.flatMap(guia => {
    // Fenced blocks go first, so their contents are not taken for citations.
    const texto = readFileSync(guia, 'utf8').replace(/^```.*?^```/gms, '')
    const citados = [...texto.matchAll(/`([^`\n]+)`/g)].map(([, nome]) => nome!)
    // Web addresses are skipped and the anchor is cut off: `guia.md#uso` is checked as `guia.md`.
    const ligacoes = [...texto.matchAll(/\]\((?!https?:)([^)#]+)/g)].map(([, caminho]) => caminho!)
    // Links are resolved from the guide's own folder. A citation with a slash, such as
    // `medidas/medida`, is looked up as whole path segments; other citations pass when all their
    // words are known.
    return [
      ...ligacoes.filter(caminho => !existsSync(join(dirname(guia), caminho))),
      ...citados.filter(nome =>
        /^\w[\w.-]*\/[\w./-]*$/.test(nome)
          ? !CAMINHOS.includes(`/${nome.replace(/\/$/, '')}/`)
          : !palavrasDe(nome).every(palavra => conhecidas.has(palavra)),
      ),
    ].map(nome => `${guia}: ${nome}`)
  })
  expect(perdidos).toEqual([])
})

test('cada sala tem à porta o seu LEIA.md, e CONTRIBUTING.md leva lá', () => {
  const salas = ARQUIVOS.filter(nome => /^src\/(?!shell)\w+\/telas\.ts$/.test(nome))
  const contribuir = readFileSync('CONTRIBUTING.md', 'utf8')
  const paginas = salas.map(nome => nome.replace('telas.ts', 'LEIA.md'))
  // This asks only for the link; whether the page exists is settled by the first test, which
  // follows the links in CONTRIBUTING.md.
  expect(paginas.filter(pagina => !contribuir.includes(`(${pagina})`))).toEqual([])
})

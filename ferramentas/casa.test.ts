/*
 * Reads the source of both trees as text, extracts the imports with regular expressions and checks
 * them against the layering rules. CASA maps each file to its resolved imports. Three tests pass a
 * rule to violacoes, which lists the breaches as "from → to", so an empty list is a pass; the last
 * test walks the graph itself.
 */
import { dirname, join } from 'node:path/posix'
import { expect, test } from 'vitest'

interface Importacao {
  alvo: string
  soTipos: boolean
  /** Só baixada quando alguém precisa dela. */
  adiada: boolean
}

const TEXTOS = import.meta.glob<string>(
  ['/{nuvem,src}/**/*.{ts,tsx}', '!**/*.{test,percurso,medida}.*', '!**/paraTestes.ts'],
  {
    query: '?raw',
    import: 'default',
    eager: true,
  },
)
/**
 * Excluding quotes and semicolons lets a match span a multi-line import without running into the
 * next statement. Only `import type` or `export type` fills the first group: an inline `{ type X
 * }` counts as a value import.
 */
const COM_FROM = /^(?:import|export)\s+(type\s)?[^'"`;]*?\sfrom\s+'((?:\.|@\/|@nuvem\/)[^']+)'/gm
const SEM_FROM = /^import\s+'((?:\.|@\/|@nuvem\/)[^']+)'/gm
/**
 * The lookbehind skips `typeof import('…')`, which loads nothing at run time.
 */
const ADIADA = /(?<!typeof )\bimport\(\s*'((?:\.|@\/|@nuvem\/)[^']+)'/g

function alvoDe(arquivo: string, escrito: string): string {
  const caminho = escrito.startsWith('@')
    ? escrito.replace('@/', 'src/').replace('@', '')
    : join(dirname(arquivo), escrito)
  // A target outside TEXTOS, such as a stylesheet, keeps its path as written and can still be
  // given a floor.
  return [caminho, `${caminho}.ts`, `${caminho}.tsx`].find(c => `/${c}` in TEXTOS) ?? caminho
}

function importacoesDe(arquivo: string, texto: string): Importacao[] {
  const importacao = (de: string, { soTipos = false, adiada = false } = {}) => ({
    alvo: alvoDe(arquivo, de),
    soTipos,
    adiada,
  })
  return [
    ...[...texto.matchAll(COM_FROM)].map(([, tipo, de]) => importacao(de!, { soTipos: !!tipo })),
    ...[...texto.matchAll(SEM_FROM)].map(([, de]) => importacao(de!)),
    ...[...texto.matchAll(ADIADA)].map(([, de]) => importacao(de!, { adiada: true })),
  ]
}

const CASA = new Map(
  Object.entries(TEXTOS).map(([caminho, texto]) => [caminho.slice(1), importacoesDe(caminho.slice(1), texto)]),
)

/** De baixo para cima: cada andar usa os de baixo. */
const ANDARES: readonly [comeco: string, andar: number][] = [
  ['nuvem/comum/', 0],
  ['nuvem/cliente/', 1],
  ['src/sessao/', 2],
  ['src/data/', 2],
  ['src/acesso.ts', 2],
  ['src/estilo.css', 0],
  ['src/data/telas.ts', 4],
  ['src/shell/', 3],
  ['src/', 4],
]
/**
 * The first matching prefix wins, so 'src/acesso.ts' gets 2 before the catch-all 'src/' could give
 * it 4.
 */
const andarDe = (arquivo: string) => ANDARES.find(([comeco]) => arquivo.startsWith(comeco))?.[1]
const ehDaPlataforma = (arquivo: string) => arquivo.startsWith('nuvem/')
const ehDoServidor = (arquivo: string) => /\/(servidor|demonstracao)[/.]/.test(arquivo)

/** Se o arquivo é uma tela ou leva a alguma. As regras puras e os ganchos não levam: os andares de baixo podem usá-los. */
function levaATela(arquivo: string, vistos = new Set<string>()): boolean {
  // Stops import cycles from recursing forever.
  if (vistos.has(arquivo)) return false
  vistos.add(arquivo)
  if (arquivo.endsWith('.tsx')) return true
  return (CASA.get(arquivo) ?? []).some(i => !i.soTipos && levaATela(i.alvo, vistos))
}

const violacoes = (proibida: (de: string, para: string) => boolean): string[] =>
  [...CASA].flatMap(([de, importacoes]) =>
    importacoes.filter(i => !i.soTipos && proibida(de, i.alvo)).map(i => `${de} → ${i.alvo}`),
  )

test('as telas de um andar só são conhecidas dali para cima', () => {
  const sobe = (de: string, para: string) => {
    const [daqui, dela] = [andarDe(de), andarDe(para)]
    // Server files and files with no floor are exempt, and importing from the same floor or below
    // passes.
    if (ehDoServidor(de) || daqui === undefined || dela === undefined || dela <= daqui) return false
    // The platform may import nothing from above, not even pure rules; other files breach only
    // when the target leads to a screen.
    return ehDaPlataforma(de) || levaATela(para)
  }
  expect(violacoes(sobe)).toEqual([])
})

test('a página só conhece do servidor os tipos', () => {
  expect(violacoes((de, para) => !ehDoServidor(de) && ehDoServidor(para))).toEqual([])
})

test('a tela de uma sala só se abre de dentro dela', () => {
  const salaDe = (arquivo: string) => arquivo.split('/').slice(0, 2).join('/')
  const deFora = (de: string, para: string) => para.endsWith('Page.tsx') && salaDe(de) !== salaDe(para)
  expect(violacoes(deFora)).toEqual([])
})

test('quem ainda vai entrar não baixa as regras das salas: a entrada não cresce com elas', () => {
  const caminhos = new Map([['src/principal.tsx', 'src/principal.tsx']])
  // A Map's iteration also visits entries added during the loop, so this is a breadth-first walk
  // over the static imports. Each value holds the chain that reached the file, which a failure
  // then prints.
  for (const [arquivo, caminho] of caminhos)
    for (const { alvo, soTipos, adiada } of CASA.get(arquivo) ?? [])
      if (!soTipos && !adiada && !caminhos.has(alvo)) caminhos.set(alvo, `${caminho} → ${alvo}`)
  expect(caminhos.get('src/acesso.ts')).toBeUndefined()
})

/*
 * Runs all the project's checks and ends with one count and one exit code. Linter, types and build
 * go together; then the test suite, alongside the seeding of the demonstration data; last the
 * browser runs, which need that data ready. Each step returns a count of passes and failures, and
 * those are added up at the end. The suite's report on disk also decides whether the browser runs
 * start at all.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { resolve } from 'node:path'
import type { JSONReport } from '@playwright/test/reporter'
import { construirAParte } from './base/construir'
import { rodar, type Saida } from './base/processos'
import { modeloDosDados } from './base/servidorProprio'

interface Contagem {
  passaram: number
  falharam: number
}

const tempo = (desde: number) => `${((Date.now() - desde) / 1000).toFixed(1)} s`

/** Uma etapa que ou passa inteira ou falha, e só fala quando falha. */
async function etapa(nome: string, corpo: () => Promise<Saida | undefined>): Promise<Contagem> {
  const inicio = Date.now()
  // An exception becomes a failed result, so one broken step doesn't stop the others running
  // beside it in `Promise.all`.
  const saida = await corpo().catch((erro: Error) => ({ codigo: 1, texto: erro.message }))
  // A body that returns nothing, like the build, passes by not throwing.
  const passou = !saida?.codigo
  console.log(`${passou ? '✓' : '✗'} ${nome} (${tempo(inicio)})`)
  if (!passou) console.log(saida?.texto)
  return { passaram: Number(passou), falharam: Number(!passou) }
}

interface RelatorioDoVitest {
  numPassedTests: number
  numFailedTests: number
  testResults: { name: string; status: string; assertionResults: unknown[] }[]
}

/** Cada linha carrega o servidor outra vez; e a demonstração dos percursos faz-se entretanto. */
const PARTE_DOS_PROCESSADORES = 3 / 4

const RELATORIO_DOS_TESTES = '.cache/testes.json'

async function suite(): Promise<Contagem> {
  const inicio = Date.now()
  mkdirSync('.cache', { recursive: true })
  // A report left from an earlier run would pass for this one's: its mere existence is later read
  // as proof that the suite reached the end.
  rmSync(RELATORIO_DOS_TESTES, { force: true })
  const relatores = ['dot', 'json', './ferramentas/base/vigiaDosTestes.ts'].map(nome => `--reporter=${nome}`)
  const { codigo, texto } = await rodar('vitest', ['run', ...relatores, `--outputFile.json=${RELATORIO_DOS_TESTES}`], {
    LINHAS_DOS_TESTES: String(Math.ceil(availableParallelism() * PARTE_DOS_PROCESSADORES)),
  })
  if (codigo) console.log(texto)
  const relatorio =
    existsSync(RELATORIO_DOS_TESTES) && (JSON.parse(readFileSync(RELATORIO_DOS_TESTES, 'utf8')) as RelatorioDoVitest)
  if (!relatorio) return { passaram: 0, falharam: 1 }
  const { numPassedTests: passaram, numFailedTests, testResults } = relatorio
  // A file that breaks before its first test has no failed test to show, so it counts as one
  // failure: 2 failed tests and 1 such file make 3.
  const semCorrer = testResults.filter(r => r.status === 'failed' && !r.assertionResults.length).length
  // Um erro fora dos testes reprova a suíte mesmo com todos verdes.
  const falharam = Math.max(numFailedTests + semCorrer, codigo ? 1 : 0)
  console.log(`${falharam ? '✗' : '✓'} ${passaram} testes (${tempo(inicio)})`)
  return { passaram, falharam }
}

const total = (contagens: readonly Contagem[], qual: keyof Contagem) => contagens.reduce((soma, c) => soma + c[qual], 0)

/** Uma vez para cada data dos percursos: senão, os primeiros de cada uma semeiam todos a mesma demonstração. */
async function semearAsDemonstracoes(): Promise<undefined> {
  // Looks for the dates as literal text: `agora: '…'` in single quotes is found, a date held in a
  // variable is not.
  const datas = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter(nome => nome.endsWith('.percurso.ts'))
    .flatMap(nome => [...readFileSync(`src/${nome}`, 'utf8').matchAll(/\bagora: '([^']+)'/g)].map(([, data]) => data))
  const construcao = resolve(await construirAParte())
  // The set leaves one seeding per date, done one after the other; `undefined` stands for the runs
  // that fix no date.
  for (const data of new Set([process.env.AGORA || undefined, ...datas])) await modeloDosDados(construcao, data)
}

const RELATORIO_DOS_PERCURSOS = resolve('.cache/percursos.json')

async function percursos(): Promise<Contagem> {
  const inicio = Date.now()
  rmSync(RELATORIO_DOS_PERCURSOS, { force: true })
  process.env.PLAYWRIGHT_JSON_OUTPUT_FILE = RELATORIO_DOS_PERCURSOS
  const argumentos = [
    'test',
    '--forbid-only',
    '--trace=off',
    '--reporter=dot,json',
    `--workers=${availableParallelism()}`,
  ]
  const { codigo, texto } = await rodar('playwright', argumentos)
  if (codigo) console.log(texto)
  if (!existsSync(RELATORIO_DOS_PERCURSOS)) return { passaram: 0, falharam: 1 }
  const { stats } = JSON.parse(readFileSync(RELATORIO_DOS_PERCURSOS, 'utf8')) as JSONReport
  // A bad exit code with no unexpected result still counts as one failure. Flaky and skipped runs
  // enter neither sum.
  const falharam = Math.max(stats.unexpected, codigo ? 1 : 0)
  console.log(`${falharam ? '✗' : '✓'} ${stats.expected} percursos no navegador (${tempo(inicio)})`)
  return { passaram: stats.expected, falharam }
}

/**
 * A failure here doesn't hold back what follows: it only enters the count, so a single run shows
 * everything that is broken.
 */
const contagens = await Promise.all([
  etapa('linter', () => rodar('biome', ['check', '--error-on-warnings'])),
  etapa('tipos', () => rodar('tsc', ['--noEmit'])),
  etapa('construção', async () => {
    await construirAParte()
    return undefined
  }),
])
// Both must finish before the browser runs start.
contagens.push(...(await Promise.all([suite(), etapa('demonstração', semearAsDemonstracoes)])))
// Sem relatório, os testes não chegaram ao fim, e as últimas linhas dizem onde pararam.
if (existsSync(RELATORIO_DOS_TESTES)) contagens.push(await percursos())

const falharam = total(contagens, 'falharam')
console.log(`\n${total(contagens, 'passaram')} passed, ${falharam} failed`)
process.exit(falharam ? 1 : 0)

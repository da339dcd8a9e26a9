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
  const saida = await corpo().catch((erro: Error) => ({ codigo: 1, texto: erro.message }))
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

/**
 * Os arquivos isolados carregam tudo de novo a cada um, e esperam quase todo o tempo pela linha que serve os módulos:
 * num processo à parte, os outros não esperam por eles.
 */
const PARTES_DA_SUITE = { juntos: 5 / 8, isolados: 3 / 8 }

async function parteDaSuite(projeto: keyof typeof PARTES_DA_SUITE): Promise<Contagem> {
  const arquivo = `.cache/testes-${projeto}.json`
  rmSync(arquivo, { force: true })
  const { codigo, texto } = await rodar(
    'vitest',
    ['run', `--project=${projeto}`, '--reporter=dot', '--reporter=json', `--outputFile.json=${arquivo}`],
    { LINHAS_DOS_TESTES: String(Math.ceil(availableParallelism() * PARTES_DA_SUITE[projeto])) },
  )
  if (codigo) console.log(texto)
  const relatorio = existsSync(arquivo) && (JSON.parse(readFileSync(arquivo, 'utf8')) as RelatorioDoVitest)
  if (!relatorio) return { passaram: 0, falharam: 1 }
  const { numPassedTests: passaram, numFailedTests, testResults } = relatorio
  const semCorrer = testResults.filter(r => r.status === 'failed' && !r.assertionResults.length).length
  // Um erro fora dos testes reprova a suíte mesmo com todos verdes.
  return { passaram, falharam: Math.max(numFailedTests + semCorrer, codigo ? 1 : 0) }
}

const total = (contagens: readonly Contagem[], qual: keyof Contagem) => contagens.reduce((soma, c) => soma + c[qual], 0)

/** Os isolados acabam por último, e deixam livres os processadores dos outros. */
function suite(): { juntos: Promise<Contagem>; toda: Promise<Contagem> } {
  const inicio = Date.now()
  mkdirSync('.cache', { recursive: true })
  const juntos = parteDaSuite('juntos')
  const toda = Promise.all([juntos, parteDaSuite('isolados')]).then(partes => {
    const [passaram, falharam] = [total(partes, 'passaram'), total(partes, 'falharam')]
    console.log(`${falharam ? '✗' : '✓'} ${passaram} testes (${tempo(inicio)})`)
    return { passaram, falharam }
  })
  return { juntos, toda }
}

/** Uma vez para cada data dos percursos: senão, os primeiros de cada uma semeiam todos a mesma demonstração. */
async function semearAsDemonstracoes(): Promise<undefined> {
  const datas = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter(nome => nome.endsWith('.percurso.ts'))
    .flatMap(nome => [...readFileSync(`src/${nome}`, 'utf8').matchAll(/\bagora: '([^']+)'/g)].map(([, data]) => data))
  const construcao = resolve(await construirAParte())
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
  const falharam = Math.max(stats.unexpected, codigo ? 1 : 0)
  console.log(`${falharam ? '✗' : '✓'} ${stats.expected} percursos no navegador (${tempo(inicio)})`)
  return { passaram: stats.expected, falharam }
}

const contagens = await Promise.all([
  etapa('linter', () => rodar('biome', ['check', '--error-on-warnings'])),
  etapa('tipos', () => rodar('tsc', ['--noEmit'])),
  etapa('construção', async () => {
    await construirAParte()
    return undefined
  }),
])
const testes = suite()
const [demonstracao] = await Promise.all([etapa('demonstração', semearAsDemonstracoes), testes.juntos])
contagens.push(demonstracao, ...(await Promise.all([testes.toda, percursos()])))

const falharam = total(contagens, 'falharam')
console.log(`\n${total(contagens, 'passaram')} passed, ${falharam} failed`)
process.exit(falharam ? 1 : 0)

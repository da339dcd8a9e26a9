import { readdirSync, readFileSync } from 'node:fs'
import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

const PASTAS = ['nuvem', 'src', 'ferramentas']

const TEM_PAGINA = /@vitest-environment/
const MEXE_NA_PAGINA =
  /\bvi\.(?:mock|doMock|stub|useFakeTimers|setSystemTime|spyOn)|globalThis|defineProperty\(|location\.href =/

/** Os que dividem o processo dividem também a página: o que um deixa nela apareceria no seguinte. */
const isolados = PASTAS.flatMap(pasta =>
  readdirSync(pasta, { recursive: true, encoding: 'utf8' })
    .filter(nome => /\.test\.tsx?$/.test(nome))
    .map(nome => `${pasta}/${nome.replaceAll('\\', '/')}`)
    .filter(arquivo => {
      const teste = readFileSync(arquivo, 'utf8')
      return TEM_PAGINA.test(teste) && MEXE_NA_PAGINA.test(teste)
    }),
)

const DEMORADOS = [
  'nuvem/cliente/acasos.test.ts',
  'src/ponto/demonstracao/frequencia.test.ts',
  'src/plataforma/servidor/demonstracao/demonstracao.test.ts',
  'ferramentas/medidas/empresaGrande.test.ts',
  'nuvem/servidor/sala.test.ts',
  'src/escalas/lotar/demonstracao.test.ts',
  'nuvem/servidor/processos.test.ts',
]

/** No fim, um demorado deixaria as outras linhas paradas à espera dele. */
class DemoradosNaFrente extends BaseSequencer {
  override async sort(arquivos: TestSpecification[]): Promise<TestSpecification[]> {
    const lugar = ({ moduleId }: TestSpecification) => {
      const qual = DEMORADOS.findIndex(nome => moduleId.endsWith(nome))
      return qual < 0 ? DEMORADOS.length : qual
    }
    return (await super.sort(arquivos)).sort((a, b) => lugar(a) - lugar(b))
  }
}

export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    environment: 'node',
    pool: 'threads',
    // Cada linha carrega o servidor outra vez: para uma pasta, mais de duas custam mais do que poupam. `npm test` pede todas.
    maxWorkers: Number(process.env.LINHAS_DOS_TESTES ?? 2),
    globalSetup: 'ferramentas/base/prepararNavegador.ts',
    setupFiles: [
      'ferramentas/base/pararEmSossego.ts',
      'ferramentas/base/modulosNovos.ts',
      'ferramentas/base/prazosDosTestes.ts',
      ...(process.env.AGORA ? ['ferramentas/base/outroDia.ts'] : []),
    ],
    sequence: { sequencer: DemoradosNaFrente },
    // O primeiro teste que gera a demonstração espera a compilação de todas as salas.
    testTimeout: 240_000,
    hookTimeout: 240_000,
    expect: { poll: { timeout: 30_000 } },
    projects: [
      { extends: true, test: { name: 'isolados', include: isolados } },
      // Carregar as bibliotecas do servidor custa mais que a maioria dos arquivos de testes: estes dividem o processo.
      {
        extends: true,
        test: {
          name: 'juntos',
          include: PASTAS.map(pasta => `${pasta}/**/*.test.{ts,tsx}`),
          exclude: isolados,
          isolate: false,
        },
      },
    ],
  },
})

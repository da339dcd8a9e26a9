import { readFileSync } from 'node:fs'
import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** Contam o processador que a linha gasta: numa que já rodou centenas de arquivos, contariam a limpeza da memória deles. */
const MEDEM_O_PROCESSADOR = [
  'nuvem/servidor/canal/esperaDosOutros.test.ts',
  'nuvem/servidor/armazem/carga.test.ts',
  'nuvem/cliente/banco.test.ts',
  'src/sessao/permissoes/grupos.test.ts',
]

const DEMORADOS = [
  'nuvem/cliente/acasos.test.ts',
  'src/ponto/demonstracao/frequencia.test.ts',
  'src/plataforma/servidor/demonstracao/quadro.test.ts',
  'src/plataforma/servidor/demonstracao/demonstracao.test.ts',
  'ferramentas/medidas/empresaGrande.test.ts',
  'ferramentas/primeiraMudanca.test.ts',
  'nuvem/servidor/sala.test.ts',
  'src/escalas/lotar/demonstracao.test.ts',
  'nuvem/servidor/processos.test.ts',
]

const PRIMEIROS = [...MEDEM_O_PROCESSADOR, ...DEMORADOS]

const TEM_PAGINA = /@vitest-environment/

/**
 * No fim, um demorado deixaria as outras linhas paradas à espera dele. E uma linha acaba quando o arquivo seguinte não é como o
 * dela, com página ou sem: intercalados, cada um carregaria o servidor outra vez.
 */
class EmGrupos extends BaseSequencer {
  override async sort(arquivos: TestSpecification[]): Promise<TestSpecification[]> {
    const lugares = new Map(
      arquivos.map(arquivo => {
        const qual = PRIMEIROS.findIndex(nome => arquivo.moduleId.endsWith(nome))
        const temPagina = TEM_PAGINA.test(readFileSync(arquivo.moduleId, 'utf8'))
        return [arquivo, qual < 0 ? PRIMEIROS.length + Number(temPagina) : qual]
      }),
    )
    return (await super.sort(arquivos)).sort((a, b) => lugares.get(a)! - lugares.get(b)!)
  }
}

/** O do Node, vazio, ficaria por cima do da página simulada. */
const TEM_LOCAL_STORAGE = Number.parseInt(process.versions.node, 10) >= 25

export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    environment: 'node',
    pool: 'threads',
    execArgv: TEM_LOCAL_STORAGE ? ['--no-experimental-webstorage'] : [],
    // Cada linha carrega o servidor outra vez: para uma pasta, mais de duas custam mais do que poupam. `npm test` pede mais.
    maxWorkers: Number(process.env.LINHAS_DOS_TESTES ?? 2),
    globalSetup: 'ferramentas/base/prepararNavegador.ts',
    setupFiles: [
      'ferramentas/base/pararEmSossego.ts',
      'ferramentas/base/modulosNovos.ts',
      'ferramentas/base/prazosDosTestes.ts',
      'ferramentas/base/relogioDosTestes.ts',
    ],
    env: {
      // Os testes não saem desta máquina: nestes endereços ninguém responde.
      VITE_SERVICO_DE_CNPJ: 'http://127.0.0.1:9',
      VITE_SERVICO_DE_CNPJ_RESERVA: 'http://127.0.0.1:9',
      // Nem seguem o fuso de quem os corre.
      VITE_FUSO: '',
    },
    sequence: { sequencer: EmGrupos },
    // O primeiro teste que gera a demonstração espera a compilação de todas as salas.
    testTimeout: 240_000,
    hookTimeout: 240_000,
    expect: { poll: { timeout: 30_000 } },
    include: ['{nuvem,src,ferramentas}/**/*.test.{ts,tsx}'],
    // Carregar as bibliotecas do servidor custa mais que a maioria dos arquivos de testes: dividem o processo, e `modulosNovos`
    // arruma entre dois.
    isolate: false,
  },
})

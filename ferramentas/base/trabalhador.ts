import { createHash } from 'node:crypto'
import { basename } from 'node:path'
import { build, type Plugin, type Rolldown } from 'vite'
import { ALVO_DA_PAGINA } from './navegadores.ts'

const ENTRADA = 'src/shell/trabalhador.ts'
const ARQUIVO = 'trabalhador.js'
/** O `telas.ts` de cada sala: o que dali se importa, uma página pede pelo nome. */
const SALAS = /\/src\/\w+\/telas\.ts$/
/** O mesmo, do que se põe à volta delas. */
const MOLDURAS = /\/src\/shell\/inicio\/molduras\.ts$/
/** Acima disto, o que a tela só pede depois de aberta (PDF, planilhas) fica no aparelho de quem o usa. */
const MAIOR_PEDACO = 400_000

type Feitos = Rolldown.OutputBundle
type Feito = Feitos[string]

const tamanho = (feito: Feito): number => (feito.type === 'chunk' ? feito.code.length : feito.source.length)

/** Tudo o que o navegador baixa para correr um pedaço. */
const paraAbrir = ({ imports, viteMetadata }: Rolldown.OutputChunk): string[] => [
  ...imports,
  ...(viteMetadata?.importedCss ?? []),
  ...(viteMetadata?.importedAssets ?? []),
]

/** O que ele pode vir a chamar depois de aberto. */
function chamadosDepois({ dynamicImports, code }: Rolldown.OutputChunk, feitos: Feitos): string[] {
  // Um programa que corre à parte da página não é importado: só o endereço dele está no código.
  const aParte = Object.values(feitos).filter(
    ({ fileName, type }) => type === 'asset' && fileName.endsWith('.js') && code.includes(basename(fileName)),
  )
  return [...dynamicImports, ...aParte.map(({ fileName }) => fileName)].filter(
    nome => feitos[nome] && tamanho(feitos[nome]) <= MAIOR_PEDACO,
  )
}

function alcancadosDe(
  raizes: readonly string[],
  feitos: Feitos,
  seguintes: (pedaco: Rolldown.OutputChunk) => string[],
) {
  const alcancados = new Set(raizes)
  // O que se junta a um conjunto que se percorre também é percorrido.
  for (const nome of alcancados) {
    const feito = feitos[nome]
    if (feito?.type === 'chunk') for (const seguinte of seguintes(feito)) alcancados.add(seguinte)
  }
  return alcancados
}

/** Os arquivos de cada tela, além dos da abertura, pelo nome com que ela se exporta. */
function arquivosDasTelas(modulos: Rolldown.PluginContext, feitos: Feitos, abertura: ReadonlySet<string>) {
  const pedacos = Object.values(feitos).filter(feito => feito.type === 'chunk')
  const ondeEsta = (id: string) =>
    pedacos.find(({ facadeModuleId }) => facadeModuleId === id) ??
    pedacos.find(({ moduleIds }) => moduleIds.includes(id))
  const chamadosPor = (quais: (id: string) => boolean) => [
    ...new Set(
      [...modulos.getModuleIds()].filter(quais).flatMap(id => modulos.getModuleInfo(id)!.dynamicallyImportedIds),
    ),
  ]
  const telas = new Map<string, Set<string>>()
  const juntar = (id: string, arquivos: Iterable<string>) => {
    const proprios = [...arquivos].filter(nome => /\.(?:js|css)$/.test(nome) && !abertura.has(nome))
    for (const nome of modulos.getModuleInfo(id)!.exports)
      telas.set(nome, new Set([...(telas.get(nome) ?? []), ...proprios]))
  }
  const naAbertura = new Set(pedacos.filter(({ fileName }) => abertura.has(fileName)).flatMap(p => p.moduleIds))
  // O que a abertura só chama depois, como a pergunta sobre o que ficou por enviar.
  const daAbertura = chamadosPor(id => naAbertura.has(id) && !SALAS.test(id) && !MOLDURAS.test(id))
  for (const id of chamadosPor(id => MOLDURAS.test(id))) {
    const raizes = [id, ...daAbertura].flatMap(raiz => ondeEsta(raiz)?.fileName ?? [])
    juntar(id, alcancadosDe(raizes, feitos, paraAbrir))
  }
  for (const id of chamadosPor(id => SALAS.test(id))) {
    const raizes = [ondeEsta(id)!.fileName]
    const seguintes = (pedaco: Rolldown.OutputChunk) =>
      abertura.has(pedaco.fileName) ? [] : [...paraAbrir(pedaco), ...chamadosDepois(pedaco, feitos)]
    juntar(id, alcancadosDe(raizes, feitos, seguintes))
  }
  return telas
}

/** Num arquivo só, sem depender dos pedaços da página. */
async function construirTrabalhador(): Promise<string> {
  const feito = await build({
    configFile: false,
    logLevel: 'warn',
    resolve: { tsconfigPaths: true },
    build: {
      target: ALVO_DA_PAGINA,
      write: false,
      copyPublicDir: false,
      rolldownOptions: { input: ENTRADA, output: { format: 'iife' } },
    },
  })
  const [pedaco] = ([feito].flat() as Rolldown.RolldownOutput[])[0]!.output
  return pedaco.code
}

/** Constrói o trabalhador da página ao lado dela, na raiz do site, sabendo quais arquivos são desta versão. */
export const trabalhadorDaPagina = (): Plugin => ({
  name: 'trabalhador-da-pagina',
  apply: (_, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
  enforce: 'post',
  generateBundle: {
    order: 'post',
    async handler(_, feitos) {
      const entrada = Object.values(feitos).find(feito => feito.type === 'chunk' && feito.isEntry)!.fileName
      const abertura = alcancadosDe([entrada], feitos, paraAbrir)
      const telas = arquivosDasTelas(this, feitos, abertura)
      const arquivos = [...new Set([...telas.values()].flatMap(nomes => [...nomes]))].sort()
      const lugar = new Map(arquivos.map((nome, i) => [nome, i]))
      const pagina = feitos['index.html']
      const conteudo = [...Object.keys(feitos).sort(), pagina?.type === 'asset' ? String(pagina.source) : '']
      const lista = {
        versao: createHash('sha256').update(conteudo.join('\n')).digest('hex').slice(0, 12),
        entrada: `/${entrada}`,
        abertura: [...abertura].map(nome => `/${nome}`),
        arquivos: arquivos.map(nome => `/${nome}`),
        modelos: Object.keys(feitos).flatMap(nome => (nome.startsWith('models/') ? `/${nome}` : [])),
        telas: Object.fromEntries([...telas].map(([nome, seus]) => [nome, [...seus].map(seu => lugar.get(seu)!)])),
      }
      const source = `const ARQUIVOS_DA_VERSAO=${JSON.stringify(lista)};${await construirTrabalhador()}`
      this.emitFile({ type: 'asset', fileName: ARQUIVO, source })
    },
  },
})

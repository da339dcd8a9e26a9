import { createHash } from 'node:crypto'
import { basename } from 'node:path'
import { build, type Plugin, type Rolldown } from 'vite'

const ENTRADA = 'src/shell/trabalhador.ts'
const ARQUIVO = 'trabalhador.js'
/** O `telas.ts` de cada sala, e onde a casca abre as molduras: o que dali se importa, uma página pede pelo nome. */
const ABREM_TELAS = /\/src\/(?:\w+\/telas|shell\/inicio\/molduras)\.ts$/
const MOLDURA = /\/src\/shell\/(?:casca|inicio)\//
/** Acima disto, o que a tela só pede depois de aberta (PDF, planilhas) fica no aparelho de quem o usa. */
const MAIOR_PEDACO = 400_000

type Feito = Rolldown.OutputAsset | Rolldown.OutputChunk

const tamanho = (feito: Feito): number => (feito.type === 'chunk' ? feito.code.length : feito.source.length)

/** O que cada arquivo traz consigo, direta ou indiretamente, ao ser aberto; e, se se pedir, o que chama depois. */
function alcance(feitos: Rolldown.OutputBundle, comAdiados: boolean) {
  const programas = Object.values(feitos).filter(({ fileName, type }) => type === 'asset' && /\.js$/.test(fileName))
  const adiadosDe = ({ dynamicImports, code }: Rolldown.OutputChunk) => {
    // Um programa que corre à parte da página não é importado: só o endereço dele está no código.
    const aParte = programas.filter(({ fileName }) => code.includes(basename(fileName))).map(p => p.fileName)
    return [...dynamicImports, ...aParte].filter(nome => feitos[nome] && tamanho(feitos[nome]) <= MAIOR_PEDACO)
  }
  return (raizes: readonly string[], jaTem: ReadonlySet<string> = new Set()): Set<string> => {
    const achados = new Set<string>()
    const juntar = (nome: string) => {
      if (achados.has(nome) || jaTem.has(nome)) return
      achados.add(nome)
      const feito = feitos[nome]
      if (feito?.type !== 'chunk') return
      feito.imports.forEach(juntar)
      feito.viteMetadata?.importedCss.forEach(juntar)
      if (comAdiados) adiadosDe(feito).forEach(juntar)
      else feito.viteMetadata?.importedAssets.forEach(juntar)
    }
    raizes.forEach(juntar)
    return achados
  }
}

/** Os arquivos de cada tela, pelo nome com que ela se exporta. */
function arquivosDasTelas(
  modulos: Rolldown.PluginContext,
  feitos: Rolldown.OutputBundle,
  abertura: ReadonlySet<string>,
): Map<string, Set<string>> {
  const pedacos = Object.values(feitos).filter(feito => feito.type === 'chunk')
  const ondeEsta = (id: string) =>
    pedacos.find(({ facadeModuleId }) => facadeModuleId === id) ??
    pedacos.find(({ moduleIds }) => moduleIds.includes(id))
  const alcancar = alcance(feitos, true)
  const chamadosPor = (ids: readonly string[]) =>
    new Set(ids.flatMap(id => modulos.getModuleInfo(id)?.dynamicallyImportedIds ?? []))
  // O que a abertura só chama depois (a pergunta sobre o que ficou por enviar) vai com as molduras.
  const daAbertura = pedacos.filter(({ fileName }) => abertura.has(fileName)).flatMap(({ moduleIds }) => moduleIds)
  const comAsMolduras = [...chamadosPor(daAbertura.filter(id => !ABREM_TELAS.test(id)))]
  const telas = new Map<string, Set<string>>()
  for (const id of chamadosPor([...modulos.getModuleIds()].filter(id => ABREM_TELAS.test(id)))) {
    const raizes = [id, ...(MOLDURA.test(id) ? comAsMolduras : [])].flatMap(raiz => ondeEsta(raiz)?.fileName ?? [])
    const arquivos = alcancar(raizes, abertura)
    for (const nome of modulos.getModuleInfo(id)!.exports)
      telas.set(nome, new Set([...(telas.get(nome) ?? []), ...arquivos]))
  }
  return telas
}

/** Num arquivo só, sem depender dos pedaços da página. */
async function construirTrabalhador(): Promise<string> {
  const feito = await build({
    configFile: false,
    logLevel: 'warn',
    resolve: { tsconfigPaths: true },
    build: { write: false, copyPublicDir: false, rolldownOptions: { input: ENTRADA, output: { format: 'iife' } } },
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
      const abertura = alcance(feitos, false)([entrada])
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
        telas: Object.fromEntries([...telas].map(([nome, seus]) => [nome, [...seus].map(seu => lugar.get(seu)!)])),
      }
      const source = `const ARQUIVOS_DA_VERSAO=${JSON.stringify(lista)};${await construirTrabalhador()}`
      this.emitFile({ type: 'asset', fileName: ARQUIVO, source })
    },
  },
})

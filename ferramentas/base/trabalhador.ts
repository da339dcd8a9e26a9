import { createHash } from 'node:crypto'
import { build, type Plugin, type Rolldown } from 'vite'

const ENTRADA = 'src/shell/trabalhador.ts'
const ARQUIVO = 'trabalhador.js'
/** A página, e as molduras que só se baixam depois de entrar: sem elas, quem já entrou não abre o sistema sem rede. */
const ABERTURA = /\.html$|\/shell\/(?:casca\/EntradaDoApp|inicio\/CascaDoQuiosque|identidade\/CorDoSistema)\.tsx$/
/** Acima disto (PDF, planilhas, mapas), o pedaço só fica no aparelho de quem o usa. */
const MAIOR_PEDACO = 400_000

const tamanho = (arquivo: Rolldown.OutputAsset | Rolldown.OutputChunk): number =>
  arquivo.type === 'chunk' ? arquivo.code.length : arquivo.source.length

/** Tudo o que o navegador baixa para abrir a página e a moldura dela, antes de qualquer tela. */
function precisosParaAbrir(feitos: Rolldown.OutputBundle): Set<string> {
  const precisos = new Set<string>()
  const juntar = (nome: string) => {
    if (precisos.has(nome)) return
    precisos.add(nome)
    const feito = feitos[nome]
    if (feito?.type !== 'chunk') return
    feito.imports.forEach(juntar)
    feito.viteMetadata?.importedCss.forEach(juntar)
    feito.viteMetadata?.importedAssets.forEach(juntar)
  }
  for (const feito of Object.values(feitos))
    if (feito.type === 'chunk' && [feito.facadeModuleId, ...feito.moduleIds].some(id => id && ABERTURA.test(id)))
      juntar(feito.fileName)
  return precisos
}

/** Num arquivo só, sem depender dos pedaços da página. */
async function construirTrabalhador(): Promise<string> {
  const feito = await build({
    configFile: false,
    logLevel: 'warn',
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
      const precisos = precisosParaAbrir(feitos)
      const demais = Object.values(feitos).filter(
        feito =>
          /^assets\/.*\.(?:js|css)$/.test(feito.fileName) &&
          !precisos.has(feito.fileName) &&
          tamanho(feito) <= MAIOR_PEDACO,
      )
      const pagina = feitos['index.html']
      const conteudo = [...Object.keys(feitos).sort(), pagina?.type === 'asset' ? String(pagina.source) : '']
      const lista = {
        versao: createHash('sha256').update(conteudo.join('\n')).digest('hex').slice(0, 12),
        essenciais: ['index.html', ...precisos].map(nome => `/${nome}`),
        demais: demais.map(({ fileName }) => `/${fileName}`).sort(),
      }
      const source = `const ARQUIVOS_DA_VERSAO=${JSON.stringify(lista)};${await construirTrabalhador()}`
      this.emitFile({ type: 'asset', fileName: ARQUIVO, source })
    },
  },
})

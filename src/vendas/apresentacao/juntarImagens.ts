/*
 * Swaps image data written in `src` attributes and in `url('…')` styles for short keys, and writes
 * each distinct address once as a custom property on `:root`. Both passes share one map, so a
 * picture used in a tag and in a style gets the same key. The script placed before the notes then
 * serves the tags, which hold only a transparent dot and their key.
 */
import { mostrarImagensDoDeck } from './roteiros'

const PONTO_TRANSPARENTE = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'
const DADOS = String.raw`data:image\/[a-z+.-]+;base64,[a-z\d+/=]+`
const EM_IMG = new RegExp(`(<img\\b[^>]*?\\s)src="(${DADOS})"`, 'gi')
const EM_ESTILO = new RegExp(`url\\('(${DADOS})'\\)`, 'gi')

const INICIO_DAS_VARIAVEIS = '<script>window.__notasDoDeck='
export const SCRIPT_DAS_IMAGENS = `(${mostrarImagensDoDeck})(window)`

/** A mesma página com cada imagem escrita uma vez só: o logotipo que está em todos os slides pesaria em cada um. */
export function juntarImagensRepetidas(html: string): string {
  const chaves = new Map<string, string>()
  const chaveDe = (endereco: string) => {
    const chave = chaves.get(endereco) ?? `i${chaves.size}`
    chaves.set(endereco, chave)
    return chave
  }
  const semFotos = html.replace(
    EM_IMG,
    (_, antes: string, endereco: string) => `${antes}src="${PONTO_TRANSPARENTE}" data-tk-src="${chaveDe(endereco)}"`,
  )
  const semImagens = semFotos.replace(EM_ESTILO, (_, endereco: string) => `var(--tk-${chaveDe(endereco)})`)
  if (!chaves.size) return html
  const propriedades = [...chaves].map(([endereco, chave]) => `--tk-${chave}:url('${endereco}')`)
  // Functions as replacements keep any `$` in the inserted text literal.
  return semImagens
    .replace('</style>', () => `:root{${propriedades.join(';')}}</style>`)
    .replace(INICIO_DAS_VARIAVEIS, inicio => `<script>${SCRIPT_DAS_IMAGENS}</script>${inicio}`)
}

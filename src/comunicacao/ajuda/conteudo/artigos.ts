import type { Artigo } from '@/data/salas/artigo'
import { secoesDoMenu } from '@/sessao/permissoes/registro'

const porSala = Object.values(
  import.meta.glob<readonly Artigo[]>('../../../*/ajuda.ts', { eager: true, import: 'artigos' }),
)

const lugarNoMenu = new Map(secoesDoMenu.flatMap(({ items }) => items).map(({ key }, i) => [key, i]))
const lugarDe = ({ telas }: Artigo) => lugarNoMenu.get(telas[0] ?? '') ?? lugarNoMenu.size

/** Os de todas as salas, na ordem do menu: a tela é do primeiro artigo que fala dela. */
export const ARTIGOS: readonly Artigo[] = porSala.flat().sort((a, b) => lugarDe(a) - lugarDe(b))

const porTela = new Map<string, Artigo>()
for (const artigo of ARTIGOS) for (const tela of artigo.telas) if (!porTela.has(tela)) porTela.set(tela, artigo)

export const artigoDaTela = (chave: string): Artigo | null => porTela.get(chave) ?? null
export const artigoPorId = (id: string): Artigo | null => ARTIGOS.find(artigo => artigo.id === id) ?? null

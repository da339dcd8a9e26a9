import { formaSobreAMarca } from '../../apresentacao/comporSlide'
import type {
  ChaveDoFormato,
  DeckDaApresentacao,
  MolduraDoDeck,
  RecuoDoConteudo,
  SlideDoDeck,
} from '../../apresentacao/tipos'
import { acrescentarElementos, cabemNoSlide, mudarSlide, novoIdDeElemento, trocarSlide } from '../operacoes'
import { montarMoldura } from './decoracoes'

export const SEM_RECUO: RecuoDoConteudo = { e: 0, d: 0, t: 0, b: 0 }

export const escolherMoldura = (deck: DeckDaApresentacao, decoracaoId: string | null): DeckDaApresentacao => ({
  ...deck,
  moldura: decoracaoId ? montarMoldura(decoracaoId, { formato: deck.formato }) : null,
})

/** Uma moldura que não é de nenhuma decoração fica como está: não há desenho de onde a refazer. */
function refeita(moldura: MolduraDoDeck, formato: ChaveDoFormato, opcoes: Partial<MolduraDoDeck> = {}): MolduraDoDeck {
  const { preset, escala, trocarCores, espelhar } = { ...moldura, ...opcoes }
  return montarMoldura(preset, { formato, escala, trocarCores, espelhar }) ?? moldura
}

export const ajustarMoldura = (
  deck: DeckDaApresentacao,
  opcoes: Partial<Pick<MolduraDoDeck, 'escala' | 'trocarCores' | 'espelhar'>>,
): DeckDaApresentacao => (deck.moldura ? { ...deck, moldura: refeita(deck.moldura, deck.formato, opcoes) } : deck)

/** Cada formato tem a sua medida de moldura. */
export const mudarFormato = (deck: DeckDaApresentacao, formato: ChaveDoFormato): DeckDaApresentacao => ({
  ...deck,
  formato,
  ...(deck.moldura && { moldura: refeita(deck.moldura, formato) }),
})

/** As formas que vieram da moldura levam esta marca no id; as copiadas delas, não. */
const DA_MOLDURA = 'm-'

export const temMolduraEditada = ({ livres }: SlideDoDeck): boolean =>
  livres.some(({ id }) => id.startsWith(DA_MOLDURA))

export const mesmoRecuo = (a: RecuoDoConteudo, b: RecuoDoConteudo): boolean =>
  a.e === b.e && a.d === b.d && a.t === b.t && a.b === b.b

export const esconderMoldura = (deck: DeckDaApresentacao, slideId: string): DeckDaApresentacao =>
  mudarSlide(deck, slideId, { semMoldura: true })

/** O slide volta à moldura da apresentação, e perde a cópia que tinha dela. */
export const mostrarMoldura = (deck: DeckDaApresentacao, slideId: string): DeckDaApresentacao =>
  trocarSlide(deck, slideId, ({ semMoldura: _, ...slide }) => {
    if (!temMolduraEditada(slide)) return slide
    const { recuo, ...semRecuo } = slide
    const oDaMoldura = recuo && deck.moldura && mesmoRecuo(recuo, deck.moldura.recuo)
    const livres = slide.livres.filter(({ id }) => !id.startsWith(DA_MOLDURA))
    return { ...(oDaMoldura ? semRecuo : slide), livres }
  })

/**
 * Troca a moldura por formas soltas deste slide, que ficam atrás de tudo o que ele já tem. O conteúdo não sai do lugar.
 * `corSobreAMarca` é a das formas da cor principal num slide que tem essa cor no fundo.
 */
export const editarMolduraNoSlide = (
  deck: DeckDaApresentacao,
  slideId: string,
  corSobreAMarca?: string,
): DeckDaApresentacao =>
  trocarSlide(deck, slideId, slide => {
    const { moldura } = deck
    if (!moldura || slide.semMoldura || !cabemNoSlide(slide, moldura.livres.length)) return slide
    const soltas = moldura.livres
      .map(forma => (corSobreAMarca ? formaSobreAMarca(forma, corSobreAMarca) : forma))
      .map(forma => ({
        ...structuredClone(forma),
        id: `${DA_MOLDURA}${novoIdDeElemento()}`,
        z: 0,
        travado: false,
      }))
    return {
      ...slide,
      livres: [...soltas, ...slide.livres],
      semMoldura: true,
      recuo: slide.recuo ?? moldura.recuo,
    }
  })

/** As formas de uma decoração só neste slide, atrás do conteúdo. */
export function inserirDecoracao(
  deck: DeckDaApresentacao,
  slideId: string,
  decoracaoId: string,
): { deck: DeckDaApresentacao; ids: string[] } {
  const formas = (montarMoldura(decoracaoId, { formato: deck.formato })?.livres ?? []).map(forma => ({
    ...forma,
    id: novoIdDeElemento(),
    travado: false,
  }))
  const novo = acrescentarElementos(deck, slideId, formas)
  return { deck: novo, ids: novo === deck ? [] : formas.map(({ id }) => id) }
}

/** De onde o conteúdo parte quando o slide não diz o seu recuo. */
export const recuoDeBase = (deck: DeckDaApresentacao, slide: SlideDoDeck): RecuoDoConteudo =>
  (slide.semMoldura ? undefined : deck.moldura?.recuo) ?? SEM_RECUO

export const recuosProntos = (base: RecuoDoConteudo): readonly { nome: string; recuo: RecuoDoConteudo }[] => [
  { nome: 'Metade esquerda', recuo: { ...base, d: Math.max(450, base.d) } },
  { nome: 'Metade direita', recuo: { ...base, e: Math.max(450, base.e) } },
  { nome: 'Centro estreito', recuo: { ...base, e: Math.max(180, base.e), d: Math.max(180, base.d) } },
  { nome: 'Mais para baixo', recuo: { ...base, t: Math.max(250, base.t) } },
]

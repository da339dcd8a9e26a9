/*
 * Reads, creates and measures decks. A stored deck enters through `lerDeck`, which hands the
 * normalizer the ids of the known layouts so that slides of other layouts are dropped. New slides
 * are built from the layout's own example, and the default deck is a list of such slides. Before
 * saving, `avisoDeTamanhoDoDeck` tells whether the deck still fits.
 */
import { idsDosLayouts, layoutsPorId } from '../layouts/catalogo'
import { normalizarDeck } from './normalizarDeck'
import type { ChaveDoFormato, DeckDaApresentacao, EspacosDoSlide, SlideDoDeck } from './tipos'

/** O único jeito de ler um deck guardado. */
export const lerDeck = (valor: unknown): DeckDaApresentacao | null => normalizarDeck(valor, idsDosLayouts)

/** Um slide com o conteúdo de exemplo do layout, e `espacos` por cima; nulo se o layout não existe. */
export function novoSlide(
  id: string,
  layoutId: string,
  varianteId: string,
  espacos: EspacosDoSlide = {},
  outros: Partial<SlideDoDeck> = {},
): SlideDoDeck | null {
  const layout = layoutsPorId.get(layoutId)
  if (!layout) return null
  // An unknown variant gives way to the layout's first, and a layout without variants stores an
  // empty string.
  const variante = layout.variantes.find(variante => variante.id === varianteId) ?? layout.variantes[0]
  // Spaces are replaced whole, key by key, over the example. `outros` comes last, so it can
  // override any field, including those set here.
  return {
    id,
    layout: layoutId,
    variante: variante?.id ?? '',
    espacos: { ...layout.exemplo(), ...espacos },
    livres: [],
    fundo: { t: 'tema' },
    oculto: false,
    notas: '',
    ...outros,
  }
}

/**
 * An entry is null when the catalogue lacks its layout, and `deckPadrao` filters those out. Texts
 * keep their `{{...}}` fields as written; they are filled in only when the slide is drawn.
 */
const slidesPadrao = (): (SlideDoDeck | null)[] => [
  novoSlide('capa', 'capa', 'marca'),
  novoSlide(
    'abertura',
    'frase',
    'grande',
    { rotulo: { t: 'bloco', id: 'slide.abertura.titulo' }, frase: { t: 'texto', v: '{{abertura}}' } },
    { soSe: 'abertura' },
  ),
  novoSlide('postos', 'postos', 'numero', { titulo: { t: 'texto', v: 'O escopo, posto a posto' } }),
  novoSlide('dimensionamento', 'dimensionamento', 'cartoes'),
  novoSlide('supervisor', 'supervisor', 'foto', {}, { soSe: 'supervisor' }),
  novoSlide('tecnologia', 'topicos', 'cartoes', {
    titulo: { t: 'bloco', id: 'slide.tecnologia.titulo' },
    itens: { t: 'blocoLista', id: 'slide.tecnologia.cartoes' },
  }),
  novoSlide('prova', 'provaReal', 'cartoes'),
  novoSlide('convencao', 'convencao', 'selo', {}, { soSe: 'convencao' }),
  novoSlide('implantacao', 'cronograma', 'horizontal'),
  novoSlide('metas', 'pares', 'tabela', {
    titulo: { t: 'bloco', id: 'slide.metas.titulo' },
    itens: { t: 'blocoLista', id: 'slide.metas.itens' },
  }),
  novoSlide('protecao', 'protecao', 'escudo'),
  novoSlide('investimento', 'investimento', 'barras'),
  novoSlide('incluso', 'incluso', 'colunas'),
  novoSlide('fim', 'fechamento', 'marca'),
]

/** A apresentação de quem ainda não montou a sua. */
export const deckPadrao = (formato: ChaveDoFormato = 'a4Paisagem', tema = 'corporativo'): DeckDaApresentacao => ({
  versao: 1,
  formato,
  tema,
  ajustes: {},
  slides: slidesPadrao().filter(slide => slide !== null),
  rodape: { logo: true, numero: true, texto: '{{cliente}} · proposta {{numero}}' },
})

const MAX_CARACTERES = 350_000

/** A frase que impede de gravar um deck grande demais, ou nulo. */
export function avisoDeTamanhoDoDeck(deck: DeckDaApresentacao): string | null {
  // Measures the JSON text, not the visible text: keys, quotes and escapes count too, so a line
  // break in a note costs two characters. It counts characters, not bytes, so an accented letter
  // costs one.
  const { length } = JSON.stringify(deck)
  if (length <= MAX_CARACTERES) return null
  return `a apresentação ficou grande demais para gravar (${Math.round(length / 1000)} mil caracteres; o limite é 350 mil) — apague slides ou textos repetidos`
}

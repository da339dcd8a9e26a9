/*
 * Holds the catalogue of slide decorations and turns one of them into the frame of a deck. Each
 * entry pairs a drawing function with the inset that keeps content clear of it, both in
 * thousandths of the slide and designed at scale 1. montarMoldura finds the entry, limits the
 * scale, settles the colours, draws the shapes, mirrors them if asked and then gives them ids and
 * stacking order. The inset goes through the same scale and mirroring, so that it follows the
 * drawing.
 */
import { formatosDoDeck } from '../../apresentacao/formatos'
import type {
  ChaveDoFormato,
  FormaDoElemento,
  FormaLivre,
  GeometriaDoElemento,
  MolduraDoDeck,
  RecuoDoConteudo,
} from '../../apresentacao/tipos'

type CorDaDecoracao = 'prim' | 'acento'

/**
 * The omitted fields belong to montarMoldura, which fills them in for the whole frame. Opacity
 * alone may be set by a drawing, and becomes 100 when left out.
 */
type FormaDaDecoracao = Omit<FormaLivre, 'id' | 'z' | 'opacidade' | 'travado' | 'grupo' | 'atras'> & {
  opacidade?: number
}

interface ComoDesenhar {
  formato: ChaveDoFormato
  /** Quantas vezes o tamanho desenhado. */
  s: number
  /** As duas cores do tema, trocadas ou não. */
  prim: CorDaDecoracao
  acento: CorDaDecoracao
}

/**
 * An entry draws at the scale it receives, but gives its inset unscaled, since montarMoldura
 * multiplies that later. A side left out of the inset counts as 0.
 */
export interface DecoracaoDoEstudio {
  id: string
  nome: string
  descricao: string
  recuo: Partial<RecuoDoConteudo>
  /**
   * Replaces the general inset whole for that format, without merging: a side missing here becomes
   * 0, even if `recuo` has it.
   */
  recuoPorFormato?: Partial<Record<ChaveDoFormato, Partial<RecuoDoConteudo>>>
  formas: (como: ComoDesenhar) => FormaDaDecoracao[]
}

/** Os milésimos da altura que medem o mesmo que estes da largura: um círculo continua redondo em todo formato. */
function alturaIgualALargura(milesimos: number, formato: ChaveDoFormato): number {
  const { w, h } = formatosDoDeck[formato]
  return Math.round((milesimos * w) / h)
}

type Lugar = [x: number, y: number, w: number, h: number]

/**
 * The second colour is the opposite of the main one, so swapping the colours swaps both. `outros`
 * is spread last and can therefore override any default, including the fill.
 */
function formaDaDecoracao(
  forma: FormaDoElemento,
  [x, y, w, h]: Lugar,
  cor: CorDaDecoracao,
  outros: Partial<FormaDaDecoracao> = {},
): FormaDaDecoracao {
  return {
    tipo: 'forma',
    forma,
    geo: { x, y, w, h, rot: 0 },
    preenchimento: cor,
    cor2: cor === 'prim' ? 'acento' : 'prim',
    borda: null,
    espessura: 0,
    raio: 0,
    ...outros,
  }
}

const barra = (lugar: Lugar, cor: CorDaDecoracao) => formaDaDecoracao('retangulo', lugar, cor)

export const decoracoesDoEstudio: readonly DecoracaoDoEstudio[] = [
  {
    id: 'faixaEsquerda',
    nome: 'Faixa lateral',
    descricao: 'Uma faixa fina na cor da empresa, do lado esquerdo.',
    recuo: { e: 30 },
    formas: ({ s, prim }) => [barra([0, 0, 40 * s, 1000], prim)],
  },
  {
    id: 'faixaDupla',
    nome: 'Faixa dupla',
    descricao: 'Faixa lateral em duas cores.',
    recuo: { e: 35 },
    formas: ({ s, prim, acento }) => [barra([0, 0, 30 * s, 1000], prim), barra([30 * s, 0, 9 * s, 1000], acento)],
  },
  {
    id: 'painelLateral',
    nome: 'Barra grande',
    descricao: 'Um painel largo na cor da empresa; o conteúdo vai para a direita.',
    recuo: { e: 235 },
    recuoPorFormato: { tela: { e: 180 } },
    // The thin strip begins where the panel ends. At scale 1 the two reach 171 in `tela` and 224
    // in the other formats, just inside the insets of 180 and 235; change the widths and the
    // insets together.
    formas({ s, formato, prim, acento }) {
      const largura = (formato === 'tela' ? 162 : 215) * s
      return [barra([0, 0, largura, 1000], prim), barra([largura, 0, 9 * s, 1000], acento)]
    },
  },
  {
    id: 'barraTopo',
    nome: 'Barra superior',
    descricao: 'Barra no alto com um fio na segunda cor.',
    recuo: { t: 25 },
    formas: ({ s, prim, acento }) => [barra([0, 0, 1000, 26 * s], prim), barra([0, 26 * s, 1000, 7 * s], acento)],
  },
  {
    id: 'barraBase',
    nome: 'Barra inferior',
    descricao: 'Rodapé na cor da empresa, com destaque na segunda cor.',
    recuo: { b: 45 },
    // Positions are counted back from 1000 so that the bars stay on the bottom edge at any scale.
    // At scale 2 the bar starts at 928 with a height of 72, and the accent sits on it from 912 to
    // 928.
    formas: ({ s, prim, acento }) => [
      barra([0, 1000 - 36 * s, 1000, 36 * s], prim),
      barra([0, 1000 - 44 * s, 300, 8 * s], acento),
    ],
  },
  {
    id: 'topoEBase',
    nome: 'Barras em cima e embaixo',
    descricao: 'Barra superior e inferior, em duas cores.',
    recuo: { t: 25, b: 45 },
    formas: ({ s, prim, acento }) => [
      barra([0, 0, 1000, 26 * s], prim),
      barra([0, 1000 - 30 * s, 1000, 30 * s], prim),
      barra([0, 1000 - 38 * s, 260, 8 * s], acento),
    ],
  },
  {
    id: 'ondasBase',
    nome: 'Ondas no rodapé',
    descricao: 'Duas ondas sobrepostas, nas duas cores, embaixo.',
    recuo: { b: 140 },
    formas: ({ s, prim }) => [formaDaDecoracao('ondaDupla', [0, 1000 - 240 * s, 1000, 240 * s], prim)],
  },
  {
    id: 'ondasTopo',
    nome: 'Ondas no topo',
    descricao: 'As ondas em cima (espelhadas).',
    recuo: { t: 130 },
    // The wave is already flipped here, so mirroring this frame moves it to the bottom, at 1000 -
    // 0 - 200 = 800, and removes the flip.
    formas: ({ s, prim }) => [formaDaDecoracao('ondaDupla', [0, 0, 1000, 200 * s], prim, { espelhoV: true })],
  },
  {
    id: 'ondaLateral',
    nome: 'Onda lateral',
    descricao: 'Uma onda vertical do lado esquerdo, em duas cores.',
    recuo: { e: 150 },
    formas: ({ s, prim }) => [formaDaDecoracao('ondaLateral', [0, 0, 190 * s, 1000], prim)],
  },
  {
    id: 'diagonalCanto',
    nome: 'Diagonal no canto',
    descricao: 'Triângulo no canto de baixo, com uma lasca na segunda cor.',
    recuo: { b: 140 },
    formas: ({ s, prim }) => [formaDaDecoracao('diagonal', [1000 - 170 * s, 1000 - 190 * s, 170 * s, 190 * s], prim)],
  },
  {
    id: 'cantos',
    nome: 'Cantos arredondados',
    descricao: 'Um quarto de círculo em dois cantos opostos.',
    recuo: { e: 55, d: 55 },
    // The second corner is flipped both ways to face the opposite corner. Its height goes through
    // the format's proportions, which keeps the curve a quarter of a circle.
    formas({ s, formato, prim, acento }) {
      const a = 90 * s
      const b = alturaIgualALargura(a, formato)
      return [
        formaDaDecoracao('canto', [0, 0, a, b], prim),
        formaDaDecoracao('canto', [1000 - a, 1000 - b, a, b], acento, { espelhoH: true, espelhoV: true }),
      ]
    },
  },
  {
    id: 'circulos',
    nome: 'Círculos',
    descricao: 'Dois círculos claros saindo pelo canto de cima.',
    recuo: { d: 150 },
    // The circles hang partly outside on purpose. At scale 1 the large one runs from 857 to 1077
    // across, 77 past the right edge, with 35% of its height above the top.
    formas({ s, formato, prim, acento }) {
      const a = 220 * s
      const o = 110 * s
      const A = alturaIgualALargura(a, formato)
      const O = alturaIgualALargura(o, formato)
      return [
        formaDaDecoracao('elipse', [1000 - 0.65 * a, -0.35 * A, a, A], acento, { opacidade: 22 }),
        formaDaDecoracao('elipse', [1000 - 1.25 * o, 0.35 * A, o, O], prim, { opacidade: 28 }),
      ]
    },
  },
  {
    id: 'molduraFina',
    nome: 'Moldura fina',
    descricao: 'Um contorno fino em volta do slide.',
    recuo: { e: 15, d: 15, t: 15, b: 15 },
    // 18 + 964 + 18 makes 1000, and `m` is that same margin measured in height, so the four sides
    // look equal. The scale is not used, so the contour keeps these measures at every size.
    formas({ formato, prim }) {
      const m = alturaIgualALargura(18, formato)
      const soContorno = { preenchimento: null, borda: prim, espessura: 3 }
      return [formaDaDecoracao('retangulo', [18, m, 964, 1000 - 2 * m], prim, soContorno)]
    },
  },
]

export const decoracaoDoEstudio = (id: string): DecoracaoDoEstudio | undefined =>
  decoracoesDoEstudio.find(decoracao => decoracao.id === id)

/** Uma moldura que só ocupa o alto ou o pé muda de lado na vertical; as outras, na horizontal. */
export const espelhaNaVertical = ({ e = 0, d = 0, t = 0, b = 0 }: Partial<RecuoDoConteudo>): boolean =>
  Boolean(t || b) && !e && !d

/**
 * Reflects the place around the middle of the slide: a strip at x 0 with width 40 goes to 960. The
 * flip flag is toggled, not just set, because a shape drawn flipped must come back to normal.
 */
function espelhada<F extends FormaDaDecoracao>(forma: F, naVertical: boolean): F {
  const { x, y, w, h, rot } = forma.geo
  const geo: GeometriaDoElemento = naVertical ? { x, y: 1000 - y - h, w, h, rot } : { x: 1000 - x - w, y, w, h, rot }
  const lado = naVertical ? 'espelhoV' : 'espelhoH'
  return { ...forma, geo, [lado]: forma[lado] ? undefined : true }
}

export interface OpcoesDaMoldura {
  formato: ChaveDoFormato
  escala?: number
  trocarCores?: boolean
  espelhar?: boolean
}

/** A moldura de uma decoração; nula, se ela não existe. */
export function montarMoldura(id: string, opcoes: OpcoesDaMoldura): MolduraDoDeck | null {
  const decoracao = decoracaoDoEstudio(id)
  if (!decoracao) return null
  const { formato, trocarCores = false, espelhar = false } = opcoes
  // The frame stores this limited value, not the one requested: asking for 3 gives 2, and asking
  // for 0.1 gives 0.5.
  const escala = Math.min(2, Math.max(0.5, opcoes.escala ?? 1))
  // The swap happens once here, by exchanging the names, so no drawing needs to know about it.
  const [prim, acento]: CorDaDecoracao[] = trocarCores ? ['acento', 'prim'] : ['prim', 'acento']
  const desenhado = decoracao.recuoPorFormato?.[formato] ?? decoracao.recuo
  const lado = (milesimos = 0) => Math.round(milesimos * escala)
  const { e, d, t, b } = {
    e: lado(desenhado.e),
    d: lado(desenhado.d),
    t: lado(desenhado.t),
    b: lado(desenhado.b),
  }
  // Read from the general inset, before scale and format, so a decoration mirrors in the same
  // direction in every format.
  const naVertical = espelhaNaVertical(decoracao.recuo)
  const doOutroLado = naVertical ? { e, d, t: b, b: t } : { e: d, d: e, t, b }
  // The order of the spread matters: opacity comes before the shape and is only a default, while
  // the fields after it always win. Ids such as `m-faixaDupla-0` come out the same on each
  // rebuild, and their `m-` prefix is how a slide's own copy of the frame is recognised. The
  // preset and options are kept so that the frame can be drawn again for another format.
  return {
    preset: id,
    livres: decoracao
      .formas({ formato, s: escala, prim: prim!, acento: acento! })
      .map(forma => (espelhar ? espelhada(forma, naVertical) : forma))
      .map((forma, i) => ({
        opacidade: 100,
        ...forma,
        id: `m-${id}-${i}`,
        z: i,
        travado: true,
        grupo: null,
        atras: true,
      })),
    recuo: espelhar ? doOutroLado : { e, d, t, b },
    escala,
    trocarCores,
    espelhar,
  }
}

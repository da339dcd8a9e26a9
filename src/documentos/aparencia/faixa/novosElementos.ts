/*
 * Builds the elements that can be inserted in a band. The constants and `imagemNova` describe
 * content and size, and `colocarNoMeio` completes them with id, position and the other common
 * fields. `parDaAssinatura` combines these pieces into a signature with a name below, and
 * `meioEscuro` finds out whether the ink must be white. Measures are tenths of a millimetre, and
 * image ratios are height over width.
 */
import {
  COR_DO_TEXTO,
  type ElementoDoLayout,
  type FaixaDoLayout,
  type FormaDoLayout,
  type ImagemDoLayout,
  LARGURA_DA_FAIXA,
  type LinhaDoLayout,
  type TextoDoLayout,
} from '@/data/papel/desenho'
import { corResolvida } from '@/data/papel/faixas'
import { luminancia } from '@/data/ui/cor'
import { elementoNoPonto } from '../../editor/geometria'
import { COR_DA_TINTA, type ImagemComprimida } from './imagens'

type Comum = 'id' | 'x' | 'y' | 'rot' | 'opacidade' | 'travado' | 'grupo'
/**
 * Leaves out the fields that `colocarNoMeio` fills in, but `y` and `grupo` may still be given, as
 * `parDaAssinatura` does.
 */
type Novo<E> = Omit<E, Comum> & Partial<Pick<ElementoDoLayout, 'y' | 'grupo'>>
type ElementoNovo = Novo<TextoDoLayout> | Novo<FormaDoLayout> | Novo<LinhaDoLayout> | Novo<ImagemDoLayout>

/**
 * Keeps the first 8 characters of a random UUID, enough to tell apart the elements of a layout.
 */
export const idNovo = (prefixo: string): string => `${prefixo}-${crypto.randomUUID().slice(0, 8)}`

/** No meio da faixa, e sem passar da altura dela. */
export function colocarNoMeio(novo: ElementoNovo, alturaDaFaixa: number): ElementoDoLayout {
  const h = Math.min(novo.h, alturaDaFaixa)
  // The order of the spreads matters: `novo` comes after the defaults, so its own `y` and `grupo`
  // win, and `h` comes last, so the limited height wins over the one in `novo`. A height of 120 in
  // a band of 100 becomes 100, with y = 0.
  return {
    id: idNovo(novo.tipo),
    x: Math.round((LARGURA_DA_FAIXA - novo.w) / 2),
    y: Math.max(0, Math.round((alturaDaFaixa - h) / 2)),
    rot: 0,
    opacidade: 100,
    travado: false,
    grupo: null,
    ...novo,
    h,
  } as ElementoDoLayout
}

/**
 * Shared by the new shapes. 'marca' is not a colour in itself: `corResolvida` turns it into one
 * from the brand colour.
 */
const FORMA = {
  tipo: 'forma',
  preenchimento: 'marca',
  borda: null,
  espessura: 5,
  tracejado: 'solido',
  raio: 0,
} as const

export const NOMES_DAS_FORMAS: Record<FormaDoLayout['forma'], string> = {
  retangulo: 'Retângulo',
  elipse: 'Elipse',
  triangulo: 'Triângulo',
  diagonal: 'Faixa diagonal',
  'diagonal-inversa': 'Faixa diagonal (espelhada)',
}

export const FORMAS_NOVAS: readonly Novo<FormaDoLayout>[] = [
  { ...FORMA, forma: 'retangulo', nome: 'Retângulo', w: 500, h: 120 },
  { ...FORMA, forma: 'elipse', nome: 'Elipse', w: 220, h: 220 },
  { ...FORMA, forma: 'triangulo', nome: 'Triângulo', w: 260, h: 220 },
  { ...FORMA, forma: 'diagonal', nome: 'Diagonal', w: 600, h: 220 },
  { ...FORMA, forma: 'diagonal-inversa', nome: 'Diagonal', w: 600, h: 220 },
]

export const LINHA_NOVA: Novo<LinhaDoLayout> = {
  tipo: 'linha',
  nome: 'Linha',
  w: 800,
  h: 10,
  cor: 'marca',
  espessura: 5,
  tracejado: 'solido',
}

export const TEXTO_NOVO: Novo<TextoDoLayout> = {
  tipo: 'texto',
  nome: 'Texto',
  w: 600,
  h: 60,
  conteudo: 'Escreva aqui',
  fonte: 'tema',
  tamanho: 100,
  cor: COR_DO_TEXTO,
  negrito: false,
  italico: false,
  sublinhado: false,
  alinhar: 'esquerda',
  vertical: 'meio',
  caixaAlta: false,
  espacoLetras: 0,
  alturaLinha: 125,
  fundo: null,
  umaLinha: false,
}

const IMAGEM = { tipo: 'imagem', ajuste: 'conter', raio: 0, fundo: null } as const

export const LOGO_NOVO: Novo<ImagemDoLayout> = { ...IMAGEM, origem: 'logo', src: '', nome: 'Logo', w: 400, h: 150 }

const LARGURA_DA_IMAGEM = 500
/**
 * Keeps a very wide image from becoming too thin: 500 * 0.02 would give 10, and 20 is used.
 */
const MENOR_ALTURA = 20

export function imagemNova(
  { src, razao }: ImagemComprimida,
  nome: string,
  alturaDaFaixa: number,
): Novo<ImagemDoLayout> {
  const h = Math.max(MENOR_ALTURA, Math.round(LARGURA_DA_IMAGEM * razao))
  // Too tall for the band, the image is narrowed to fit: with ratio 2 and height 200 the width is
  // 100. `h` is returned uncut, and `colocarNoMeio` reduces it to the band.
  const w = h > alturaDaFaixa ? Math.round(alturaDaFaixa / razao) : LARGURA_DA_IMAGEM
  return { ...IMAGEM, origem: 'enviada', src, nome: nome.slice(0, 40), w, h }
}

/** A mesma caixa, na largura, com a altura da imagem nova. */
export const trocarImagem = (antiga: ImagemDoLayout, { src, razao }: ImagemComprimida): ImagemDoLayout => ({
  ...antiga,
  origem: 'enviada',
  src,
  h: Math.max(MENOR_ALTURA, Math.round(antiga.w * razao)),
})

export interface AssinaturaSalva {
  nome: string
  cargo?: string
  rubricaDataUrl: string
}

/** Se no meio da faixa há um fundo escuro, em que a tinta tem de ser branca. */
export function meioEscuro({ fundo, elementos, altura }: FaixaDoLayout, corDaMarca: string): boolean {
  // Shapes without a fill show what lies behind them, so they do not count as background.
  const formas = elementos.filter((e): e is FormaDoLayout => e.tipo === 'forma' && e.preenchimento !== null)
  const atras = elementoNoPonto(formas, LARGURA_DA_FAIXA / 2, altura / 2)
  // Takes the fill of the shape at the centre, then the background of the band, then white. A
  // luminance of exactly 0.45 still counts as dark.
  return luminancia(corResolvida(atras?.preenchimento ?? fundo, corDaMarca) ?? '#ffffff') <= 0.45
}

export const tintaSobre = (escuro: boolean): string => (escuro ? '#ffffff' : COR_DA_TINTA)

/** A assinatura e, logo embaixo, quem assina: andam juntas. */
export function parDaAssinatura(
  { nome, cargo }: AssinaturaSalva,
  { src, razao }: ImagemComprimida,
  alturaDaFaixa: number,
  escuro: boolean,
): ElementoDoLayout[] {
  // A role adds a second line to the text, which then needs more height.
  const alturaDoNome = cargo ? 90 : 50
  // The signature gets what the name leaves free, but not less than 30. With ratio 0.5 and a role,
  // a band of 200 gives min(250, 110) = 110.
  const h = Math.max(30, Math.min(Math.round(LARGURA_DA_IMAGEM * razao), alturaDaFaixa - alturaDoNome))
  // Centres the two as one block; the result is 0 when together they are taller than the band.
  const y = Math.max(0, Math.round((alturaDaFaixa - h - alturaDoNome) / 2))
  // One id for both elements, so that `comOsGrupos` selects them together and a drag moves them as
  // a pair.
  const grupo = idNovo('g')
  // Both pass their own `y`, which replaces the centring of `colocarNoMeio`. The name starts right
  // below the signature, unless it would leave the band: with height 100 and a role, the signature
  // takes 30 and the name starts at 10, not at 30.
  return [
    colocarNoMeio(
      {
        ...IMAGEM,
        origem: 'enviada',
        src,
        nome: `Assinatura — ${nome}`.slice(0, 40),
        w: Math.min(LARGURA_DA_IMAGEM, Math.round(h / razao)),
        h,
        y,
        grupo,
      },
      alturaDaFaixa,
    ),
    colocarNoMeio(
      {
        ...TEXTO_NOVO,
        nome: 'Nome de quem assina',
        conteudo: cargo ? `${nome}\n${cargo}` : nome,
        tamanho: 80,
        alinhar: 'centro',
        cor: escuro ? '#ffffff' : COR_DO_TEXTO,
        h: alturaDoNome,
        y: Math.min(y + h, Math.max(0, alturaDaFaixa - alturaDoNome)),
        grupo,
      },
      alturaDaFaixa,
    ),
  ]
}

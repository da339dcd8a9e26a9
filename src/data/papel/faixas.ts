/*
 * Turns the top or bottom band of a layout into the HTML that goes on paper. htmlDaFaixa first
 * gets the layout from layoutDesenhado, which may move the seal, then sends each element through
 * htmlDoElemento: the content is drawn by type, empty content drops the element, and the box is
 * fitted to the printed width. Geometry is in tenths of a millimetre and becomes CSS through mm,
 * while letter sizes are in tenths of a point. Element order matters, because a text's background
 * is looked for among the shapes listed before it.
 */
import { rotaDoArquivo } from '@nuvem/comum/rotas'
import { contrasteEntreCores, ehCorDaMarca, luminancia } from '../ui/cor'
import {
  type Alinhamento,
  COR_DO_TEXTO,
  type CorDoLayout,
  type DesenhoDoLayout,
  type ElementoDoLayout,
  type FaixaDoLayout,
  FONTES_DO_LAYOUT,
  type FormaDoLayout,
  type ImagemDoLayout,
  LARGURA_DA_FAIXA,
  type LinhaDoLayout,
  type SeloDoLayout,
  type TextoDoLayout,
  type Tracejado,
} from './desenho'
import { ehImagemEmDados, escaparHtml, textoEscapadoEmHtml } from './html'

export interface SeloDoPapel {
  texto: string
  cor?: string | null
}

/** O que muda de um papel para outro no mesmo desenho. */
export interface DadosDaFaixa {
  /** Por nome de marcador: "empresa", "documento.titulo". */
  valores: Readonly<Record<string, string>>
  corDaMarca: string
  logo: string | null
  selo: SeloDoPapel | null
  /** Da área impressa, em décimos de milímetro; a do papel em pé quando ausente. */
  largura?: number
}

const BRANCO = '#ffffff'
const MM_POR_PONTO = 25.4 / 72
const FOLGA_DO_SELO = 10

/**
 * Rounds to a whole tenth of a millimetre before dividing, so 123.6 comes out as 12.4mm.
 */
const mm = (decimos: number): string => `${Math.round(decimos) / 10}mm`

/** A cor em "#rrggbb", com a da marca no lugar de "marca". */
export const corResolvida = (cor: CorDoLayout | null, corDaMarca: string): string | null =>
  cor === 'marca' ? corDaMarca : cor

export const corSobre = (fundo: string): string => (luminancia(fundo) > 0.45 ? COR_DO_TEXTO : BRANCO)

/** O fundo da etiqueta: cor clara demais some no papel branco. */
export function corDoSelo({ cor }: SeloDoPapel, corDaMarca: string): string {
  // A missing or invalid seal colour falls back to the brand's, and the lightness limit below
  // applies to whichever of the two was taken.
  const escolhida = ehCorDaMarca(cor) ? cor : corDaMarca
  return luminancia(escolhida) > 0.8 ? COR_DO_TEXTO : escolhida
}

const ROTA_DOS_ARQUIVOS = rotaDoArquivo('')
const ENDERECO_DE_ARQUIVO = new RegExp(`^(?:https?://[\\w.:-]+)?${ROTA_DOS_ARQUIVOS}[^\\s"'<>\\\\]+$`)

/** Um papel só mostra imagem que venha dentro dele ou dos arquivos do sistema. */
export const ehImagemDoPapel = (endereco: unknown): endereco is string =>
  ehImagemEmDados(endereco) || (typeof endereco === 'string' && ENDERECO_DE_ARQUIVO.test(endereco))

/**
 * Names are matched in lower case, so {{ Empresa }} reads valores.empresa. An unknown name leaves
 * the marker as written, while an empty value erases it. Object.hasOwn keeps inherited names such
 * as "constructor" from counting as values. The values go in raw, so the caller has to escape the
 * result.
 */
const preencher = (conteudo: string, valores: DadosDaFaixa['valores']): string =>
  conteudo.replace(/\{\{\s*([a-z.]+)\s*\}\}/gi, (marcador, escrito: string) => {
    const nome = escrito.toLowerCase()
    return (Object.hasOwn(valores, nome) ? valores[nome] : null) ?? marcador
  })

/**
 * The size is in tenths of a point, so the result is already in tenths of a millimetre: size 100
 * with line height 120 gives 100 × 0.353 × 1.2, about 42.
 */
const alturaDaLinha = (texto: Pick<TextoDoLayout, 'tamanho' | 'alturaLinha'>) =>
  texto.tamanho * MM_POR_PONTO * (texto.alturaLinha / 100)

/** Tira a etiqueta de cima do número do documento: para baixo dele, se couber na faixa, ou para cima. */
function afastarSeloDoNumero(faixa: FaixaDoLayout): FaixaDoLayout {
  const numero = faixa.elementos.find((e): e is TextoDoLayout => e.tipo === 'texto' && e.obrigatorio === 'numero')
  const selo = faixa.elementos.find((e): e is SeloDoLayout => e.tipo === 'selo')
  if (!numero || !selo) return faixa
  // The number is measured as a single line. When that line is taller than its box, sobra is
  // negative and the letters spill out according to the vertical alignment: a line of 60 centred
  // in a box of 40 at y 100 starts at 90.
  const linha = alturaDaLinha(numero)
  const sobra = numero.h - linha
  const topoDaLinha = numero.y + { topo: 0, meio: sobra / 2, base: sobra }[numero.vertical]
  // The area to keep clear joins the box and the line of letters, whichever reaches further on
  // each side. In the example above it runs from 90 to 150.
  const topo = Math.min(numero.y, topoDaLinha)
  const base = Math.max(numero.y + numero.h, topoDaLinha + linha)
  // Both tests are strict, so a seal that merely touches the number's area stays where it is.
  const lado = selo.x < numero.x + numero.w && selo.x + selo.w > numero.x
  const altura = selo.y < base && selo.y + selo.h > topo
  if (!lado || !altura) return faixa
  const abaixo = Math.round(base + FOLGA_DO_SELO)
  const acima = Math.round(topo - FOLGA_DO_SELO - selo.h)
  // Below is tried first, then above, and with no room on either side the seal keeps its place.
  // With the area from 90 to 150, a seal 50 high and a band of 200, below would end at 210, so it
  // goes above, at 30.
  const y = abaixo + selo.h <= faixa.altura ? abaixo : acima >= 0 ? acima : selo.y
  // Just the seal is copied. The other elements stay the same objects, which fundoDoTexto needs in
  // order to find its text with indexOf.
  return { ...faixa, elementos: faixa.elementos.map(e => (e === selo ? { ...selo, y } : e)) }
}

/** O layout como ele sai, com as alturas que o cabeçalho e o rodapé tomam da página. */
export const layoutDesenhado = (layout: DesenhoDoLayout): DesenhoDoLayout => ({
  ...layout,
  topo: afastarSeloDoNumero(layout.topo),
})

/**
 * Fraction of the box width at which the background is sampled, near where the letters lie: a
 * left-aligned text at x 100 with width 400 is sampled at 140.
 */
const INICIO_DO_TEXTO: Record<Alinhamento, number> = { esquerda: 0.1, centro: 0.5, direita: 0.9 }

/**
 * Brings the point to fractions of the shape's box, 0 to 1 on each axis, and tests it against the
 * same outlines that pontosDaForma draws. The triangle has its tip at the top: halfway down it
 * covers a from 0.25 to 0.75.
 */
function formaCobre({ forma, x, y, w, h }: FormaDoLayout, px: number, py: number): boolean {
  const a = (px - x) / w
  const b = (py - y) / h
  if (a < 0 || a > 1 || b < 0 || b > 1) return false
  if (forma === 'elipse') return (a - 0.5) ** 2 + (b - 0.5) ** 2 <= 0.25
  if (forma === 'triangulo') return Math.abs(a - 0.5) <= b / 2
  if (forma === 'diagonal') return a >= b
  if (forma === 'diagonal-inversa') return a + b <= 1
  return true
}

/** O que está por baixo das letras do texto: o fundo dele, a forma de trás ou o da faixa. */
function fundoDoTexto(texto: TextoDoLayout, faixa: FaixaDoLayout, corDaMarca: string): string {
  const px = texto.x + texto.w * INICIO_DO_TEXTO[texto.alinhar]
  const py = texto.y + texto.h / 2
  // Elements listed earlier lie underneath, so the last match before the text is the shape nearest
  // to its letters. Shapes with no fill or with opacity below 50 are passed over, and the search
  // goes on to what is behind them.
  const forma = faixa.elementos
    .slice(0, faixa.elementos.indexOf(texto))
    .findLast(
      (e): e is FormaDoLayout =>
        e.tipo === 'forma' && e.preenchimento !== null && e.opacidade >= 50 && formaCobre(e, px, py),
    )
  return corResolvida(texto.fundo ?? forma?.preenchimento ?? faixa.fundo, corDaMarca) ?? BRANCO
}

function corDoTexto(texto: TextoDoLayout, faixa: FaixaDoLayout, corDaMarca: string): string {
  const cor = corResolvida(texto.cor, corDaMarca) ?? COR_DO_TEXTO
  // The chosen colour is overruled just for mandatory texts, which must stay readable. White
  // letters on a white background have a contrast of 1, below the limit of 2, so corSobre picks
  // another colour.
  if (!texto.obrigatorio) return cor
  const fundo = fundoDoTexto(texto, faixa, corDaMarca)
  return contrasteEntreCores(cor, fundo) < 2 ? corSobre(fundo) : cor
}

const ALINHAR = { esquerda: 'left', centro: 'center', direita: 'right' }
/**
 * Serves both axes: the seal looks up its horizontal alignment here and the text its vertical one.
 */
const DISTRIBUIR = {
  esquerda: 'flex-start',
  centro: 'center',
  direita: 'flex-end',
  topo: 'flex-start',
  meio: 'center',
  base: 'flex-end',
}

function htmlDoTexto(texto: TextoDoLayout, faixa: FaixaDoLayout, { valores, corDaMarca }: DadosDaFaixa): string {
  const fundo = corResolvida(texto.fundo, corDaMarca)
  const pontos = texto.tamanho / 10
  // Options that are off leave false or null in the list, and filter(Boolean) removes them before
  // the join. Letter spacing is in thousandths of an em and line height is a percentage, so 50 and
  // 120 become 0.05em and 1.2.
  const estilo = [
    `justify-content:${DISTRIBUIR[texto.vertical]}`,
    `text-align:${ALINHAR[texto.alinhar]}`,
    `color:${corDoTexto(texto, faixa, corDaMarca)}`,
    texto.fonte !== 'tema' && `font-family:${FONTES_DO_LAYOUT[texto.fonte].pilha}`,
    `font-size:${pontos}pt`,
    `font-weight:${texto.negrito ? 700 : 400}`,
    texto.italico && 'font-style:italic',
    texto.sublinhado && 'text-decoration:underline',
    texto.caixaAlta && 'text-transform:uppercase',
    texto.espacoLetras !== 0 && `letter-spacing:${texto.espacoLetras / 1000}em`,
    `line-height:${texto.alturaLinha / 100}`,
    fundo && `background:${fundo}`,
  ]
  const classe = texto.umaLinha ? 'tx uma' : 'tx'
  // The markers are filled before escaping, so the values are escaped along with the fixed text
  // and their line breaks become <br/>.
  const conteudo = textoEscapadoEmHtml(preencher(texto.conteudo, valores))
  return `<div class="${classe}" data-pt="${pontos}" style="${escaparHtml(estilo.filter(Boolean).join(';'))}"><span>${conteudo}</span></div>`
}

/**
 * Dashes grow with the thickness: at 5, the dashed line has strokes of 20 and gaps of 15, and the
 * dotted one 5 and 10.
 */
const TRACO: Record<Tracejado, (espessura: number) => string> = {
  solido: () => '',
  tracejado: e => ` stroke-dasharray="${e * 4} ${e * 3}"`,
  pontilhado: e => ` stroke-dasharray="${e} ${e * 2}"`,
}

function pontosDaForma(forma: FormaDoLayout['forma'], esquerda: number, direita: number, topo: number, base: number) {
  if (forma === 'triangulo') return `${(esquerda + direita) / 2},${topo} ${direita},${base} ${esquerda},${base}`
  if (forma === 'diagonal') return `${esquerda},${topo} ${direita},${topo} ${direita},${base}`
  return `${esquerda},${topo} ${direita},${topo} ${esquerda},${base}`
}

function interiorDaForma(elemento: FormaDoLayout | LinhaDoLayout, corDaMarca: string): string {
  const { w, h, espessura } = elemento
  const traco = TRACO[elemento.tracejado](espessura)
  if (elemento.tipo === 'linha')
    return `<line x1="0" y1="${h / 2}" x2="${w}" y2="${h / 2}" stroke="${corResolvida(elemento.cor, corDaMarca)}" stroke-width="${espessura}"${traco}/>`
  const borda = espessura > 0 ? corResolvida(elemento.borda, corDaMarca) : null
  // SVG paints half of the stroke on each side of the outline, so the shapes below are drawn in by
  // s / 2 to keep the border inside the box. With w 100 and thickness 10, the rectangle starts at
  // 5 and is 90 wide. Without a border colour s is 0 and the shape fills the box.
  const s = borda ? espessura : 0
  const tinta =
    `fill="${corResolvida(elemento.preenchimento, corDaMarca) ?? 'none'}"` +
    (borda ? ` stroke="${borda}" stroke-width="${s}"${traco}` : '')
  if (elemento.forma === 'elipse')
    return `<ellipse cx="${w / 2}" cy="${h / 2}" rx="${Math.max(0, w / 2 - s / 2)}" ry="${Math.max(0, h / 2 - s / 2)}" ${tinta}/>`
  if (elemento.forma === 'retangulo')
    return `<rect x="${s / 2}" y="${s / 2}" width="${Math.max(0, w - s)}" height="${Math.max(0, h - s)}" rx="${Math.min(elemento.raio, w / 2, h / 2)}" ${tinta}/>`
  return `<polygon points="${pontosDaForma(elemento.forma, s / 2, w - s / 2, s / 2, h - s / 2)}" ${tinta}/>`
}

/**
 * The viewBox keeps the element's original measures, and preserveAspectRatio="none" lets the
 * drawing stretch when naLargura widens its box on a landscape page.
 */
export const desenhoDaForma = (elemento: FormaDoLayout | LinhaDoLayout, corDaMarca: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${elemento.w} ${elemento.h}" preserveAspectRatio="none">${interiorDaForma(elemento, corDaMarca)}</svg>`

function htmlDaImagem(imagem: ImagemDoLayout, { corDaMarca, logo }: DadosDaFaixa): string {
  const endereco = imagem.origem === 'logo' ? logo : imagem.src
  // A missing logo or an address that is not accepted yields an empty string, and htmlDoElemento
  // then leaves out the whole box, background included.
  if (!ehImagemDoPapel(endereco)) return ''
  const fundo = corResolvida(imagem.fundo, corDaMarca)
  const estilo = `object-fit:${imagem.ajuste === 'cobrir' ? 'cover' : 'contain'};border-radius:${mm(imagem.raio)}${fundo ? `;background:${fundo}` : ''}`
  return `<img src="${escaparHtml(endereco)}" alt="" style="${estilo}"/>`
}

function htmlDoSelo({ alinhar, tamanho }: SeloDoLayout, { selo, corDaMarca }: DadosDaFaixa): string {
  if (!selo?.texto) return ''
  const fundo = corDoSelo(selo, corDaMarca)
  return `<div class="sl" style="justify-content:${DISTRIBUIR[alinhar]};font-size:${tamanho / 10}pt"><span style="background:${fundo};color:${corSobre(fundo)}">${escaparHtml(selo.texto)}</span></div>`
}

function conteudoDoElemento(elemento: ElementoDoLayout, faixa: FaixaDoLayout, dados: DadosDaFaixa): string {
  switch (elemento.tipo) {
    case 'texto':
      return htmlDoTexto(elemento, faixa, dados)
    case 'imagem':
      return htmlDaImagem(elemento, dados)
    case 'selo':
      return htmlDoSelo(elemento, dados)
    // Shapes and lines both come here, and interiorDaForma tells them apart.
    default:
      return desenhoDaForma(elemento, dados.corDaMarca)
  }
}

/**
 * O desenho é feito para o papel em pé. No deitado os elementos largos esticam, e os outros guardam o tamanho e a mesma
 * distância proporcional das bordas: o que estava encostado à direita continua encostado.
 */
function naLargura({ x, w }: ElementoDoLayout, largura: number): { x: number; w: number } {
  const razao = largura / LARGURA_DA_FAIXA
  if (w >= LARGURA_DA_FAIXA / 2) return { x: x * razao, w: w * razao }
  // Shares out the free space in the same proportion: x 0 stays at 0, and x equal to
  // LARGURA_DA_FAIXA - w becomes largura - w. The divisor cannot reach zero, because w is below
  // half of the band here.
  return { x: (x / (LARGURA_DA_FAIXA - w)) * (largura - w), w }
}

function htmlDoElemento(elemento: ElementoDoLayout, faixa: FaixaDoLayout, dados: DadosDaFaixa): string {
  const conteudo = conteudoDoElemento(elemento, faixa, dados)
  if (!conteudo) return ''
  const { id, y, h, rot, opacidade } = elemento
  const { x, w } = naLargura(elemento, dados.largura ?? LARGURA_DA_FAIXA)
  const giro = rot ? `;transform:rotate(${rot}deg)` : ''
  const tom = opacidade < 100 ? `;opacity:${opacidade / 100}` : ''
  return `<div class="el" data-el="${escaparHtml(id)}" style="left:${mm(x)};top:${mm(y)};width:${mm(w)};height:${mm(h)}${giro}${tom}">${conteudo}</div>`
}

/** Uma faixa como ela sai no papel. */
export function htmlDaFaixa(desenho: DesenhoDoLayout, qual: 'topo' | 'rodape', dados: DadosDaFaixa): string {
  const faixa = layoutDesenhado(desenho)[qual]
  // A layout may have no footer, and then nothing is written for it.
  if (!faixa) return ''
  const fundo = corResolvida(faixa.fundo, dados.corDaMarca)
  const classe = qual === 'topo' ? 'faixa' : 'faixa faixa-rodape'
  const elementos = faixa.elementos.map(elemento => htmlDoElemento(elemento, faixa, dados)).join('')
  return `<div class="${classe}" style="height:${mm(faixa.altura)}${fundo ? `;background:${fundo}` : ''}">${elementos}</div>`
}

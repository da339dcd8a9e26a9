/*
 * Draws the elements placed freely on a slide: texts, shapes, images and icons.
 * `htmlDoElementoLivre` makes the positioned box and a function for each kind fills it; the deck's
 * frame is drawn through the same path. Numbers are limited and colours resolved again at this
 * point, so drawing does not depend on the element having been normalized first.
 */
import { escaparHtml, textoEmHtml } from '@/data/papel/html'
import { preencherCampos } from '../propostas/campos'
import { corDoTema } from './cores'
import { htmlDaForma } from './formas'
import { svgDoIcone } from './icones'
import { imagemValida } from './imagens'
import { limitarNumero } from './numeros'
import type { ContextoDoDeck, ElementoLivre, FormaLivre, ImagemLivre, ImagemNoSlide, TextoLivre } from './tipos'

/**
 * Fields are filled before the conversion to HTML, so the proposal's values are converted along
 * with the text around them.
 */
const emTextoDaProposta = (texto: string, { dados }: ContextoDoDeck): string =>
  textoEmHtml(preencherCampos(texto, dados?.valores ?? {}))

/** Como a imagem preenche a caixa dela. */
export function ajusteDaImagem({ ajuste, foco }: Pick<ImagemNoSlide, 'ajuste' | 'foco'>): string {
  // Without a focus the image is centred; each coordinate is a percentage held between 0 and 100.
  const [x, y] = (foco ?? [50, 50]).map(ponto => limitarNumero(ponto, 0, 100, 50))
  return `object-fit:${ajuste === 'conter' ? 'contain' : 'cover'};object-position:${x}% ${y}%`
}

function htmlDoTexto(elemento: TextoLivre, contexto: ContextoDoDeck): string {
  const alinhar = { centro: 'center', direita: 'right', esquerda: 'left' }[elemento.alinhar] ?? 'left'
  const estilo = [
    `font-size:${limitarNumero(elemento.tamanho, 8, 400, 32)}px`,
    `color:${corDoTema(elemento.cor, contexto.tema)}`,
    `font-weight:${limitarNumero(elemento.peso, 400, 800, 400)}`,
    `font-family:var(${elemento.fonte === 'titulo' ? '--f-tit' : '--f-corpo'})`,
    `text-align:${alinhar}`,
    ...(elemento.italico ? ['font-style:italic'] : []),
  ]
  return `<div class="tk-livre-texto" style="${estilo.join(';')}">${emTextoDaProposta(elemento.v, contexto)}</div>`
}

function htmlDaFormaLivre(elemento: FormaLivre, { tema }: ContextoDoDeck): string {
  const { forma } = elemento
  const eLinha = forma === 'linha'
  // No fill means `none`, and a colour that is not recognized becomes transparent instead of
  // taking the theme's text colour.
  const dentro = elemento.preenchimento ? corDoTema(elemento.preenchimento, tema, 'transparent') : 'none'
  const cor2 = elemento.cor2 ? corDoTema(elemento.cor2, tema, 'transparent') : tema.acento
  // A line has no inside to fill, so without a border colour it takes the theme's main colour, and
  // below its width is at least 2. Other shapes without a border get no stroke.
  const traco = elemento.borda ? corDoTema(elemento.borda, tema, 'none') : eLinha ? tema.prim : 'none'
  const espessura = Math.max(eLinha ? 2 : 0, limitarNumero(elemento.espessura, 0, 40, 0))
  const espelho = `scale(${elemento.espelhoH ? -1 : 1},${elemento.espelhoV ? -1 : 1})`
  // The 100 by 100 drawing is stretched to the box, which would make strokes thicker on one axis.
  // The attribute is added to every opening tag that has a space after its name, so `htmlDaForma`
  // must write its tags with attributes.
  const desenho = htmlDaForma(forma, espessura, limitarNumero(elemento.raio, 0, 50, 0), cor2).replace(
    /<(\w+) /g,
    '<$1 vector-effect="non-scaling-stroke" ',
  )
  // Mirroring is applied to the `svg` while rotation sits on the outer box, so neither transform
  // overwrites the other.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100" preserveAspectRatio="none" style="display:block;width:100%;height:100%;overflow:visible;transform:${espelho}" fill="${dentro}" stroke="${traco}" stroke-width="${espessura}" aria-hidden="true">${desenho}</svg>`
}

function htmlDaImagem({ img, raio }: ImagemLivre, { logo, imagens, modo }: ContextoDoDeck): string {
  // The logo was already checked when the deck's context was built; other images are looked up by
  // id and checked here.
  const endereco = img.t === 'logo' ? logo : imagemValida(imagens[img.id])
  const canto = `border-radius:${limitarNumero(raio, 0, 400, 0)}px`
  if (endereco) {
    const ajuste = ajusteDaImagem(img.t === 'logo' ? { ajuste: 'conter' } : img)
    return `<img src="${endereco}" alt="" style="display:block;width:100%;height:100%;${ajuste};${canto}">`
  }
  // An image that is not available leaves a visible box in the editor and nothing on paper.
  return modo === 'editor'
    ? `<div class="tk-img-vazia" style="width:100%;height:100%;${canto}"><span class="tk-dica">Imagem</span></div>`
    : ''
}

function conteudoDoElemento(elemento: ElementoLivre, contexto: ContextoDoDeck): string {
  switch (elemento.tipo) {
    case 'texto':
      return htmlDoTexto(elemento, contexto)
    case 'forma':
      return htmlDaFormaLivre(elemento, contexto)
    case 'imagem':
      return htmlDaImagem(elemento, contexto)
    case 'icone': {
      // The third argument makes an unknown icon colour fall back to the main colour, not to the
      // text colour.
      const cor = corDoTema(elemento.cor, contexto.tema, contexto.tema.prim)
      return `<span class="tk-ico" style="width:100%;height:100%;color:${cor}">${svgDoIcone(elemento.icone, elemento.traco)}</span>`
    }
  }
}

/** `ordem` é a posição na pilha, quando não é a do próprio elemento. */
export function htmlDoElementoLivre(
  elemento: ElementoLivre,
  contexto: ContextoDoDeck,
  ordem?: number,
  classes = 'tk-livre',
): string {
  // A geometry stored for the current format replaces the general one as a whole; the two are not
  // merged field by field.
  const geo = elemento.geoPorFormato?.[contexto.formato] ?? elemento.geo
  // Positions and sizes are stored in thousandths of the slide, so dividing by 10 gives percent:
  // 250 becomes 25%. Positions may go from -500 to 1500, which lets an element hang over the edge.
  const emPorcento = (valor: unknown, minimo: number, maximo: number, padrao: number) =>
    `${limitarNumero(valor, minimo, maximo, padrao) / 10}%`
  // Without `ordem` the z-index is 10 plus the element's own `z`, so a `z` of 3 gives 13. The
  // offset leaves the low numbers for callers that pass a fixed order, such as the frame.
  const estilo = [
    'position:absolute',
    `left:${emPorcento(geo.x, -500, 1500, 0)}`,
    `top:${emPorcento(geo.y, -500, 1500, 0)}`,
    `width:${emPorcento(geo.w, 5, 2000, 200)}`,
    `height:${emPorcento(geo.h, 5, 2000, 100)}`,
    `transform:rotate(${limitarNumero(geo.rot, -180, 180, 0)}deg)`,
    `z-index:${ordem ?? 10 + limitarNumero(elemento.z, 0, 500, 0)}`,
    `opacity:${limitarNumero(elemento.opacidade, 0, 100, 100) / 100}`,
  ]
  // The id is written only in the editor, so slides on paper do not carry it.
  const marca = contexto.modo === 'editor' ? ` data-livre="${escaparHtml(elemento.id)}"` : ''
  return `<div class="${classes}"${marca} style="${estilo.join(';')}">${conteudoDoElemento(elemento, contexto)}</div>`
}

/*
 * Turns one slide into its complete `<section>`. The background is settled first, then the
 * variant, then the layout draws the content from a slide context; frame, free elements and footer
 * are placed around it. Stacking rests on both the order in the HTML and the z-index: frame at 1,
 * elements behind at 2, elements in front from 10 up.
 */
import { escaparHtml } from '@/data/papel/html'
import { htmlDoEspaco, montarContextoDoSlide, recuoDoSlide } from './contexto'
import { htmlDoElementoLivre } from './elementosLivres'
import { formatosDoDeck } from './formatos'
import { coresSobreOFundo, ehDaCorPrincipal, estiloDoFundo } from './fundos'
import type { ContextoDoDeck, FormaLivre, LayoutDeSlide, SlideDoDeck } from './tipos'

function varianteDoSlide(contexto: ContextoDoDeck, slide: SlideDoDeck, layout: LayoutDeSlide | undefined): string {
  const ids = layout?.variantes.map(variante => variante.id) ?? []
  const pelosDados = layout?.variantePorContexto?.(contexto)
  // The variant picked from the data beats the one saved in the slide, but either counts only if
  // the layout lists it. Otherwise the layout's first variant is used, and `padrao` when there is
  // no layout or it has no variants.
  return [pelosDados, slide.variante].find(id => id !== undefined && ids.includes(id)) ?? ids[0] ?? 'padrao'
}

/** Num fundo da cor principal, a moldura da mesma cor sumiria. */
export function formaSobreAMarca(forma: FormaLivre, primProfundo: string): FormaLivre {
  const trocar = <C extends string | null | undefined>(cor: C) => (cor === 'prim' ? primProfundo : cor)
  const trocada: FormaLivre = {
    ...forma,
    preenchimento: trocar(forma.preenchimento),
    borda: trocar(forma.borda),
  }
  const cor2 = trocar(forma.cor2)
  // Written only when there is a colour, so a shape without `cor2` does not gain the key.
  if (cor2) trocada.cor2 = cor2
  return trocada
}

function htmlDaMoldura(contexto: ContextoDoDeck, slide: SlideDoDeck, sobreAMarca: boolean): string {
  const { deck, tema } = contexto
  if (!deck.moldura || slide.semMoldura) return ''
  return deck.moldura.livres
    .map(forma => (sobreAMarca ? formaSobreAMarca(forma, tema.primProfundo) : forma))
    .map(forma => htmlDoElementoLivre(forma, { ...contexto, modo: 'papel' }, 1, 'tk-livre tk-moldura'))
    .join('')
}

function htmlDoRodape(contexto: ContextoDoDeck, n: number, total: number, layout: LayoutDeSlide | undefined): string {
  const { rodape } = contexto.deck
  if (layout?.semRodape || !(rodape.logo || rodape.numero || rodape.texto.trim())) return ''
  // An empty span stands in for a missing logo or number, so the footer keeps three children and
  // the text stays the middle one.
  const logo = rodape.logo && contexto.logo ? `<img src="${contexto.logo}" alt="">` : '<span></span>'
  const texto = `<span class="tk-rod-texto">${htmlDoEspaco({ t: 'texto', v: rodape.texto }, contexto)}</span>`
  const numero = rodape.numero ? `<span class="tk-rod-num">${n} / ${total}</span>` : '<span></span>'
  return `<footer class="tk-rodape">${logo}${texto}${numero}</footer>`
}

/** As propriedades que afastam das bordas o conteúdo e o rodapé. */
function recuosEmEstilo(contexto: ContextoDoDeck, slide: SlideDoDeck): string {
  const { e, d, t, b } = recuoDoSlide(contexto, slide)
  if (!e && !d && !t && !b) return ''
  const { w, h } = formatosDoDeck[contexto.formato]
  // The insets are thousandths of the side they are measured on: 50 on a side of 1200 px gives
  // 60px.
  const px = (milesimos: number, lado: number) => `${Math.round((milesimos * lado) / 1000)}px`
  return `;--rec-e:${px(e, w)};--rec-d:${px(d, w)};--rec-t:${px(t, h)};--rec-b:${px(b, h)}`
}

export function htmlDoSlide(
  contexto: ContextoDoDeck,
  slide: SlideDoDeck,
  n: number,
  total: number,
  layout: LayoutDeSlide | undefined,
): string {
  const { formato, tema, modo } = contexto
  const fundo = estiloDoFundo(slide, layout, tema, contexto)
  const variante = varianteDoSlide(contexto, slide, layout)
  // The resolved variant replaces the saved one before rendering, so the layout sees the same
  // variant that the `tk-v-` class names.
  const conteudo = layout
    ? layout.render(montarContextoDoSlide(contexto, { ...slide, variante }, n, total, layout))
    : '<div class="tk-desconhecido">Layout desconhecido</div>'

  // `toSorted` returns a new array, so the deck's own order is left untouched.
  const livres = slide.livres.toSorted((a, b) => a.z - b.z)
  // These all share z-index 2, so among themselves only their place in the HTML, already sorted by
  // `z`, decides which one covers another.
  const atras = livres.filter(({ atras }) => atras).map(elemento => htmlDoElementoLivre(elemento, contexto, 2))
  const naFrente = livres.filter(({ atras }) => !atras).map(elemento => htmlDoElementoLivre(elemento, contexto))

  const classes = ['slide tk-sl', `tk-f-${formato}`, `tk-l-${slide.layout}`, `tk-v-${variante}`]
  if (fundo.escuro) classes.push('tk-escuro')
  const marca = modo === 'editor' ? ` data-slide="${escaparHtml(slide.id)}"` : ''
  const estilo = fundo.estilo + coresSobreOFundo(fundo, tema) + recuosEmEstilo(contexto, slide)
  return [
    `<section class="${escaparHtml(classes.join(' '))}"${marca} data-mm="${formatosDoDeck[formato].mm.join('x')}" style="${estilo}">`,
    htmlDaMoldura(contexto, slide, ehDaCorPrincipal(fundo, tema)),
    ...atras,
    `<div class="tk-miolo">${conteudo}</div>`,
    ...naFrente,
    htmlDoRodape(contexto, n, total, layout),
    '</section>',
  ].join('')
}

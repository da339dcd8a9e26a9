/*
 * Builds the cover slide: logo, label, title, subtitle and bottom line, with a photo, a short bar
 * or a coloured band depending on the variant. Before drawing, the title is measured at a series
 * of shrinking scales, and the first one that fits the height allowed for the variant becomes a
 * CSS class. The measuring code repeats widths, font sizes and scales that the CSS also holds, so
 * a change on one side has to be made on the other.
 */
import { alturaEstimada, caixaDoConteudo, LARGURA_DO_CARACTERE } from '../apresentacao/medidas'
import type { ContextoDoSlide, LayoutDeSlide } from '../apresentacao/tipos'

const l = '.tk-l-capa'
const emPe = `${l}.tk-f-a4Retrato`
const escuro = `${l}.tk-escuro`

/**
 * Title sizes are multiplied by --cp-k, which is 1 unless one of .cp-m1 to .cp-m3 lowers it. The
 * .tk-v-tipografica title rule comes after the a4Retrato one with the same specificity, so that
 * variant keeps 132px on a portrait sheet too. The photo takes 46% of the width, and
 * classeDoTitulo works with the remaining 54%.
 */
const css = `
${l} .tk-miolo{justify-content:flex-end;gap:26px}
${l} .cp-logo{position:absolute;top:84px;left:110px;width:230px;height:92px;border-radius:0}
${l} .cp-logo img{object-position:left center!important}
${escuro} .cp-logo.tk-img{width:250px;height:auto;background:#fff;border-radius:14px;padding:12px 18px}
${escuro} .cp-logo.tk-img img{height:68px}
${l} .cp-titulo{font-size:calc(104px*var(--cp-k,1));line-height:1.02;letter-spacing:-.025em;max-width:1250px}
${emPe} .cp-titulo{font-size:calc(92px*var(--cp-k,1))}
${l} .cp-m1{--cp-k:.8}
${l} .cp-m2{--cp-k:.64}
${l} .cp-m3{--cp-k:.5}
${l} .cp-sub{font-size:34px;line-height:1.35;max-width:1100px;color:var(--texto2)}
${escuro} .cp-sub{color:rgba(255,255,255,.85)}
${l} .cp-rot{font-size:20px;font-weight:600;letter-spacing:.12em;text-transform:uppercase;color:var(--prim)}
${escuro} .cp-rot{color:rgba(255,255,255,.8)}
${l} .cp-rod{font-size:22px;color:var(--texto2);border-top:1px solid var(--borda);padding-top:26px;margin-top:30px}
${escuro} .cp-rod{color:rgba(255,255,255,.75);border-color:rgba(255,255,255,.25)}
${l}.tk-v-foto .cp-foto{position:absolute;top:0;right:0;bottom:0;width:46%;border-radius:0}
${l}.tk-v-foto .tk-miolo{padding-right:calc(46% + 70px)}
${emPe}.tk-v-foto .cp-foto{left:0;bottom:auto;width:100%;height:44%}
${emPe}.tk-v-foto .tk-miolo{padding-top:764px;padding-right:88px}
${emPe}.tk-v-foto .cp-logo{top:auto;left:auto;bottom:40px;right:88px}
${emPe}.tk-v-foto .cp-logo img,${l}.tk-v-faixa .cp-logo img{object-position:right center!important}
${l}.tk-v-tipografica .tk-miolo{justify-content:center}
${l}.tk-v-tipografica .cp-titulo{font-size:calc(132px*var(--cp-k,1));color:var(--texto)}
${escuro}.tk-v-tipografica .cp-titulo{color:inherit}
${l}.tk-v-tipografica .cp-linha{width:160px;height:10px;border-radius:5px;background:var(--prim)}
${l}.tk-v-faixa .tk-miolo{justify-content:flex-start;gap:0}
${l}.tk-v-faixa .cp-banda{position:absolute;top:0;left:0;right:0;height:58%;background:var(--prim)}
${l}.tk-v-faixa .cp-topo{position:absolute;top:0;left:110px;right:110px;height:58%;padding-bottom:50px;display:flex;flex-direction:column;justify-content:flex-end;gap:20px;color:var(--sobre-prim)}
${l}.tk-v-faixa .cp-topo .cp-rot{color:inherit;opacity:.85}
${l}.tk-v-faixa .cp-baixo{position:absolute;top:58%;left:110px;right:110px;padding-top:44px;display:flex;flex-direction:column;gap:22px}
${l}.tk-v-faixa .cp-logo{top:auto;left:auto;bottom:60px;right:110px}
${emPe}.tk-v-faixa :is(.cp-topo,.cp-baixo){left:88px;right:88px}`

/**
 * The index is the number in the class: 0.8 is .cp-m1, 0.64 is .cp-m2 and 0.5 is .cp-m3. Values
 * must go from large to small, because the first that fits is taken.
 */
const ESCALAS_DO_TITULO = [1, 0.8, 0.64, 0.5]

/** Quanto o título pode ocupar sem chegar ao logotipo, numa tela deitada; uma folha tem mais altura. */
const ALTURA_DO_TITULO: Readonly<Record<string, number>> = { foto: 220, tipografica: 230 }
/**
 * Used for variants with no entry in ALTURA_DO_TITULO, here marca and faixa.
 */
const ALTURA_COMUM = 330
/**
 * Added for any formato other than 'tela', so the common limit of 330 becomes 510 there.
 */
const A_MAIS_NUMA_FOLHA = 180

/** Um nome comprido sai menor, em vez de subir por cima do logotipo. */
function classeDoTitulo(contexto: ContextoDoSlide): string {
  const { slide, retrato, formato, puro } = contexto
  const { variante } = slide
  const aoLado = variante === 'foto' && !retrato
  // Beside a photo, the text gets 54% of W minus 180, of which 70 is the extra right padding in
  // the CSS. A W of 1600 would leave 864 - 180 = 684. In the other cases the limit of 1250 repeats
  // the max-width of .cp-titulo.
  const largura = aoLado ? contexto.W * 0.54 - 180 : Math.min(1250, caixaDoConteudo(contexto).largura)
  const altura = (ALTURA_DO_TITULO[variante] ?? ALTURA_COMUM) + (formato === 'tela' ? 0 : A_MAIS_NUMA_FOLHA)
  // The typographic variant is tested first because its 132px also applies in portrait, where the
  // others drop from 104 to 92.
  const tamanho = variante === 'tipografica' ? 132 : retrato ? 92 : 104
  const titulo = puro('titulo')
  // Uses the same 1.02 line height as .cp-titulo; a different value here would make the estimate
  // drift from what is drawn.
  const cabe = (escala: number) =>
    alturaEstimada(titulo, largura, tamanho * escala, 1.02, LARGURA_DO_CARACTERE.numero) <= altura
  const degrau = ESCALAS_DO_TITULO.findIndex(cabe)
  // Index 0 is full size and needs no extra class. When no scale fits, findIndex gives -1, which
  // is truthy, and the smallest one, cp-m3, is used even though the title may still be too tall.
  return degrau ? `cp-titulo cp-m${degrau < 0 ? ESCALAS_DO_TITULO.length - 1 : degrau}` : 'cp-titulo'
}

export const capa: LayoutDeSlide = {
  id: 'capa',
  nome: 'Capa',
  grupo: 'Abertura',
  descricao: 'O primeiro slide: o nome do cliente, o que é a proposta e quem assina.',
  variantes: [
    { id: 'marca', nome: 'Na cor da empresa' },
    { id: 'foto', nome: 'Com foto ao lado' },
    { id: 'tipografica', nome: 'Tipográfica' },
    { id: 'faixa', nome: 'Em faixa' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo acima do título', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título (o cliente)', tipo: 'texto', curto: true },
    { chave: 'subtitulo', rotulo: 'Subtítulo', tipo: 'texto' },
    { chave: 'rodape', rotulo: 'Linha de baixo (empresa, data, validade)', tipo: 'texto', curto: true },
    { chave: 'imagem', rotulo: 'Foto (variante com foto)', tipo: 'imagem' },
    { chave: 'logo', rotulo: 'Logo', tipo: 'imagem' },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Proposta comercial · {{numero}}' },
    titulo: { t: 'texto', v: '{{cliente}}' },
    subtitulo: { t: 'bloco', id: 'slide.capa.subtitulo' },
    rodape: { t: 'texto', v: '{{empresa}} · {{emissao}} · válida até {{validade.data}}' },
    logo: { t: 'logo' },
  }),
  // Only the marca variant answers true.
  destaque: variante => variante === 'marca',
  semRodape: true,
  css,
  render(contexto) {
    const { txt, img } = contexto
    const { variante } = contexto.slide
    const logo = img('logo', 'cp-logo')
    const rotulo = txt('rotulo', 'cp-rot')
    const titulo = txt('titulo', classeDoTitulo(contexto), 'h1')
    const pe = txt('subtitulo', 'cp-sub') + txt('rodape', 'cp-rod')
    // The band comes first in the markup: it is absolutely positioned like the blocks after it, so
    // they paint on top of it. The title sits inside the band and the subtitle and bottom line sit
    // below the 58% mark.
    if (variante === 'faixa')
      return `<div class="cp-banda"></div>${logo}<div class="cp-topo">${rotulo}${titulo}</div><div class="cp-baixo">${pe}</div>`
    const foto = variante === 'foto' ? img('imagem', 'cp-foto') : ''
    const linha = variante === 'tipografica' ? '<div class="cp-linha"></div>' : ''
    // The photo goes before the logo, so where the two overlap the logo is painted over it. The
    // remaining pieces follow reading order from top to bottom.
    return foto + logo + linha + rotulo + titulo + pe
  },
}

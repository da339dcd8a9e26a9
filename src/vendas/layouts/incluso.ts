/*
 * Shows what the price covers next to what it leaves out, as columns, cards or one running list.
 * Before drawing, densidadeDoIncluso estimates the height of the lists at each step of
 * DENSIDADES_DO_INCLUSO, and the chosen step becomes the in-d class on the root. The same table
 * feeds the CSS variables, so the estimate and the drawn slide share their numbers. Some fixed
 * gaps are written both in the css and in the estimate, and must change in both places.
 */
import { textoEmHtml } from '@/data/papel/html'
import { alturaPorCaracteres, caixaDosDados, primeiroDegrauQueCabe } from '../apresentacao/medidas'
import {
  alturaDoCabecalhoDeDados,
  type ClasseDoTitulo,
  classeDoTitulo,
  estiloDosDados,
} from '../apresentacao/pecasDosDados'
import type { ContextoDoSlide, ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'
import { estiloDosDegraus } from './degraus'
import { alturaDaGrade } from './grade'

const l = '.tk-l-incluso'
const escuro = `${l}.tk-escuro`
const cartoes = `${l}.tk-v-cartoes`
const emPe = '.tk-f-a4Retrato'

/**
 * Steps run from roomy to tight, and every value shrinks or stays equal from one to the next. cab
 * is the whole heading block: the css draws cab - 14px and adds a 14px margin, so 74 becomes 60 +
 * 14.
 */
const DENSIDADES_DO_INCLUSO = [
  { f: 22, lh: 1.4, gap: 14, marca: 40, cab: 74, gapCol: 70, pad: 38, padH: 40, gapLin: 16, pt: 14, gapU: 26 },
  { f: 19, lh: 1.35, gap: 10, marca: 36, cab: 62, gapCol: 70, pad: 28, padH: 30, gapLin: 10, pt: 10, gapU: 16 },
  { f: 16.5, lh: 1.3, gap: 7, marca: 29, cab: 52, gapCol: 44, pad: 20, padH: 22, gapLin: 6, pt: 6, gapU: 10 },
  { f: 14, lh: 1.28, gap: 5, marca: 24, cab: 43, gapCol: 36, pad: 16, padH: 18, gapLin: 4, pt: 4, gapU: 8 },
]

/**
 * lh is named apart because the css multiplies --f by --lh, which is valid only if one of them has
 * no unit. The column gaps of 32px in cards, 50px in portrait and 26px in portrait cards are
 * repeated as plain numbers in densidadeDoIncluso.
 */
const css = `${estiloDosDados('incluso')}
${estiloDosDegraus(`${l} .in-d`, DENSIDADES_DO_INCLUSO, ['lh'])}
${l} .tk-rotulo{margin-bottom:14px}
${l} .in-corpo{flex:1;min-height:0;display:grid;grid-template-columns:minmax(0,7fr) minmax(0,5fr);gap:var(--gapCol);align-content:center}
${l} .in-col{min-width:0}
${l} .in-cab{display:flex;align-items:center;gap:14px;height:calc(var(--cab) - 14px);margin-bottom:14px;border-bottom:3px solid var(--prim);font-size:calc(var(--f)*1.22);line-height:1.2}
${l} .in-cab-t{font-family:var(--f-tit);font-weight:700}
${l} .in-cab .tk-ico{width:1.2em;height:1.2em}
${escuro} .in-cab{border-color:var(--prim-escuro)}
${l} .in-nao .in-cab{border-color:var(--borda)}
${l} .in-nao .tk-ico{color:var(--texto2)}
${escuro} .in-nao .in-cab{border-color:rgba(255,255,255,.2)}
${escuro} .in-nao .tk-ico{color:rgba(255,255,255,.7)}
${l} .in-ul{display:grid;gap:var(--gap)}
${l} .in-li{display:flex;min-width:0;font-size:var(--f);line-height:var(--lh)}
${l} .in-li>div{min-width:0}
${l} .in-marca{justify-content:flex-start;width:var(--marca);height:calc(var(--f)*var(--lh))}
${l} .in-marca svg{width:calc(var(--marca)*.62)}
${l} .in-li small{display:block;font-size:.78em;line-height:1.35;color:var(--texto2)}
${escuro} .in-li small{color:rgba(255,255,255,.74)}
${cartoes} .in-corpo{gap:32px}
${cartoes} .in-col{padding:var(--pad) var(--padH);background:var(--sup);border:1px solid var(--borda);border-radius:var(--raio)}
${cartoes} .in-nao{background:none}
${cartoes}.tk-escuro .in-col{background:rgba(255,255,255,.07);border-color:rgba(255,255,255,.16)}
${l} .in-unica{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center}
${l} .in-sep{display:flex;align-items:center;gap:20px;height:30px;margin-bottom:var(--gapU);font-size:20px;line-height:1.2}
${l} .in-sep::after{content:"";flex:1;height:1px;background:var(--borda)}
${escuro} .in-sep::after{background:rgba(255,255,255,.2)}
${l} .in-grade{display:grid;grid-template-columns:repeat(2,minmax(0,1fr));column-gap:calc(var(--gapCol)*.85);row-gap:var(--gapLin)}
${l} .in-grade .in-li{padding-top:var(--pt)}
${l} .in-grade+.in-sep{margin-top:var(--gapU)}
${l}${emPe} .in-grade{grid-template-columns:minmax(0,1fr)}
${l}${emPe} .in-corpo{grid-template-columns:minmax(0,1fr);gap:50px}
${cartoes}${emPe} .in-corpo{gap:26px}`

/**
 * The default heading appears only on paper and only when the field is blank or just spaces. In
 * other modes txt draws the field itself, so the editor isn't shown a text that nobody typed.
 * padrao goes into the markup as it is, and both callers pass fixed words.
 */
function tituloOuPadrao({ txt, puro, modo }: ContextoDoSlide, chave: string, padrao: string): string {
  return modo === 'papel' && !puro(chave).trim()
    ? `<span class="in-cab-t">${padrao}</span>`
    : txt(chave, 'in-cab-t', 'span')
}

const itensMarcados = (itens: readonly ItemDaLista[], icone: 'check' | 'x', contexto: ContextoDoSlide): string =>
  itens
    .map(({ titulo, texto }) => {
      const detalhe = texto && `<small>${textoEmHtml(texto)}</small>`
      return `<div class="in-li">${contexto.icone(icone, 'in-marca', 2.4)}<div>${textoEmHtml(titulo)}${detalhe}</div></div>`
    })
    .join('')

interface Listas {
  inclui: readonly ItemDaLista[]
  nao: readonly ItemDaLista[]
}

function densidadeDoIncluso(contexto: ContextoDoSlide, { inclui, nao }: Listas, classe: ClasseDoTitulo): number {
  const { retrato, slide } = contexto
  const { variante } = slide
  const { largura, altura } = caixaDosDados(contexto)
  // What the lists may use is the data box minus the heading, less another 30px kept in reserve.
  // classe is the same one render puts on the root, so the heading is measured at its drawn size.
  const livre = altura - alturaDoCabecalhoDeDados(contexto, largura, classe) - 30
  const alturaNoDegrau = (degrau: number): number => {
    const { f, lh, gap, marca, cab, gapCol, pad, padH, gapLin, pt, gapU } = DENSIDADES_DO_INCLUSO[degrau]!
    // Mirrors one in-li: the title wraps in the width left beside the mark and is never counted
    // below one line, since the mark is that tall. The detail is set at 0.78 of the font with 1.35
    // line height, as the small rule does.
    const entrada = ({ titulo, texto }: ItemDaLista, area: number) =>
      Math.max(f * lh, alturaPorCaracteres(titulo.length, f, area - marca, lh)) +
      alturaPorCaracteres(texto.length, f * 0.78, area - marca, 1.35)
    const emCartao = variante === 'cartoes'
    // Starting from cab - gap cancels the gap added after the last item. At step 0, outside cards,
    // three one-line items without detail height give 74 - 14 + 3 × (30.8 + 14) = 194.4. Cards
    // also add padding above and below and lose padH on both sides of the text. An empty list
    // counts as 0, heading included.
    const lista = (itens: readonly ItemDaLista[], area: number) =>
      itens.length
        ? itens.reduce(
            (soma, item) => soma + entrada(item, emCartao ? area - 2 * padH : area) + gap,
            cab - gap + (emCartao ? 2 * pad : 0),
          )
        : 0
    if (variante === 'lista') {
      const colunas = retrato ? 1 : 2
      // The 0.85 repeats the column-gap of in-grade; portrait has one column and so no gap to take
      // off.
      const coluna = (largura - (colunas - 1) * gapCol * 0.85) / colunas
      const linhas = (itens: readonly ItemDaLista[]) =>
        itens.length ? alturaDaGrade(itens, colunas, pt + gapLin, item => entrada(item, coluna)) + pt + gapLin : 0
      // Adds up the separators: 30 tall with gapU below, and for the second one gapU above as
      // well. At step 0 that is 56 for the first and 82 for the second.
      return 30 + gapU + linhas(inclui) + (nao.length ? 2 * gapU + 30 + linhas(nao) : 0)
    }
    // Stacked lists add their heights, and a lone inclui list takes the full width.
    if (retrato || !nao.length)
      return lista(inclui, largura) + (nao.length ? (emCartao ? 26 : 50) + lista(nao, largura) : 0)
    // Side by side, the taller list decides. The split follows the 7fr/5fr grid: with 1200 left
    // after the gap, inclui is measured at 700 and the other at 500.
    const util = largura - (emCartao ? 32 : gapCol)
    return Math.max(lista(inclui, (util * 7) / 12), lista(nao, (util * 5) / 12))
  }
  return primeiroDegrauQueCabe(DENSIDADES_DO_INCLUSO.length, alturaNoDegrau, livre)
}

export const incluso: LayoutDeSlide = {
  id: 'incluso',
  nome: 'Incluso e não incluso',
  grupo: 'Dados da proposta',
  descricao: 'O que o valor cobre e o que fica de fora, sem surpresa depois.',
  variantes: [
    { id: 'colunas', nome: 'Duas colunas' },
    { id: 'lista', nome: 'Lista corrida' },
    { id: 'cartoes', nome: 'Em cartões' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'tituloInclui', rotulo: 'Título do que está incluso', tipo: 'texto', curto: true },
    { chave: 'inclui', rotulo: 'Está incluso', tipo: 'lista', min: 1, max: 12 },
    { chave: 'tituloNao', rotulo: 'Título do que não está', tipo: 'texto', curto: true },
    { chave: 'naoInclui', rotulo: 'Não está incluso', tipo: 'lista', max: 8 },
  ],
  exemplo: () => ({
    titulo: { t: 'texto', v: 'O que o valor cobre' },
    inclui: { t: 'blocoLista', id: 'escopo.inclui' },
    naoInclui: { t: 'blocoLista', id: 'escopo.naoInclui' },
  }),
  css,
  render(contexto) {
    const { slide, modo, txt, lista, puro, icone, listaMarcada } = contexto
    // The cuts at 12 and 8 repeat the max of the two fields and are made once, so the estimate and
    // the markup work on the same items.
    const listas = { inclui: lista('inclui').slice(0, 12), nao: lista('naoInclui').slice(0, 8) }
    const classe = classeDoTitulo(puro('titulo'))
    // An empty second list disappears from the slide, but the editor still draws it so that it can
    // be filled in.
    const mostraNao = listas.nao.length > 0 || modo === 'editor'
    const tituloInclui = tituloOuPadrao(contexto, 'tituloInclui', 'Está incluso')
    const tituloNao = tituloOuPadrao(contexto, 'tituloNao', 'Não está incluso')
    const doLado = (chave: string, classes: string) =>
      chave === 'inclui'
        ? listaMarcada(chave, itensMarcados(listas.inclui, 'check', contexto), classes)
        : listaMarcada(chave, itensMarcados(listas.nao, 'x', contexto), classes)

    let corpo: string
    if (slide.variante === 'lista') {
      const nao = mostraNao ? `<div class="in-sep">${tituloNao}</div>${doLado('naoInclui', 'in-grade in-nao')}` : ''
      corpo = `<div class="in-unica"><div class="in-sep">${tituloInclui}</div>${doLado('inclui', 'in-grade in-sim')}${nao}</div>`
    } else {
      const coluna = (chave: string, titulo: string, id: string, classes: string) =>
        `<div class="in-col ${classes}"><div class="in-cab">${icone(id, '', 2.6)}${titulo}</div>${doLado(chave, 'in-ul')}</div>`
      const nao = mostraNao ? coluna('naoInclui', tituloNao, 'x', 'in-nao') : ''
      // With no second column the inline style replaces the 7fr/5fr grid, which would otherwise
      // leave the right side empty.
      const umaSo = nao ? '' : ' style="grid-template-columns:minmax(0,1fr)"'
      corpo = `<div class="in-corpo"${umaSo}>${coluna('inclui', tituloInclui, 'check', 'in-sim')}${nao}</div>`
    }
    const cabecalho = txt('rotulo', 'tk-rotulo') + txt('titulo', 'tk-tit', 'h2')
    return `<div class="dc-raiz ${classe} in-d${densidadeDoIncluso(contexto, listas, classe)}">${cabecalho}${corpo}</div>`
  },
}

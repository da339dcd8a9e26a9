/*
 * Draws a list of ticked items in one column, two columns or cards, and chooses a scale so that
 * the list fits the height left by the heading. Heights are estimated from the text before any
 * HTML is made, through alturaDoItem, and the chosen scale reaches the CSS as the --k variable on
 * the list. A single column that would have to shrink too much is redrawn as two. The estimates
 * repeat sizes from the CSS and must change with them.
 */
import { textoEmHtml } from '@/data/papel/html'
import { cabecalhoDoSlide, estiloDoCabecalho } from '../apresentacao/cabecalho'
import {
  alturaEstimada,
  caixaDoConteudo,
  escolherEscala,
  LARGURA_DO_CARACTERE,
  tetoDaEscala,
} from '../apresentacao/medidas'
import type { ContextoDoSlide, ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'
import { alturaDaGrade, colunasDosCartoes, colunasIguais } from './grade'

const l = '.tk-l-checklist'
const escuro = `${l}.tk-escuro`
/**
 * Length that follows the list's scale, falling back to 1 when --k is not set. Sizes written
 * without it, such as the 24px gap between cards, stay fixed at every scale.
 */
const k = (px: number) => `calc(${px}px*var(--k,1))`

const css = `${estiloDoCabecalho('checklist')}
${l} .ck-corpo{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center}
${l} .ck-lista{width:100%}
${l} .ck-item{display:flex;gap:${k(22)}}
${l} .ck-marca{flex-shrink:0;width:${k(40)};height:${k(40)};border-radius:50%;display:flex;align-items:center;justify-content:center;background:var(--prim)}
${l} .ck-ico{width:56%;height:56%;color:var(--sobre-prim)}
${escuro} .ck-marca{background:var(--prim-escuro)}
${escuro} .ck-ico{color:var(--escuro)}
${l} .ck-txt{min-width:0;padding-top:${k(4)}}
${l} .ck-t{font-size:${k(25)};font-weight:600;line-height:1.3}
${l} .ck-x{font-size:${k(20)};line-height:1.42;color:var(--texto2);margin-top:${k(4)}}
${escuro} .ck-x{color:rgba(255,255,255,.72)}
${l} .ck-uma{max-width:1180px}
${l} :is(.ck-uma,.ck-duas) .ck-item{padding:${k(16)} 0;border-bottom:1px solid var(--borda)}
${escuro} :is(.ck-uma,.ck-duas) .ck-item{border-color:rgba(255,255,255,.14)}
${l} .ck-uma .ck-item:last-child{border-bottom:0}
${l} .ck-lado{flex:1;min-height:0;display:grid;grid-template-columns:minmax(0,36fr) minmax(0,64fr);gap:56px}
${l} .ck-cab{display:flex;flex-direction:column;justify-content:center;padding-right:40px;border-right:1px solid var(--borda)}
${escuro} .ck-cab{border-color:rgba(255,255,255,.14)}
${l} .ck-duas{display:grid;grid-auto-flow:column;grid-auto-columns:minmax(0,1fr);column-gap:64px}
${l} .ck-grade{display:grid;gap:24px}
${l} .ck-cartao{flex-direction:column;gap:${k(18)};padding:${k(30)} 30px;background:var(--sup);border:1px solid var(--borda);border-top:4px solid var(--prim);border-radius:var(--raio)}
${escuro} .ck-cartao{background:rgba(255,255,255,.06);border-color:rgba(255,255,255,.12);border-top-color:var(--prim-escuro)}`

/**
 * Mirrors .ck-t (25px, line height 1.3) and .ck-x (20px, line height 1.42, margin of 4px). An item
 * without texto adds neither the margin nor a second line.
 */
const textoDoItem = ({ titulo, texto }: ItemDaLista, largura: number, escala: number): number =>
  alturaEstimada(titulo, largura, 25 * escala, 1.3, LARGURA_DO_CARACTERE.forte) +
  (texto ? 4 * escala + alturaEstimada(texto, largura, 20 * escala, 1.42) : 0)

/**
 * An item is never shorter than its 40px mark, scaled.
 */
const alturaDoItem = (item: ItemDaLista, largura: number, escala: number): number =>
  Math.max(40 * escala, textoDoItem(item, largura, escala))

/** O título numa coluna ao lado da lista, se ele couber nela. */
function cabecalhoAoLado(contexto: ContextoDoSlide) {
  const { retrato, slide, W } = contexto
  if (retrato || slide.variante !== 'coluna') return null
  // Left column of .ck-lado less its 40px of right padding. A W of 1920 gives 0.36 * 1700 - 40 =
  // 572, and the heading is then measured with a W of 792, which keeps the same 220 between W and
  // usable width.
  const coluna = 0.36 * (W - 220) - 40
  const cabecalho = cabecalhoDoSlide({ ...contexto, W: coluna + 220 })
  // Null also when the heading comes within 20px of the full height; the caller then puts it above
  // the list.
  return cabecalho.altura <= caixaDoConteudo(contexto).altura - 20 ? cabecalho : null
}

export const checklist: LayoutDeSlide = {
  id: 'checklist',
  nome: 'Checklist',
  grupo: 'Listas e números',
  descricao: 'De 3 a 10 itens marcados — o que está incluso, o que entregamos, o que a lei exige e cumprimos.',
  variantes: [
    { id: 'coluna', nome: 'Uma coluna' },
    { id: 'duasColunas', nome: 'Duas colunas' },
    { id: 'cartoes', nome: 'Cartões marcados' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'intro', rotulo: 'Frase abaixo do título', tipo: 'texto' },
    {
      chave: 'itens',
      rotulo: 'Itens',
      tipo: 'lista',
      min: 3,
      max: 10,
      dica: 'Título = o item; texto = o detalhe (opcional).',
    },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Escopo' },
    titulo: { t: 'texto', v: 'O que está incluso no valor' },
    intro: { t: 'texto', v: 'Sem custo adicional e sem letra miúda.' },
    itens: { t: 'blocoLista', id: 'escopo.inclui' },
  }),
  css,
  render(contexto) {
    const { retrato, slide, icone, listaMarcada } = contexto
    const { variante } = slide
    const itens = contexto.lista('itens').slice(0, 10)
    // At least 1, so that an empty list still gives a valid number of columns and rows.
    const n = Math.max(1, itens.length)
    const { largura, altura } = caixaDoConteudo(contexto)
    const noAlto = cabecalhoDoSlide(contexto)
    const livre = altura - noAlto.altura - 12
    const teto = tetoDaEscala(contexto, 1.15)

    // Shared by the three arrangements, which differ in the classes and the inline style. The
    // scale has to travel in that style, since the CSS reads --k from the list.
    const desenhar = (classes: string, estilo: string, classeDoItem = 'ck-item') => {
      const html = itens.map(({ titulo, texto }) => {
        const detalhe = texto && `<div class="ck-x">${textoEmHtml(texto)}</div>`
        return `<div class="${classeDoItem}"><span class="ck-marca">${icone('check', 'ck-ico', 3)}</span><div class="ck-txt"><div class="ck-t">${textoEmHtml(titulo)}</div>${detalhe}</div></div>`
      })
      return `<div class="ck-corpo">${listaMarcada('itens', html.join(''), `ck-lista ${classes}`, estilo)}</div>`
    }

    if (variante === 'cartoes') {
      const colunas = colunasDosCartoes(n, retrato)
      // Width of the text inside a card: the 24px gaps come off first, then 30px of padding on
      // each side. With 1700 and three columns that is (1700 - 48) / 3 - 60, about 490.
      const doTexto = (largura - 24 * (colunas - 1)) / colunas - 60
      // The card adds 126 per unit of scale to the item's height; two paddings of 30, the gap of
      // 18 and the mark of 40 account for 118 of it.
      const escala = escolherEscala(
        e => alturaDaGrade(itens, colunas, 24, item => alturaDoItem(item, doTexto, e) + 126 * e) <= livre,
        teto,
      )
      const estilo = `${colunasIguais(colunas)};--k:${escala}`
      return noAlto.html + desenhar('ck-grade', estilo, 'ck-item ck-cartao')
    }

    const aoLado = cabecalhoAoLado(contexto)
    // The 60 is for the mark and the gap next to it; beside the heading, the 56px between the
    // columns comes off too. A width of 1700 gives 972 there and 1120 when the list is under the
    // heading, where .ck-uma stops at 1180.
    const daColuna = aoLado ? 0.64 * largura - 116 : Math.min(largura, 1180) - 60
    // Each item adds 32 for its padding of 16 above and below. The list may use the full height
    // when the heading stands beside it.
    const emUma = escolherEscala(
      e =>
        itens.reduce((soma, item) => soma + alturaDoItem(item, daColuna, e) + 32 * e, 0) <= (aoLado ? altura : livre),
      teto,
    )
    // In landscape, a single column that needs a scale below 0.72 becomes two, and the heading
    // goes back to the top even if it would have fitted at the side. Portrait keeps one column
    // unless the variant asks for two.
    if (variante === 'duasColunas' || (!retrato && emUma < 0.72)) {
      const linhas = Math.ceil(n / 2)
      const doTexto = (largura - 64) / 2 - 64
      const lado = (item: ItemDaLista | undefined, e: number) => (item ? alturaDoItem(item, doTexto, e) : 0)
      // Both items in a grid row share the taller one's height. With seven items there are four
      // rows, item 1 is paired with item 5, and the fourth row has no partner, so lado counts it
      // as 0.
      const escala = escolherEscala(
        e =>
          itens
            .slice(0, linhas)
            .reduce((soma, item, i) => soma + Math.max(lado(item, e), lado(itens[i + linhas], e)) + 34 * e, 0) <= livre,
        teto,
      )
      return noAlto.html + desenhar('ck-duas', `grid-template-rows:repeat(${linhas},auto);--k:${escala}`)
    }
    const lista = desenhar('ck-uma', `--k:${emUma}`)
    return aoLado ? `<div class="ck-lado"><div class="ck-cab">${aoLado.html}</div>${lista}</div>` : noAlto.html + lista
  },
}

/*
 * Arranges up to six points, each with icon, title and explanation, in a grid that adapts to their
 * number, the variant and the page format. render first settles the column count, then
 * escalaDosTopicos estimates the grid's height at a given scale and looks for one that fits below
 * the heading. Columns and scale go out together as inline style on the list, and the CSS
 * multiplies its measures by --k. The numbers in the estimate mirror those in the CSS, so a
 * changed padding, gap or font size has to be changed in both.
 */
import { textoEmHtml } from '@/data/papel/html'
import { alturaEstimada, caixaDoConteudo, escolherEscala, LARGURA_DO_CARACTERE } from '../apresentacao/medidas'
import { alturaDoCabecalhoDeDados } from '../apresentacao/pecasDosDados'
import type { ContextoDoSlide, ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'
import { alturaDaGrade, colunasIguais } from './grade'

const l = '.tk-l-topicos'
const escuro = `${l}.tk-escuro`
/**
 * Turns a pixel measure into one that follows the scale: k(32) gives 32px times --k, or plain 32px
 * where --k is not set.
 */
const k = (px: number) => `calc(${px}px*var(--k,1))`

/**
 * The linhas variant needs !important on its columns because the column count arrives as inline
 * style, which would otherwise win over this sheet.
 */
const css = `
${l} .tk-rotulo{margin-bottom:14px}
${l} .tk-tit{margin-bottom:30px}
${l} .tp-grade{flex:1;display:grid;gap:${k(32)};align-content:center}
${l} .tp-item{display:flex;flex-direction:column;gap:${k(14)}}
${l} .tp-ico{width:${k(64)};height:${k(64)};padding:${k(14)};border-radius:calc(var(--raio)*.8);background:var(--prim-claro)}
${escuro} .tp-ico{background:rgba(255,255,255,.1)}
${l} .tp-t{font-family:var(--f-tit);font-size:${k(30)};font-weight:700;line-height:1.2}
${l} .tp-x{font-size:${k(23)};line-height:1.45;color:var(--texto2);margin-top:${k(8)}}
${escuro} .tp-x{color:rgba(255,255,255,.78)}
${l}.tk-v-cartoes .tp-item{background:var(--sup);border:1px solid var(--borda);border-radius:var(--raio);padding:${k(36)}}
${escuro}.tk-v-cartoes .tp-item{background:rgba(255,255,255,.06);border-color:rgba(255,255,255,.12)}
${l}.tk-v-colunas .tp-item{border-top:4px solid var(--prim);padding-top:${k(26)}}
${escuro}.tk-v-colunas .tp-item{border-color:var(--prim-escuro)}
${l}.tk-v-linhas .tp-grade{grid-template-columns:minmax(0,1fr)!important;gap:${k(20)}}
${l}.tk-v-linhas .tp-item{flex-direction:row;gap:26px;padding-bottom:${k(20)};border-bottom:1px solid var(--borda)}
${l}.tk-v-linhas .tp-item:last-child{border-bottom:0}
${escuro}.tk-v-linhas .tp-item{border-color:rgba(255,255,255,.14)}`

/**
 * Five or six points go in threes on a landscape page. Four become 2 × 2 as cards, but a single
 * row in the other variants. An upright page never gets more than two columns, and linhas is
 * forced back to one column by the CSS.
 */
function colunasDosTopicos(quantos: number, { retrato, slide }: ContextoDoSlide): number {
  if (retrato) return quantos > 3 ? 2 : 1
  if (quantos <= 3) return quantos
  if (quantos === 4) return slide.variante === 'cartoes' ? 2 : 4
  return 3
}

/** Só diminui quando os pontos não cabem: com poucos, a letra é a do desenho. */
function escalaDosTopicos(contexto: ContextoDoSlide, itens: readonly ItemDaLista[], colunas: number): number {
  const { largura, altura } = caixaDoConteudo(contexto)
  const { variante } = contexto.slide
  // Height left for the grid once the heading is taken out.
  const livre = altura - alturaDoCabecalhoDeDados(contexto, largura, '')
  const emLinhas = variante === 'linhas'
  // Mirrors the CSS, which ignores the column count in linhas; otherwise the text would be
  // measured too narrow.
  const porLinha = emLinhas ? 1 : colunas
  const alturaDoTopico = ({ titulo, texto }: ItemDaLista, e: number) => {
    // Width of one box after the gaps between them: 1684 px with three per row at scale 1 gives
    // (1684 − 64) / 3 = 540.
    const daCaixa = (largura - 32 * e * (porLinha - 1)) / porLinha
    // What the box itself takes from the text. Rows lose the 64 icon and the fixed gap of 26;
    // cards lose 36 of padding on each side plus two 1px borders, so a 540 box leaves 466.
    const doTexto = daCaixa - (emLinhas ? 64 * e + 26 : variante === 'cartoes' ? 72 * e + 2 : 0)
    // The title is measured with the wider character of bold type, and the explanation adds its 8
    // of margin only when there is one.
    const escrito =
      alturaEstimada(titulo, doTexto, 30 * e, 1.2, LARGURA_DO_CARACTERE.forte) +
      (texto ? 8 * e + alturaEstimada(texto, doTexto, 23 * e, 1.45) : 0)
    // Icon and text stand side by side in a row, so the taller one rules, plus the 20 of padding
    // below.
    if (emLinhas) return Math.max(64 * e, escrito) + 20 * e
    // Here the icon is stacked above the text. Cards add 64 of icon, 14 of gap and 72 of padding,
    // which makes 150; the rest add 64 + 14 + 26 = 104. The final 4 leaves room for borders, which
    // do not scale.
    return escrito + (variante === 'cartoes' ? 150 : 104) * e + 4
  }
  return escolherEscala(
    e => alturaDaGrade(itens, porLinha, (emLinhas ? 20 : 32) * e, item => alturaDoTopico(item, e)) <= livre,
  )
}

/**
 * render enforces the maximum of 6 itself, while the minimum of 2 is only declared: a list with
 * one point, or none, is still drawn.
 */
export const topicos: LayoutDeSlide = {
  id: 'topicos',
  nome: 'Tópicos com ícones',
  grupo: 'Listas e números',
  descricao: 'De 2 a 6 pontos com ícone, título e explicação. O layout arruma a grade sozinho.',
  variantes: [
    { id: 'cartoes', nome: 'Cartões' },
    { id: 'colunas', nome: 'Colunas limpas' },
    { id: 'linhas', nome: 'Linhas com ícone' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'itens', rotulo: 'Tópicos', tipo: 'lista', min: 2, max: 6 },
  ],
  exemplo: () => ({
    titulo: { t: 'bloco', id: 'slide.tecnologia.titulo' },
    itens: {
      t: 'lista',
      itens: [
        {
          icone: 'scan-face',
          titulo: 'Ponto por reconhecimento facial',
          texto: 'A batida mostra quem assumiu o posto e a que horas.',
        },
        {
          icone: 'map-pin',
          titulo: 'Ronda com coordenada',
          texto: 'Cada ponto visitado fica gravado com a hora e a posição do GPS.',
        },
        {
          icone: 'layout-dashboard',
          titulo: 'Portal do contratante',
          texto: 'Escala, rondas e ocorrências do dia, sem pedir relatório.',
        },
      ],
    },
  }),
  css,
  render(contexto) {
    const { txt, lista, listaMarcada, icone } = contexto
    // Cut before anything else, so columns, scale and HTML all work with the same points.
    const itens = lista('itens').slice(0, 6)
    const html = itens.map(({ icone: id = 'circle-check', titulo, texto }) => {
      const explicacao = texto && `<div class="tp-x">${textoEmHtml(texto)}</div>`
      return `<div class="tp-item">${icone(id, 'tp-ico')}<div><div class="tp-t">${textoEmHtml(titulo)}</div>${explicacao}</div></div>`
    })
    // An empty list counts as one point; zero columns would make the width calculation divide by
    // zero.
    const colunas = colunasDosTopicos(Math.max(1, itens.length), contexto)
    return (
      txt('rotulo', 'tk-rotulo') +
      txt('titulo', 'tk-tit', 'h2') +
      listaMarcada(
        'itens',
        html.join(''),
        'tp-grade',
        `${colunasIguais(colunas)};--k:${escalaDosTopicos(contexto, itens, colunas)}`,
      )
    )
  },
}

/*
 * Lays out up to eight title and text pairs, either as table rows or as a grid of cards. render
 * subtracts the heading from the content box and hands the remaining height to emCartoes or
 * emTabela. Each estimates how tall the items would be at a given scale, lets escolherEscala pick
 * one, and writes it into --k, which the css multiplies into its sizes. The numbers in the
 * estimates repeat those in the css, so the two have to change together.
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

const l = '.tk-l-pares'
const escuro = `${l}.tk-escuro`
const destaque = `${l}.tk-v-destaque`
const emPe = `${destaque}.tk-f-a4Retrato`
/**
 * Sizes wrapped in k shrink or grow with --k, and fall back to full size when it is not set. At a
 * scale of 0.8, k(27) gives 21.6px. Plain px values in the css stay fixed, which is why the
 * estimates add some terms without the scale.
 */
const k = (px: number) => `calc(${px}px*var(--k,1))`

/**
 * The pa-aperto rule ties in specificity with the destaque row rule, so it has to come later to
 * win. The :last-child rule of destaque is more specific and still keeps the last margin at 0.
 */
const css = `${estiloDoCabecalho('pares')}
${l} :is(.pa-cabeca,.pa-linhas .pa-item){display:grid;grid-template-columns:minmax(0,42fr) minmax(0,58fr);column-gap:40px}
${l} .pa-cabeca{padding-bottom:12px;border-bottom:2px solid var(--texto);font-size:16px;font-weight:600;letter-spacing:.08em;text-transform:uppercase;color:var(--texto2)}
${escuro} .pa-cabeca{color:rgba(255,255,255,.7);border-color:rgba(255,255,255,.7)}
${l} .pa-linhas .pa-item{align-items:baseline;padding:${k(20)} 0;border-bottom:1px solid var(--borda)}
${l} .pa-linhas .pa-item:last-child{border-bottom:0}
${escuro} .pa-item{border-color:rgba(255,255,255,.14)}
${l} :is(.pa-a,.pa-b){min-width:0;overflow-wrap:anywhere}
${l} .pa-a{font-family:var(--f-tit);font-weight:700;font-size:${k(27)};line-height:1.35}
${l} .pa-b{font-size:${k(25)};line-height:1.35;color:var(--texto2)}
${escuro} .pa-b{color:rgba(255,255,255,.8)}
${destaque} :is(.pa-cabeca,.pa-linhas .pa-item){grid-template-columns:minmax(0,38fr) minmax(0,62fr)}
${destaque} .pa-cabeca{border-bottom:0;padding:0 28px 12px 32px}
${destaque} .pa-linhas .pa-item{background:var(--sup);border:0;border-left:4px solid var(--prim);border-radius:0 var(--raio) var(--raio) 0;padding-left:28px;padding-right:28px;margin-bottom:${k(14)}}
${destaque} .pa-linhas .pa-item:last-child{margin-bottom:0}
${destaque}.tk-escuro .pa-linhas .pa-item{background:rgba(255,255,255,.05);border-left-color:var(--prim-escuro)}
${destaque} .pa-a{font-family:var(--f-corpo);font-weight:400;font-size:${k(23)};color:var(--texto2)}
${destaque}.tk-escuro .pa-a{color:rgba(255,255,255,.72)}
${destaque} .pa-b{font-family:var(--f-tit);font-weight:700;font-size:${k(30)};line-height:1.3;letter-spacing:-.01em;color:inherit}
${emPe} .pa-cabeca{display:none}
${emPe} .pa-linhas .pa-item{grid-template-columns:minmax(0,1fr);row-gap:${k(8)}}
${l} .pa-linhas.pa-aperto .pa-item{padding-top:3px;padding-bottom:3px;margin-bottom:3px}
${l} .pa-grade{flex:1;display:grid;gap:24px;align-content:center}
${l} .pa-grade .pa-item{display:flex;flex-direction:column;gap:${k(14)};padding:${k(32)} 32px;background:var(--sup);border:1px solid var(--borda);border-radius:var(--raio)}
${escuro} .pa-grade .pa-item{background:rgba(255,255,255,.06);border-color:rgba(255,255,255,.12)}
${l} .pa-grade .pa-a{font-family:var(--f-corpo);font-weight:600;font-size:${k(19)};color:var(--texto2)}
${escuro} .pa-grade .pa-a{color:rgba(255,255,255,.72)}
${l} .pa-grade .pa-b{font-family:var(--f-tit);font-weight:700;font-size:${k(27)};line-height:1.25;color:var(--prim)}
${escuro} .pa-grade .pa-b{color:var(--prim-escuro)}`

const { corpo, forte } = LARGURA_DO_CARACTERE

/**
 * Text passes through textoEmHtml here, so callers hand over the raw field and must not convert it
 * first.
 */
const celula = (classe: string, texto: string): string => `<div class="${classe}">${textoEmHtml(texto)}</div>`

function emCartoes(contexto: ContextoDoSlide, itens: readonly ItemDaLista[], livre: number): string {
  const { largura } = caixaDoConteudo(contexto)
  // Counting at least one item keeps an empty list from asking for the columns of zero cards.
  const colunas = colunasDosCartoes(Math.max(1, itens.length), contexto.retrato)
  // Takes off the 24px gaps between columns, then the 32px of padding on both sides of a card.
  // With a width of 1000 and two columns, (1000 - 24) / 2 - 64 leaves 424px for text.
  const doTexto = (largura - 24 * (colunas - 1)) / colunas - 64
  // The 78 is what scales around the text: 32 of padding above, 32 below and the gap of 14. The 6
  // stays fixed and covers the two 1px borders with a little to spare.
  const alturaDoCartao = ({ titulo, texto }: ItemDaLista, e: number) =>
    alturaEstimada(titulo, doTexto, 19 * e, 1.35, forte) +
    alturaEstimada(texto, doTexto, 27 * e, 1.25, forte) +
    78 * e +
    6
  const escala = escolherEscala(
    e => alturaDaGrade(itens, colunas, 24, item => alturaDoCartao(item, e)) <= livre,
    tetoDaEscala(contexto, 1.15),
  )
  const html = itens.map(({ titulo, texto }) => {
    // An empty title or text produces no cell at all, so the card does not spend a flex gap on it.
    const celulas = (titulo && celula('pa-a', titulo)) + (texto && celula('pa-b', texto))
    return `<div class="pa-item">${celulas}</div>`
  })
  return contexto.listaMarcada('itens', html.join(''), 'pa-grade', `${colunasIguais(colunas)};--k:${escala}`)
}

/** Quanto cada linha ocupa, com as duas células lado a lado ou, na folha em pé, uma sobre a outra. */
function alturaDaLinha({ slide, retrato, ...contexto }: ContextoDoSlide) {
  const { largura } = caixaDoConteudo({ ...contexto, retrato })
  const emDestaque = slide.variante === 'destaque'
  const empilha = emDestaque && retrato
  // In destaque the 100 is the 40px column gap, 28px of padding on each side and the 4px left
  // border. The plain table has only the gap. A width of 1100 leaves 1000, split into 380 and 620
  // by the same 38/62 ratio as the css.
  const daLinha = largura - (emDestaque ? 100 : 40)
  // Stacked cells have no column gap, so each one gets the full width minus 60: twice 28 of
  // padding and the 4px border.
  const [a, b] = empilha
    ? [largura - 60, largura - 60]
    : emDestaque
      ? [daLinha * 0.38, daLinha * 0.62]
      : [daLinha * 0.42, daLinha * 0.58]
  // The widths are worked out once outside, so trying another scale only repeats the text
  // estimates. In destaque the weights swap: the first column is light at 23px and the second bold
  // at 30px.
  return ({ titulo, texto }: ItemDaLista, e: number): number => {
    const primeira = emDestaque
      ? alturaEstimada(titulo, a, 23 * e, 1.35, corpo)
      : alturaEstimada(titulo, a, 27 * e, 1.35, forte)
    const segunda = emDestaque
      ? alturaEstimada(texto, b, 30 * e, 1.3, forte)
      : alturaEstimada(texto, b, 25 * e, 1.3, corpo)
    // Side by side, the taller cell sets the height of the row. Stacked, both count, plus the 8px
    // row gap.
    const celulas = empilha ? primeira + 8 * e + segunda : Math.max(primeira, segunda)
    // The 40 is the 20px of padding above and below. Destaque also counts the 14px margin on every
    // row, including the last, where the css removes it, so the sum errs on the tall side.
    return celulas + 40 * e + (emDestaque ? 14 * e + 6 : 2)
  }
}

function emTabela(contexto: ContextoDoSlide, itens: readonly ItemDaLista[], disponivel: number): string {
  const { puro, txt, modo } = contexto
  // In the editor the head is drawn even with both names blank. Elsewhere one name that is more
  // than spaces is enough to show it, and 50px are then reserved for it.
  const comCabeca = modo === 'editor' || Boolean(puro('colunaA').trim() || puro('colunaB').trim())
  const livre = disponivel - (comCabeca ? 50 : 0)
  const altura = alturaDaLinha(contexto)
  const cabe = (e: number) => itens.reduce((soma, item) => soma + altura(item, e), 0) <= livre
  const escala = escolherEscala(cabe, tetoDaEscala(contexto, 1.2))
  // Both cells are written even when one is empty, unlike in the cards, because the second must
  // stay in the second grid column.
  const html = itens.map(
    ({ titulo, texto }) => `<div class="pa-item">${celula('pa-a', titulo)}${celula('pa-b', texto)}</div>`,
  )
  const cabeca = comCabeca
    ? `<div class="pa-cabeca"><div>${txt('colunaA', 'pa-ca')}</div><div>${txt('colunaB', 'pa-cb')}</div></div>`
    : ''
  // The chosen scale is tested again, since it may still be too tall. In that case pa-aperto cuts
  // vertical padding and margin to 3px.
  const classes = cabe(escala) ? 'pa-linhas' : 'pa-linhas pa-aperto'
  return cabeca + contexto.listaMarcada('itens', html.join(''), classes, `--k:${escala}`)
}

export const pares: LayoutDeSlide = {
  id: 'pares',
  nome: 'Duas colunas (pares)',
  grupo: 'Listas e números',
  descricao: 'De 2 a 8 linhas de duas colunas — indicador × meta, obrigação × como cumprimos.',
  variantes: [
    { id: 'tabela', nome: 'Tabela' },
    { id: 'cartoes', nome: 'Cartões em grade' },
    { id: 'destaque', nome: 'Segunda coluna em destaque' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'intro', rotulo: 'Frase abaixo do título', tipo: 'texto' },
    { chave: 'colunaA', rotulo: 'Nome da 1ª coluna', tipo: 'texto', curto: true },
    { chave: 'colunaB', rotulo: 'Nome da 2ª coluna', tipo: 'texto', curto: true },
    { chave: 'itens', rotulo: 'Linhas', tipo: 'lista', min: 2, max: 8, dica: 'Título = 1ª coluna; texto = 2ª coluna.' },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Medição de resultado' },
    titulo: { t: 'bloco', id: 'slide.metas.titulo' },
    intro: { t: 'bloco', id: 'slide.metas.legenda' },
    colunaA: { t: 'texto', v: 'Indicador' },
    colunaB: { t: 'texto', v: 'Meta' },
    itens: { t: 'blocoLista', id: 'slide.metas.itens' },
  }),
  css,
  render(contexto) {
    const itens = contexto.lista('itens').slice(0, 8)
    const cabecalho = cabecalhoDoSlide(contexto)
    // The 12px are held back as slack below the heading. Only the cartoes variant goes to
    // emCartoes; tabela, destaque and anything else are drawn by emTabela.
    const livre = caixaDoConteudo(contexto).altura - cabecalho.altura - 12
    const desenhar = contexto.slide.variante === 'cartoes' ? emCartoes : emTabela
    return cabecalho.html + desenhar(contexto, itens, livre)
  },
}

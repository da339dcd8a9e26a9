/*
 * Draws up to four figures with their captions, as cards, as a row of columns or with the first
 * one in a large panel. Rendering computes the free height and hands it to one of three drawing
 * functions, which return the items' HTML and the grid style. Each of them searches for a scale at
 * which its estimated height fits, then uses that scale twice: for the figure size, written inline
 * in pixels, and for --k, which drives the other sizes in the stylesheet. Estimates and stylesheet
 * share the same paddings and font sizes and must be kept in step.
 */
import { textoEmHtml } from '@/data/papel/html'
import { cabecalhoDoSlide, estiloDoCabecalho } from '../apresentacao/cabecalho'
import {
  alturaEstimada,
  caixaDoConteudo,
  escolherEscala,
  LARGURA_DO_CARACTERE,
  linhasEstimadas,
  tamanhoComumDosNumeros,
  tetoDaEscala,
} from '../apresentacao/medidas'
import type { ContextoDoSlide, ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'
import { colunasIguais } from './grade'

const l = '.tk-l-metricas'
const escuro = `${l}.tk-escuro`
const grade = `${l}.tk-v-grade`
const linha = `${l}.tk-v-linha`
const destaque = `${l}.tk-v-destaque`
const emPe = '.tk-f-a4Retrato'
const k = (px: number) => `calc(${px}px*var(--k,1))`

/**
 * Portrait and landscape have separate rules through emPe, and the drawing functions branch on
 * retrato in the same way. In the highlighted variant, for instance, the smaller figures sit
 * beside their text in landscape and above it in portrait.
 */
const css = `${estiloDoCabecalho('metricas')}
${l} .mt-corpo{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center}
${l} .mt-grade{display:grid}
${l} .mt-item{min-width:0}
${l} .mt-num{line-height:1.04}
${l} .mt-leg{font-family:var(--f-tit);font-weight:700;font-size:${k(28)};line-height:1.22}
${l} .mt-det{font-size:${k(21)};line-height:1.45;color:var(--texto2);margin-top:${k(10)}}
${escuro} .mt-det{color:rgba(255,255,255,.78)}
${l} .mt-nota{font-size:19px;line-height:1.45;color:var(--texto2);padding-top:30px}
${escuro} .mt-nota{color:rgba(255,255,255,.72)}
${l} .mt-num+.mt-txt{padding-top:${k(22)}}
${grade} .mt-grade{gap:32px}
${grade} .mt-item{display:flex;flex-direction:column;justify-content:center;min-height:${k(300)};padding:${k(60)} ${k(40)};background:var(--sup);border:1px solid var(--borda);border-radius:var(--raio)}
${grade}.tk-escuro .mt-item{background:rgba(255,255,255,.07);border-color:rgba(255,255,255,.14)}
${grade} .mt-larga{grid-column:1/-1}
${linha}:not(${emPe}) .mt-item{padding:${k(52)} 52px;border-left:1px solid var(--borda)}
${linha}:not(${emPe}) .mt-item:first-child{padding-left:0;border-left:0}
${linha}:not(${emPe}) .mt-item:last-child{padding-right:0}
${linha}${emPe} .mt-item{display:grid;grid-template-columns:minmax(0,42fr) minmax(0,58fr);column-gap:40px;align-items:center;padding:${k(36)} 0;border-top:1px solid var(--borda)}
${linha}${emPe} .mt-item:first-child{border-top:0}
${linha}${emPe} .mt-txt{padding-top:0}
${linha}.tk-escuro .mt-item{border-color:rgba(255,255,255,.16)}
${destaque} .mt-painel{padding:${k(60)} 60px;border-radius:var(--raio);background:var(--prim);color:var(--sobre-prim)}
${destaque} .mt-painel .mt-num{color:inherit}
${destaque} .mt-painel .mt-txt{padding-top:${k(40)}}
${destaque} .mt-painel .mt-leg{font-size:${k(34)}}
${destaque} .mt-painel .mt-det{font-size:${k(23)};color:inherit;opacity:.86}
${destaque}.tk-escuro .mt-painel{background:rgba(255,255,255,.1);color:#fff}
${destaque} .mt-lista .mt-leg{font-size:${k(25)}}
${destaque} .mt-lista .mt-det{font-size:${k(19)};margin-top:${k(6)};line-height:1.4}
${destaque}:not(${emPe}) .mt-grade{grid-template-columns:minmax(0,1.1fr) minmax(0,1fr);gap:64px;align-items:center}
${destaque}:not(${emPe}) .mt-lista .mt-item{display:grid;grid-template-columns:minmax(0,40fr) minmax(0,60fr);column-gap:30px;align-items:center;padding:${k(28)} 0;border-top:1px solid var(--borda)}
${destaque}:not(${emPe}) .mt-lista .mt-item:first-child{border-top:0}
${destaque}:not(${emPe}) .mt-lista .mt-txt{padding-top:0}
${destaque}${emPe} .mt-grade{gap:48px}
${destaque}${emPe} .mt-painel{padding:${k(56)} 56px}
${destaque}${emPe} .mt-lista{display:grid;gap:36px}
${destaque}${emPe} .mt-lista .mt-txt{padding-top:${k(16)}}
${destaque}.tk-escuro .mt-item{border-color:rgba(255,255,255,.16)}`

const { forte, numero: larguraDoNumero } = LARGURA_DO_CARACTERE

interface Letras {
  legenda: number
  detalhe: number
  /** Entre o número e a legenda. */
  vao?: number
}

/**
 * The three sets repeat the .mt-leg and .mt-det sizes of the general rules, the panel and the list
 * next to the panel.
 */
const COMUM: Letras = { legenda: 28, detalhe: 21 }
const DO_PAINEL: Letras = { legenda: 34, detalhe: 23, vao: 40 }
const DO_RESTO: Letras = { legenda: 25, detalhe: 19, vao: 16 }

/**
 * Uses the character width meant for figures and the 1.04 line height of .mt-num, so one line at
 * 150px counts as 156px.
 */
const alturaDoNumero = ({ marca = '' }: ItemDaLista, largura: number, tamanho: number): number =>
  linhasEstimadas(marca, largura, tamanho, larguraDoNumero) * tamanho * 1.04

/** O número em cima do texto dele. */
function alturaDoItem(item: ItemDaLista, largura: number, tamanho: number, e: number, letras = COMUM): number {
  const { legenda, detalhe, vao = 22 } = letras
  const daLegenda = alturaEstimada(item.titulo, largura, legenda * e, 1.22, forte)
  const doDetalhe = alturaEstimada(item.texto, largura, detalhe * e, 1.45)
  // An empty caption or detail estimated at 0 also drops the gap before it.
  return alturaDoNumero(item, largura, tamanho) + (daLegenda && vao * e + daLegenda) + (doDetalhe && 10 * e + doDetalhe)
}

/** O texto ao lado do número. */
const alturaAoLado = (
  { titulo, texto }: ItemDaLista,
  largura: number,
  e: number,
  { legenda, detalhe } = COMUM,
): number =>
  alturaEstimada(titulo, largura, legenda * e, 1.22, forte) +
  (texto ? 6 * e + alturaEstimada(texto, largura, detalhe * e, 1.4) : 0)

const numerosDe = (itens: readonly ItemDaLista[]): string[] => itens.map(({ marca = '' }) => marca)
const maior = (alturas: readonly number[]): number => Math.max(0, ...alturas)

function htmlDoItem({ titulo, texto, marca }: ItemDaLista, tamanho: number, classe = 'mt-item'): string {
  // A blank figure leaves no element at all. The stylesheet adds the space above the text only
  // right after a figure, so the text then starts at the top.
  const numero = marca?.trim()
    ? `<div class="tk-num mt-num" style="font-size:${tamanho}px">${textoEmHtml(marca)}</div>`
    : ''
  const detalhe = texto && `<div class="mt-det">${textoEmHtml(texto)}</div>`
  return `<div class="${classe}">${numero}<div class="mt-txt"><div class="mt-leg">${textoEmHtml(titulo)}</div>${detalhe}</div></div>`
}

/** O tamanho de partida, pela quantidade de números. */
const NUMERO_EM_LINHA: Readonly<Record<number, number>> = { 2: 190, 3: 156 }
/**
 * Counts missing from these tables use the fallback next to each lookup: 124 in line and 104 in
 * cards.
 */
const NUMERO_EM_CARTAO: Readonly<Record<number, number>> = { 2: 150, 3: 124 }

interface Area {
  largura: number
  /**
   * Height left between the heading and the note.
   */
  livre: number
  teto: number
  retrato: boolean
}

interface Desenho {
  html: string
  estilo: string
}

function emLinha(itens: readonly ItemDaLista[], { largura, livre, teto, retrato }: Area): Desenho {
  const n = Math.max(1, itens.length)
  if (retrato) {
    const doNumero = 0.42 * largura
    // One size serves all the figures, starting from 132 with a floor of 40, both scaled. It is
    // worked out again for every candidate scale.
    const tamanho = (e: number) => tamanhoComumDosNumeros(numerosDe(itens), doNumero, 132 * e, 40 * e)
    // In portrait the items stack, each as high as the taller of figure and text plus 36px of
    // padding above and below.
    const altura = (item: ItemDaLista, e: number) =>
      Math.max(alturaDoNumero(item, doNumero, tamanho(e)), alturaAoLado(item, 0.58 * largura - 40, e)) + 72 * e
    const escala = escolherEscala(e => itens.reduce((soma, item) => soma + altura(item, e), 0) <= livre, teto)
    return { html: itens.map(item => htmlDoItem(item, tamanho(escala))).join(''), estilo: `--k:${escala}` }
  }
  // The 104 is the 52px side padding taken twice. The outer edges of the row have none, so 52/n is
  // given back: 1700px and three items give 566.7 - 104 + 17.3 = 480.
  const coluna = largura / n - 104 + (n > 1 ? 52 / n : 0)
  const base = NUMERO_EM_LINHA[n] ?? 124
  const tamanho = (e: number) => tamanhoComumDosNumeros(numerosDe(itens), coluna, base * e, 40 * e)
  // In landscape the items share one row, so the tallest decides.
  const escala = escolherEscala(
    e => maior(itens.map(item => alturaDoItem(item, coluna, tamanho(e), e))) + 104 * e <= livre,
    teto,
  )
  return {
    html: itens.map(item => htmlDoItem(item, tamanho(escala))).join(''),
    estilo: `${colunasIguais(n)};--k:${escala}`,
  }
}

function emDestaque(itens: readonly ItemDaLista[], { largura, livre, teto, retrato }: Area): Desenho {
  // With an empty list primeiro is undefined, and both the panel and the list are left out.
  const [primeiro, ...resto] = itens
  const r = Math.max(1, resto.length)
  // Landscape follows the 1.1fr and 1fr columns with a 64px gap. With 1744px the panel gets 880,
  // or 760 without its 60px side paddings, and the rest gets 800. In portrait the panel takes the
  // full width less its two 56px paddings.
  const doPainel = retrato ? largura - 112 : ((largura - 64) * 1.1) / 2.1 - 120
  const doResto = retrato ? (largura - 36 * (r - 1)) / r - 28 : (largura - 64) / 2.1
  const destaqueEm = (e: number) =>
    tamanhoComumDosNumeros(numerosDe(primeiro ? [primeiro] : []), doPainel, (retrato ? 220 : 210) * e, 48 * e)
  // In landscape the figure has 40% of the column, 320 of those 800px, and the text has the other
  // 60% less the 30px gap, 450. In portrait the remaining items stand side by side with the figure
  // on top.
  const restoEm = (e: number) =>
    retrato
      ? tamanhoComumDosNumeros(numerosDe(resto), doResto, 96 * e, 32 * e)
      : tamanhoComumDosNumeros(numerosDe(resto), 0.4 * doResto, 84 * e, 32 * e)
  const alturaDoPainel = (e: number) =>
    primeiro ? alturaDoItem(primeiro, doPainel, destaqueEm(e), e, DO_PAINEL) + (retrato ? 112 : 120) * e : 0
  // Portrait takes the tallest of the side-by-side items. Landscape adds the rows up, each with
  // 28px of padding above and below.
  const alturaDoResto = (e: number) =>
    retrato
      ? maior(resto.map(item => alturaDoItem(item, doResto, restoEm(e), e, DO_RESTO)))
      : resto
          .map(item =>
            Math.max(
              alturaDoNumero(item, 0.4 * doResto, restoEm(e)),
              alturaAoLado(item, 0.6 * doResto - 30, e, DO_RESTO),
            ),
          )
          .reduce((soma, altura) => soma + altura + 56 * e, 0)
  // In portrait the panel and the list are stacked, so their heights and the 48px gap add up. In
  // landscape they stand side by side and each has the whole height to itself.
  const cabe = (e: number) =>
    retrato
      ? alturaDoPainel(e) + 48 + alturaDoResto(e) <= livre
      : alturaDoPainel(e) <= livre && alturaDoResto(e) <= livre
  const escala = escolherEscala(cabe, teto)
  const outros = resto.map(item => htmlDoItem(item, restoEm(escala))).join('')
  const colunas = retrato ? ` style="${colunasIguais(r)}"` : ''
  return {
    html:
      (primeiro ? htmlDoItem(primeiro, destaqueEm(escala), 'mt-painel') : '') +
      (outros && `<div class="mt-lista"${colunas}>${outros}</div>`),
    estilo: `--k:${escala}`,
  }
}

function emGrade(itens: readonly ItemDaLista[], { largura, livre, teto, retrato }: Area): Desenho {
  const n = Math.max(1, itens.length)
  const colunas = retrato ? Math.min(2, n) : n
  // Three cards in portrait would leave a hole in two columns, so the first spans both.
  const comLarga = retrato && n === 3
  const daColuna = (largura - 32 * (colunas - 1)) / colunas
  const base = retrato ? 124 : (NUMERO_EM_CARTAO[n] ?? 104)
  // Splits the items as the grid will place them: one and two for three cards in portrait, two and
  // two for four, a single row in landscape. Empty rows are removed, so one or two cards in
  // portrait leave a single row.
  const linhas = (
    comLarga ? [itens.slice(0, 1), itens.slice(1)] : retrato ? [itens.slice(0, 2), itens.slice(2)] : [itens]
  )
    .filter(daLinha => daLinha.length)
    .map((daLinha, i) => (comLarga && !i ? { daLinha, area: largura, base: 150 } : { daLinha, area: daColuna, base }))
  // The smallest size among the rows goes to every card, so the figures match. With no items this
  // is Infinity, which does no harm because sizes are written per item.
  const tamanho = (e: number) =>
    Math.min(
      ...linhas.map(({ daLinha, area, base }) =>
        tamanhoComumDosNumeros(numerosDe(daLinha), area - 80 * e, base * e, 40 * e),
      ),
    )
  // A card is never counted below its minimum height of 300, scaled. Starting at -32 cancels the
  // gap added after the last row: two rows of 300 give 632.
  const altura = (e: number) =>
    linhas
      .map(({ daLinha, area }) =>
        maior(daLinha.map(item => Math.max(alturaDoItem(item, area - 80 * e, tamanho(e), e) + 120 * e, 300 * e))),
      )
      .reduce((soma, daLinha) => soma + daLinha + 32, -32)
  const escala = escolherEscala(e => altura(e) <= livre, teto)
  const html = itens.map((item, i) =>
    htmlDoItem(item, tamanho(escala), comLarga && !i ? 'mt-item mt-larga' : 'mt-item'),
  )
  return { html: html.join(''), estilo: `${colunasIguais(colunas)};--k:${escala}` }
}

function alturaDaNota({ vazio, modo, puro }: ContextoDoSlide, largura: number): number {
  // An empty note takes no height on paper. In other modes at least one line stays reserved, 19 *
  // 1.45 + 30 = 57.55px, and two lines take 85.1px.
  if (vazio('nota') && modo === 'papel') return 0
  return Math.max(1, linhasEstimadas(puro('nota'), largura, 19)) * 19 * 1.45 + 30
}

export const metricas: LayoutDeSlide = {
  id: 'metricas',
  nome: 'Métricas',
  grupo: 'Listas e números',
  descricao: 'Até 4 números lado a lado, cada um com o que ele mede.',
  variantes: [
    { id: 'grade', nome: 'Em cartões' },
    { id: 'linha', nome: 'Em linha' },
    { id: 'destaque', nome: 'O primeiro em destaque' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'intro', rotulo: 'Frase abaixo do título', tipo: 'texto' },
    {
      chave: 'itens',
      rotulo: 'Números',
      tipo: 'lista',
      min: 1,
      max: 4,
      dica: 'Marca = o número; título = o que ele mede; texto = o detalhe.',
    },
    { chave: 'nota', rotulo: 'Nota de rodapé', tipo: 'texto' },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'O que prometemos medir' },
    titulo: { t: 'texto', v: 'Três números, todo mês' },
    itens: {
      t: 'lista',
      itens: [
        { marca: '100%', titulo: 'Turnos cobertos', texto: 'Nenhum posto sem gente.' },
        { marca: '98%', titulo: 'Entradas no horário', texto: 'Pelo ponto com reconhecimento facial.' },
        { marca: '30 min', titulo: 'Resposta do supervisor', texto: 'A qualquer hora do dia.' },
      ],
    },
    nota: { t: 'texto', v: 'O relatório chega até o dia {{dia.relatorio}}, com a conta de cada número.' },
  }),
  css,
  render(contexto) {
    const { slide, retrato, txt, listaMarcada } = contexto
    // The list is cut again here, so a longer one never reaches the drawing functions, whose sizes
    // are tuned for up to four.
    const itens = contexto.lista('itens').slice(0, 4)
    const cabecalho = cabecalhoDoSlide(contexto)
    const { largura, altura } = caixaDoConteudo(contexto)
    const livre = altura - cabecalho.altura - alturaDaNota(contexto, largura) - 12
    const { variante } = slide
    // Any variant other than linha and destaque is drawn as cards.
    const desenhar = variante === 'linha' ? emLinha : variante === 'destaque' ? emDestaque : emGrade
    const { html, estilo } = desenhar(itens, { largura, livre, teto: tetoDaEscala(contexto, 1.2), retrato })
    return `${cabecalho.html}<div class="mt-corpo">${listaMarcada('itens', html, 'mt-grade', estilo)}</div>${txt('nota', 'mt-nota')}`
  },
}

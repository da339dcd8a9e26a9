/*
 * Draws a list of dated events as a timeline: across the slide, alternating above and below a
 * line, or downwards in one or two columns. Rendering first works out the height left by the
 * heading and the footer phrase, then estimates the text heights at a candidate scale until one
 * fits, and finally writes the HTML with that scale in the --k variable. The stylesheet multiplies
 * most of its sizes by --k, so the estimates and the stylesheet have to use the same numbers. A
 * change to a font size, padding or gap in one needs the same change in the other.
 */
import { fatiar } from '@/data/empresa/fatiar'
import { textoEmHtml } from '@/data/papel/html'
import { cabecalhoDoSlide, estiloDoCabecalho } from '../apresentacao/cabecalho'
import {
  alturaEstimada,
  caixaDoConteudo,
  escolherEscala,
  LARGURA_DO_CARACTERE,
  linhasEstimadas,
  tetoDaEscala,
} from '../apresentacao/medidas'
import type { ContextoDoSlide, ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'
import { colunasIguais } from './grade'

const l = '.tk-l-linhaDoTempo'
const escuro = `${l}.tk-escuro`
/**
 * Without --k on an ancestor the factor is 1, so the size stays as written.
 */
const k = (px: number) => `calc(${px}px*var(--k,1))`

/**
 * The alternating dot starts 12.5px left of the padding edge and is 22px wide, which puts its
 * centre 1.5px out, in the middle of the 3px border. In the vertical form each axis line runs 14px
 * past its own item to meet the next dot, and lt-fim hides it where no item follows below.
 */
const css = `${estiloDoCabecalho('linhaDoTempo')}
${l} .lt-corpo{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center}
${l} .lt-quando{font-family:var(--f-tit);font-weight:700;font-size:${k(28)};line-height:1.2;color:var(--prim)}
${escuro} .lt-quando{color:var(--prim-escuro)}
${l} .lt-t{font-weight:600;font-size:${k(27)};line-height:1.25}
${l} .lt-x{font-size:${k(20)};line-height:1.45;color:var(--texto2);margin-top:${k(6)}}
${escuro} .lt-x{color:rgba(255,255,255,.76)}
${l} .lt-denso .lt-quando{font-size:${k(24)}}
${l} .lt-denso .lt-t{font-size:${k(23)}}
${l} .lt-denso .lt-x{font-size:${k(18)}}
${l} .lt-ponto{display:block;flex-shrink:0;width:${k(22)};height:${k(22)};border-radius:50%;background:var(--prim);box-shadow:0 0 0 ${k(6)} var(--prim-claro)}
${escuro} .lt-ponto{background:var(--prim-escuro);box-shadow:0 0 0 ${k(6)} rgba(255,255,255,.14)}
${l} .lt-trilha{display:grid;position:relative}
${l} .lt-trilha::before{content:"";position:absolute;left:0;right:0;top:${k(10)};height:3px;background:var(--borda)}
${l} .lt-trilha .lt-item{position:relative;min-width:0}
${l} .lt-trilha .lt-quando{margin:${k(30)} 0 ${k(10)}}
${escuro} :is(.lt-trilha,.lt-alt)::before{background:rgba(255,255,255,.22)}
${l} .lt-alternada{align-self:stretch}
${l} .lt-alt{position:relative;flex:1;min-height:0}
${l} .lt-alt::before{content:"";position:absolute;left:0;right:0;top:50%;height:3px;margin-top:-1px;background:var(--borda)}
${l} .lt-alt .lt-item{position:absolute;padding-left:20px;border-left:3px solid var(--prim)}
${l} .lt-alt .lt-ponto{position:absolute;left:${k(-12.5)}}
${l} .lt-alt .lt-quando{margin-bottom:${k(10)}}
${l} .lt-cima{bottom:50%;padding-bottom:34px}
${l} .lt-cima .lt-ponto{bottom:${k(-11)}}
${l} .lt-baixo{top:50%;padding-top:34px}
${l} .lt-baixo .lt-ponto{top:${k(-11)}}
${escuro} .lt-alt .lt-item{border-color:var(--prim-escuro)}
${l} .lt-vert .lt-item{display:grid;grid-template-columns:${k(170)} 32px minmax(0,1fr);column-gap:12px;min-width:0}
${l} .lt-vert .lt-quando{text-align:right}
${l} .lt-eixo{position:relative;display:flex;justify-content:center;padding-top:${k(6)}}
${l} .lt-eixo::before{content:"";position:absolute;top:${k(14)};bottom:${k(-14)};width:3px;background:var(--borda)}
${escuro} .lt-eixo::before{background:rgba(255,255,255,.22)}
${l} .lt-fim .lt-eixo::before{display:none}
${l} .lt-vert .lt-ponto{position:relative}
${l} .lt-corpo-item{min-width:0;padding-bottom:${k(30)}}
${l} .lt-duas{display:grid;grid-auto-flow:column;grid-auto-columns:minmax(0,1fr);column-gap:64px}
${l} .lt-lado{flex:1;min-height:0;display:grid;grid-template-columns:minmax(0,36fr) minmax(0,64fr);gap:56px}
${l} .lt-cab{display:flex;flex-direction:column;justify-content:center}
${l} .lt-rod{font-size:21px;line-height:1.45;color:var(--texto2);padding-top:34px}
${escuro} .lt-rod{color:rgba(255,255,255,.76)}`

const { forte } = LARGURA_DO_CARACTERE

interface Letras {
  quando: number
  titulo: number
  texto: number
}

/**
 * These repeat the font sizes of .lt-quando, .lt-t and .lt-x, here and in the lt-denso rules. If
 * they drift apart, the estimated heights no longer describe what is drawn.
 */
const FOLGADA: Letras = { quando: 28, titulo: 27, texto: 20 }
const DENSA: Letras = { quando: 24, titulo: 23, texto: 18 }

interface Linha {
  itens: readonly ItemDaLista[]
  letras: Letras
  /** " lt-denso", com muitos itens. */
  denso: string
  largura: number
  /**
   * Height left for the list once the heading, the footer phrase and a 12px reserve are taken off.
   */
  livre: number
  /**
   * Highest scale the search may pick.
   */
  teto: number
}

const alturaDoQuando = ({ marca = '' }: ItemDaLista, largura: number, tamanho: number): number =>
  alturaEstimada(marca, largura, tamanho, 1.2, forte)

/**
 * The gap before the detail is counted only when there is a detail, as eventoDe then leaves its
 * element out too.
 */
const alturaDoEvento = (
  { titulo, texto }: ItemDaLista,
  largura: number,
  e: number,
  letras: Letras,
  vao: number,
): number =>
  alturaEstimada(titulo, largura, letras.titulo * e, 1.25, forte) +
  (texto ? vao * e + alturaEstimada(texto, largura, letras.texto * e, 1.45) : 0)

function alturaDoItem(item: ItemDaLista, largura: number, e: number, letras: Letras): number {
  const doQuando = alturaDoQuando(item, largura, letras.quando * e)
  // An estimate of 0 for the date stays 0, so an undated item isn't charged the 10px margin below
  // it.
  return (doQuando && doQuando + 10 * e) + alturaDoEvento(item, largura, e, letras, 8)
}

const quandoDe = ({ marca }: ItemDaLista): string => (marca ? `<div class="lt-quando">${textoEmHtml(marca)}</div>` : '')
const eventoDe = ({ titulo, texto }: ItemDaLista): string =>
  `<div class="lt-t">${textoEmHtml(titulo)}</div>${texto && `<div class="lt-x">${textoEmHtml(texto)}</div>`}`

interface Desenho {
  html: string
  classes: string
  estilo: string
}

function horizontal({ itens, letras, denso, largura, livre, teto }: Linha): Desenho {
  const n = Math.max(1, itens.length)
  const vao = denso ? 22 : 32
  // With 1000px, four items and a 32px gap, each column gets (1000 - 96) / 4 = 226, and 8 come off
  // as slack, leaving 218 for the text.
  const coluna = (largura - vao * (n - 1)) / n - 8
  // The tallest item decides, since all share one row. The extra 60 covers the 22px dot and the
  // 30px margin above the date, with 8 to spare.
  const escala = escolherEscala(e => itens.every(item => alturaDoItem(item, coluna, e, letras) + 60 * e <= livre), teto)
  const html = itens.map(
    item => `<div class="lt-item"><span class="lt-ponto"></span>${quandoDe(item)}${eventoDe(item)}</div>`,
  )
  return { html: html.join(''), classes: `lt-trilha${denso}`, estilo: `${colunasIguais(n)};gap:${vao}px;--k:${escala}` }
}

function alternada({ itens, letras, denso, largura, livre, teto }: Linha): Desenho {
  // Each item is two steps wide and starts one step after the previous one. Four items give steps
  // of 20%: they start at 0, 20, 40 and 60% and the last ends at 100%. Neighbours overlap sideways
  // but sit on opposite sides of the line, and those on the same side are two steps apart.
  const passo = 100 / (Math.max(1, itens.length) + 1)
  const doItem = (2 * passo * largura) / 100 - 46
  // Each side of the line has half the height, less the 34px padding towards the line, which
  // doesn't follow the scale.
  const escala = escolherEscala(e => itens.every(item => alturaDoItem(item, doItem, e, letras) <= livre / 2 - 34), teto)
  const html = itens.map((item, i) => {
    const lugar = `left:${(i * passo).toFixed(3)}%;width:calc(${(2 * passo).toFixed(3)}% - 24px)`
    return `<div class="lt-item ${i % 2 ? 'lt-baixo' : 'lt-cima'}" style="${lugar}"><span class="lt-ponto"></span>${quandoDe(item)}${eventoDe(item)}</div>`
  })
  return { html: html.join(''), classes: `lt-alt${denso}`, estilo: `--k:${escala}` }
}

/** A coluna mais alta, com os itens repartidos na ordem. */
function alturaEmColunas({ itens, letras }: Linha, total: number, colunas: number, e: number): number {
  const coluna = (total - 64 * (colunas - 1)) / colunas
  const altura = (item: ItemDaLista) =>
    Math.max(
      alturaDoQuando(item, 170 * e, letras.quando * e),
      alturaDoEvento(item, coluna - 170 * e - 56, e, letras, 6),
    ) +
    30 * e
  const porColuna = Math.ceil(itens.length / colunas)
  // The leading 0 keeps the result finite when there are no slices.
  return Math.max(0, ...fatiar(itens, porColuna).map(da => da.reduce((soma, item) => soma + altura(item), 0)))
}

function vertical({ itens, denso }: Linha, colunas: number, escala: number): Desenho {
  const porColuna = Math.max(1, Math.ceil(itens.length / colunas))
  const html = itens.map((item, i) => {
    // Seven items in two columns go four and three, so the fourth and the seventh close their
    // columns and lose the line below the dot.
    const ultimo = (i + 1) % porColuna === 0 || i === itens.length - 1
    // The empty element holds the first grid cell. Without it the axis would slide into the date
    // column.
    const quando = quandoDe(item) || '<div class="lt-quando"></div>'
    return `<div class="lt-item${ultimo ? ' lt-fim' : ''}">${quando}<div class="lt-eixo"><span class="lt-ponto"></span></div><div class="lt-corpo-item">${eventoDe(item)}</div></div>`
  })
  // The grid fills downwards, so it needs the number of rows to know when to start the second
  // column.
  const linhas = colunas > 1 ? `grid-template-rows:repeat(${porColuna},auto);` : ''
  return {
    html: html.join(''),
    classes: `lt-vert${colunas > 1 ? ' lt-duas' : ''}${denso}`,
    estilo: `${linhas}--k:${escala}`,
  }
}

function alturaDoRodape({ vazio, modo, puro }: ContextoDoSlide, largura: number): number {
  // An empty phrase takes no height on paper. In other modes one line stays reserved: 21 * 1.45 +
  // 34 = 64.45px, with no scale applied because .lt-rod has a fixed size.
  if (vazio('rodape') && modo === 'papel') return 0
  return Math.max(1, linhasEstimadas(puro('rodape'), largura, 21)) * 21 * 1.45 + 34
}

/** O título numa coluna e a linha na outra, se as duas couberem sem apertar a letra. */
function escalaComTituloAoLado(contexto: ContextoDoSlide, linha: Linha, altura: number): number | null {
  // With 1700px the title column is estimated at 564 and the timeline at 1032. The 36/64 grid with
  // its 56px gap really gives about 592 and 1052, so the estimates err on the narrow side.
  const coluna = 0.36 * linha.largura - 48
  // The heading is measured again for a narrower slide, because its title wraps into more lines in
  // this column.
  const doLado = cabecalhoDoSlide({ ...contexto, W: coluna + 220 }).altura + alturaDoRodape(contexto, coluna)
  const total = 0.64 * linha.largura - 56
  const cabe = (e: number) => alturaEmColunas(linha, total, 1, e) <= altura - 10
  const escala = escolherEscala(cabe, linha.teto)
  // The chosen scale is tested once more, so a scale that still overflows is refused. Null sends
  // the caller back to the title on top.
  return doLado <= altura - 20 && escala >= 0.79 && cabe(escala) ? escala : null
}

export const linhaDoTempo: LayoutDeSlide = {
  id: 'linhaDoTempo',
  nome: 'Linha do tempo',
  grupo: 'Listas e números',
  descricao: 'Até 8 acontecimentos em ordem, cada um com a data ou a fase.',
  variantes: [
    { id: 'horizontal', nome: 'Na horizontal' },
    { id: 'alternada', nome: 'Acima e abaixo da linha' },
    { id: 'vertical', nome: 'Na vertical' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'intro', rotulo: 'Frase abaixo do título', tipo: 'texto' },
    {
      chave: 'itens',
      rotulo: 'Acontecimentos',
      tipo: 'lista',
      min: 2,
      max: 8,
      dica: 'Marca = quando; título = o que acontece; texto = o detalhe.',
    },
    { chave: 'rodape', rotulo: 'Frase de baixo', tipo: 'texto' },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Do aceite ao primeiro turno' },
    titulo: { t: 'texto', v: 'O que acontece nos primeiros dias' },
    itens: {
      t: 'lista',
      itens: [
        { marca: 'Dia 1', titulo: 'Contrato assinado', texto: 'O supervisor visita os postos.' },
        { marca: 'Dia 5', titulo: 'Equipe escolhida', texto: 'Vocês conhecem cada pessoa.' },
        { marca: 'Dia 10', titulo: 'Treino no posto', texto: 'Dois turnos acompanhados.' },
        { marca: 'Dia 15', titulo: 'Primeiro turno', texto: 'Com o supervisor presente.' },
      ],
    },
  }),
  css,
  render(contexto) {
    const { slide, retrato, txt, listaMarcada } = contexto
    const itens = contexto.lista('itens').slice(0, 8)
    const cabecalho = cabecalhoDoSlide(contexto)
    const { largura, altura } = caixaDoConteudo(contexto)
    // Portrait slides ignore the chosen variant and run downwards.
    const arranjo = retrato ? 'vertical' : slide.variante
    const densa = itens.length >= 6
    const linha: Linha = {
      itens,
      letras: densa ? DENSA : FOLGADA,
      denso: densa ? ' lt-denso' : '',
      largura,
      livre: altura - cabecalho.altura - alturaDoRodape(contexto, largura) - 12,
      teto: tetoDaEscala(contexto, 1.2),
    }
    const rodape = txt('rodape', 'lt-rod')
    const corpo = ({ html, classes, estilo }: Desenho) =>
      `<div class="lt-corpo lt-${arranjo}">${listaMarcada('itens', html, classes, estilo)}</div>`

    if (arranjo === 'horizontal') return cabecalho.html + corpo(horizontal(linha)) + rodape
    if (arranjo === 'alternada') return cabecalho.html + corpo(alternada(linha)) + rodape

    const aoLado = retrato ? null : escalaComTituloAoLado(contexto, linha, altura)
    if (aoLado !== null)
      return `<div class="lt-lado"><div class="lt-cab">${cabecalho.html}${rodape}</div>${corpo(vertical(linha, 1, aoLado))}</div>`

    const escalaEm = (colunas: number) =>
      escolherEscala(e => alturaEmColunas(linha, largura, colunas, e) <= linha.livre, linha.teto)
    const emUma = escalaEm(1)
    // Two columns are tried from four items up and never in portrait; 0 marks them as not tried.
    const emDuas = !retrato && itens.length >= 4 ? escalaEm(2) : 0
    const transborda = alturaEmColunas(linha, largura, 1, emUma) > linha.livre
    // Two columns win with larger letters, say 1.1 against 0.9, or when a single column overflows
    // even at its own best scale. On a tie that fits, one column stays.
    const duas = emDuas > emUma || (emDuas > 0 && transborda)
    return cabecalho.html + corpo(duas ? vertical(linha, 2, emDuas) : vertical(linha, 1, emUma)) + rodape
  },
}

/*
 * Draws up to six numbered steps as arrows, stairs or circles. render gathers the items, the free
 * space and the variant into one Passos object, which both the scale search and the html builder
 * read. Wide slides put the steps side by side, so each must fit the height alone; the upright
 * sheet stacks them, so their sum must fit. The chosen scale reaches the css through --k, while
 * the height of a stair is computed in code and written in pixels.
 */
import { textoEmHtml } from '@/data/papel/html'
import { cabecalhoDoSlide, estiloDoCabecalho } from '../apresentacao/cabecalho'
import {
  alturaEstimada,
  caixaDoConteudo,
  escolherEscala,
  LARGURA_DO_CARACTERE,
  numeroDoPasso,
  tetoDaEscala,
} from '../apresentacao/medidas'
import type { ContextoDoSlide, ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'
import { colunasIguais } from './grade'

const l = '.tk-l-processo'
const escuro = `${l}.tk-escuro`
const setas = `${l}.tk-v-setas`
const degraus = `${l}.tk-v-degraus`
const circulos = `${l}.tk-v-circulos`
const emPe = '.tk-f-a4Retrato'
const k = (px: number) => `calc(${px}px*var(--k,1))`
const FORMA = ':is(.pr-seta,.pr-degrau,.pr-circ)'
/**
 * Steps fade toward the background as --tom drops. Circles never set it, so they fall back to 100%
 * and keep the full colour.
 */
const TOM = 'color-mix(in srgb,var(--prim) var(--tom,100%),var(--fundo))'
const TOM_NO_ESCURO = 'color-mix(in srgb,var(--prim-escuro) var(--tom,100%),transparent)'

const css = `${estiloDoCabecalho('processo')}
${l} .pr-corpo{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center}
${l} .pr-passos{display:grid}
${l} .pr-passo{min-width:0}
${l} .pr-n{font-family:var(--f-tit);font-weight:800;font-size:${k(32)};line-height:1}
${l} .pr-ico{width:${k(36)};height:${k(36)};color:inherit}
${l} .pr-txt{min-width:0}
${l} .pr-t{font-family:var(--f-tit);font-weight:700;font-size:${k(26)};line-height:1.25}
${l} .pr-x{font-size:${k(20)};line-height:1.45;color:var(--texto2);margin-top:${k(8)}}
${escuro} .pr-x{color:rgba(255,255,255,.78)}
${l} ${FORMA}{display:flex;align-items:center;justify-content:center;gap:${k(16)};color:var(--sobre-prim);background:${TOM}}
${escuro} ${FORMA}{color:var(--escuro);background:${TOM_NO_ESCURO}}
@supports not (color:color-mix(in srgb,red,red)){${l} ${FORMA}{background:var(--prim)}${escuro} ${FORMA}{background:var(--prim-escuro)}}
${l} .pr-circ{flex-shrink:0;width:${k(96)};height:${k(96)};border-radius:50%}
${setas}:not(${emPe}) .pr-passos{column-gap:14px}
${setas}:not(${emPe}) .pr-seta{height:${k(116)};clip-path:polygon(0 0,calc(100% - 30px) 0,100% 50%,calc(100% - 30px) 100%,0 100%,30px 50%)}
${setas}:not(${emPe}) .pr-primeiro .pr-seta{clip-path:polygon(0 0,calc(100% - 30px) 0,100% 50%,calc(100% - 30px) 100%,0 100%)}
${setas}:not(${emPe}) .pr-ultimo .pr-seta{clip-path:polygon(0 0,100% 0,100% 100%,0 100%,30px 50%)}
${setas}:not(${emPe}) .pr-txt{padding:${k(30)} 20px 0}
${degraus}:not(${emPe}) .pr-passos{column-gap:20px;align-items:end}
${degraus}:not(${emPe}) .pr-txt{padding:0 18px ${k(22)}}
${degraus} .pr-degrau{border-radius:calc(var(--raio)*.6)}
${circulos}:not(${emPe}) .pr-passos{column-gap:28px}
${circulos}:not(${emPe}) .pr-passo{position:relative}
${circulos}:not(${emPe}) .pr-passo:not(:last-child)::before{content:"";position:absolute;top:${k(46)};left:${k(108)};right:-16px;height:3px;background:var(--borda)}
${circulos}:not(${emPe}) .pr-txt{padding-top:${k(30)}}
${l}${emPe} .pr-passo{display:flex;align-items:center;gap:36px;padding:${k(13)} 0}
${setas}${emPe} .pr-seta{flex-shrink:0;flex-direction:column;gap:${k(8)};align-self:stretch;width:${k(150)};min-height:${k(120)};padding-bottom:${k(26)};clip-path:polygon(0 0,100% 0,100% calc(100% - 26px),50% 100%,0 calc(100% - 26px))}
${degraus}${emPe} .pr-degrau{flex-shrink:0;height:${k(90)}}`

/**
 * Uses the sizes of pr-t and pr-x. A step without text adds neither the 8px margin nor a line,
 * matching htmlDoPasso, which then leaves out the pr-x block.
 */
const textoDoPasso = ({ titulo, texto }: ItemDaLista, largura: number, e: number): number =>
  alturaEstimada(titulo, largura, 26 * e, 1.25, LARGURA_DO_CARACTERE.forte) +
  (texto ? 8 * e + alturaEstimada(texto, largura, 20 * e, 1.45) : 0)

/** De 0, no primeiro passo, a 1, no último. */
const avanco = (i: number, n: number): number => (n > 1 ? i / (n - 1) : 0)

/**
 * Items are already cut to the limit, livre is the height left under the heading, and teto is the
 * largest scale the search is given.
 */
interface Passos {
  itens: readonly ItemDaLista[]
  largura: number
  livre: number
  teto: number
  variante: string
}

/**
 * Percentage of the row a stair takes on the upright sheet, from 20 to 40. Four steps get 20,
 * 26.67, 33.33 and 40; a single step gets 20.
 */
const larguraDoDegrau = (i: number, n: number): number => 20 + 20 * avanco(i, n)

function escalaEmPe({ itens, largura, livre, teto, variante }: Passos): number {
  // Width of the marker beside the text. The 0 for stairs must survive, so this needs ?? and not
  // ||, which would turn it into 150. Any variant other than degraus and circulos counts as
  // arrows.
  const marcador = { degraus: 0, circulos: 96 }[variante] ?? 150
  const minimo = { degraus: 90, circulos: 96 }[variante] ?? 120
  const altura = (item: ItemDaLista, i: number, e: number) => {
    // Stairs take a share of the width and then the 36px gap. With 700px, the first of four steps
    // leaves 700 * 0.8 - 36 = 524. The other markers scale with e, so their text gets wider as the
    // scale falls: a circle at scale 1 leaves 700 - 96 - 40 = 564.
    const doTexto =
      variante === 'degraus' ? largura * (1 - larguraDoDegrau(i, itens.length) / 100) - 36 : largura - marcador * e - 40
    const aMais = marcador === 150 ? 26 * e : 0
    // A row is never shorter than its marker, however little text it has. The last 26 is the 13px
    // of padding above and below.
    return Math.max(minimo * e, textoDoPasso(item, doTexto, e) + aMais) + 26 * e
  }
  return escolherEscala(e => itens.reduce((soma, item, i) => soma + altura(item, i, e), 0) <= livre, teto)
}

/** O degrau sobe do primeiro ao último passo; um passo só já está no alto. */
function alturaDoDegrau({ itens, livre }: Passos, i: number, e: number): number {
  const n = itens.length
  // The top stair takes at most half of the free height and never more than 300px. With 500 free
  // and scale 1, it is 250, and four steps measure 90, 143, 197 and 250.
  const alto = Math.min(livre * 0.5, 300)
  return Math.round((n > 1 ? 90 + (alto - 90) * avanco(i, n) : alto) * e)
}

function escalaDeitado(passos: Passos): number {
  const { itens, largura, livre, teto, variante } = passos
  const n = Math.max(1, itens.length)
  // Column gap and side room for each variant, following the css: 18px of padding on both sides of
  // a stair text and 20px for arrows. Circles have no side padding, so their 12 is only breathing
  // room.
  const [vao, margem] = { degraus: [20, 36], circulos: [28, 12] }[variante] ?? [14, 40]
  // With 1140px and four arrows, (1140 - 42) / 4 - 40 leaves 234.5px for text. Taking n as at
  // least 1 avoids dividing by zero on an empty list.
  const doTexto = (largura - vao! * (n - 1)) / n - margem!
  // Height used besides the text: marker plus padding, 96 + 30 for circles and 116 + 30 for
  // arrows. Stairs differ from step to step, so the index matters only for them.
  const marcador = (i: number, e: number) => {
    if (variante === 'degraus') return 22 * e + alturaDoDegrau(passos, i, e)
    return (variante === 'circulos' ? 126 : 146) * e
  }
  return escolherEscala(e => itens.every((item, i) => textoDoPasso(item, doTexto, e) + marcador(i, e) <= livre), teto)
}

/**
 * The index must be inside the list, since the item is read without a check; render guarantees it
 * by mapping over the same items. The scale must be the one the search returned, or the stairs
 * would be drawn at a height that was never tested.
 */
function htmlDoPasso({ icone, retrato }: ContextoDoSlide, passos: Passos, i: number, escala: number): string {
  const { itens, variante } = passos
  const { titulo, texto, icone: id } = itens[i]!
  const n = itens.length
  // Goes from 100% on the first step to 72% on the last. Four steps get 100, 91, 81 and 72.
  const tom = `--tom:${Math.round(100 - 28 * avanco(i, n))}%`
  const numero = `<span class="pr-n">${numeroDoPasso(i)}</span>`
  const explicacao = texto && `<div class="pr-x">${textoEmHtml(texto)}</div>`
  const escrito = `<div class="pr-txt"><div class="pr-t">${textoEmHtml(titulo)}</div>${explicacao}</div>`
  const passo = (dentro: string, classes = 'pr-passo') => `<div class="${classes}">${dentro}</div>`

  if (variante === 'circulos') return passo(`<div class="pr-circ">${numero}</div>${escrito}`)
  if (variante === 'degraus') {
    // Upright, the stairs grow sideways; on wide slides they grow upward. The height already
    // includes the scale, so it is written in plain px and must not go through k again.
    const tamanho = retrato
      ? `width:${larguraDoDegrau(i, n).toFixed(2)}%`
      : `height:${alturaDoDegrau(passos, i, escala)}px`
    const degrau = `<div class="pr-degrau" style="${tamanho};${tom}">${numero}${icone(id, 'pr-ico')}</div>`
    // On wide slides the text comes before the stair and so sits on top of it, while
    // align-items:end keeps all the bases on one line. Upright, the stair comes first and the text
    // follows at its side.
    return passo(retrato ? degrau + escrito : escrito + degrau)
  }
  // The first arrow gets a flat left edge and the last a flat right edge. The filter drops the
  // empty entries so no stray spaces end up in the class.
  const classes = ['pr-passo', i ? '' : 'pr-primeiro', i === n - 1 ? 'pr-ultimo' : ''].filter(Boolean).join(' ')
  return passo(`<div class="pr-seta" style="${tom}">${numero}${icone(id, 'pr-ico')}</div>${escrito}`, classes)
}

export const processo: LayoutDeSlide = {
  id: 'processo',
  nome: 'Passo a passo',
  grupo: 'Listas e números',
  descricao: 'Até 6 passos numerados, na ordem em que acontecem.',
  variantes: [
    { id: 'setas', nome: 'Em setas' },
    { id: 'degraus', nome: 'Em degraus' },
    { id: 'circulos', nome: 'Em círculos' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'intro', rotulo: 'Frase abaixo do título', tipo: 'texto' },
    { chave: 'itens', rotulo: 'Passos', tipo: 'lista', min: 2, max: 6 },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Quando alguém falta' },
    titulo: { t: 'texto', v: 'Do atraso ao substituto no posto' },
    itens: {
      t: 'lista',
      itens: [
        { icone: 'alarm-clock', titulo: 'O ponto avisa', texto: '10 minutos sem a batida de entrada.' },
        { icone: 'phone-call', titulo: 'A central liga', texto: 'Para a pessoa e para quem cobre a região.' },
        { icone: 'route', titulo: 'O reserva sai', texto: 'Quem saía do turno fica até ele chegar.' },
        { icone: 'circle-check', titulo: 'Vocês recebem o aviso', texto: 'Com o nome e a hora da chegada.' },
      ],
    },
  }),
  css,
  render(contexto) {
    const { slide, retrato, listaMarcada } = contexto
    const cabecalho = cabecalhoDoSlide(contexto)
    const { largura, altura } = caixaDoConteudo(contexto)
    const passos: Passos = {
      itens: contexto.lista('itens').slice(0, 6),
      largura,
      livre: altura - cabecalho.altura - 12,
      teto: tetoDaEscala(contexto, 1.2),
      variante: slide.variante,
    }
    // Both the search and the html depend on the same orientation, so this choice has to agree
    // with the retrato that htmlDoPasso reads.
    const escala = retrato ? escalaEmPe(passos) : escalaDeitado(passos)
    const html = passos.itens.map((_, i) => htmlDoPasso(contexto, passos, i, escala)).join('')
    // Upright there are no columns, so the grid stacks the steps. The semicolon belongs to this
    // piece because --k follows it directly in the same string.
    const colunas = retrato ? '' : `${colunasIguais(Math.max(1, passos.itens.length))};`
    return `${cabecalho.html}<div class="pr-corpo">${listaMarcada('itens', html, 'pr-passos', `${colunas}--k:${escala}`)}</div>`
  },
}

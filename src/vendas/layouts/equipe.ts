/*
 * Lays out up to six people with photo or initials, name and role, as a grid, a list, or one
 * leader with a team. Each drawing function estimates its own height as a function of a scale, has
 * a scale chosen against the free height, and returns the HTML with an inline style. The scale
 * acts twice: photos get their pixel size directly in the markup, while type and some spacing
 * follow the CSS variable --k. The sizes in the estimates repeat those in the stylesheet, so the
 * two must be changed together.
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
import { iniciaisDoTitulo } from '../apresentacao/pecasDosDados'
import type { ContextoDoSlide, ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'
import { alturaDaGrade, colunasIguais } from './grade'

const l = '.tk-l-equipe'
const escuro = `${l}.tk-escuro`
const lista = `${l}.tk-v-lista`
const destaque = `${l}.tk-v-destaque`
const emPe = `${destaque}.tk-f-a4Retrato`
/**
 * Multiplies a base size by the slide's scale; with no --k set, the base size stands. The column
 * gaps in the stylesheet are plain px and do not scale, and the width sums below count them
 * unscaled as well.
 */
const k = (px: number) => `calc(${px}px*var(--k,1))`

const css = `${estiloDoCabecalho('equipe')}
${l} .eq-corpo{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center}
${l} .eq-grade{display:grid;gap:40px}
${l} .eq-item{display:flex;flex-direction:column;align-items:center;gap:${k(26)};text-align:center;min-width:0}
${l} .eq-foto{flex-shrink:0;border-radius:50%}
${l} .eq-foto .tk-img{width:100%;height:100%;border-radius:inherit}
${l} .eq-ini{display:flex;align-items:center;justify-content:center;background:var(--prim-claro);color:var(--prim);font-family:var(--f-tit);font-weight:700}
${escuro} .eq-ini{background:rgba(255,255,255,.12);color:var(--prim-escuro)}
${l} .eq-txt{min-width:0}
${l} .eq-nome{font-family:var(--f-tit);font-weight:700;font-size:${k(26)};line-height:1.22;overflow-wrap:anywhere}
${l} .eq-cargo{font-size:${k(19)};line-height:1.4;color:var(--texto2);margin-top:${k(6)}}
${escuro} .eq-cargo{color:rgba(255,255,255,.76)}
${lista} .eq-grade{column-gap:72px;row-gap:0}
${lista} .eq-item{flex-direction:row;gap:32px;text-align:left;padding:${k(20)} 0;border-bottom:1px solid var(--borda)}
${lista}.tk-escuro .eq-item{border-color:rgba(255,255,255,.14)}
${lista} .eq-nome{font-size:${k(28)}}
${lista} .eq-cargo{font-size:${k(20)}}
${destaque} .eq-grade{gap:80px;align-items:center}
${destaque} .eq-lider{display:flex;align-items:center;gap:48px;min-width:0}
${destaque} .eq-foto-lider{border-radius:var(--raio)}
${destaque} .eq-lider .eq-nome{font-size:${k(40)}}
${destaque} .eq-lider .eq-cargo{font-size:${k(23)}}
${destaque} .eq-papel{font-size:${k(18)};font-weight:600;letter-spacing:.08em;text-transform:uppercase;color:var(--prim);margin-bottom:${k(10)}}
${destaque}.tk-escuro .eq-papel{color:var(--prim-escuro)}
${destaque} .eq-time .eq-item{flex-direction:row;gap:26px;text-align:left;padding:${k(15)} 0}
${destaque} .eq-time .eq-nome{font-size:${k(23)}}
${destaque} .eq-time .eq-cargo{font-size:${k(18)}}
${emPe} .eq-grade{gap:70px}
${emPe} .eq-time{display:grid;gap:36px}
${emPe} .eq-time .eq-item{flex-direction:column;gap:${k(20)};text-align:center;padding:0}`

/**
 * Estimated height of name plus role at scale e. The 1.22 and 1.4 are the line heights of eq-nome
 * and eq-cargo, and 6 * e is the margin above the role, counted only when there is one. Callers
 * pass the base font sizes of their own variant.
 */
const alturaDoTexto = (
  { titulo, texto }: ItemDaLista,
  largura: number,
  nome: number,
  cargo: number,
  e: number,
): number =>
  alturaEstimada(titulo, largura, nome * e, 1.22, LARGURA_DO_CARACTERE.forte) +
  (texto ? 6 * e + alturaEstimada(texto, largura, cargo * e, 1.4) : 0)

/** A foto da pessoa ou, sem ela, as iniciais. */
function retrato(
  { imgDoItem, imagens }: ContextoDoSlide,
  { img, titulo }: ItemDaLista,
  lado: number,
  classes = 'eq-foto',
) {
  // The side is rounded once and used for both width and height, so the circle stays even.
  const px = Math.round(lado)
  const tamanho = `width:${px}px;height:${px}px`
  // A key alone is not enough: if imagens has no entry for it, the initials are shown. Their font
  // is 36% of the side, so a 110px circle gets 40px letters.
  return img && imagens[img]
    ? `<div class="${classes}" style="${tamanho}">${imgDoItem(img)}</div>`
    : `<div class="${classes} eq-ini" style="${tamanho};font-size:${Math.round(px * 0.36)}px">${iniciaisDoTitulo(titulo)}</div>`
}

const textoDaPessoa = ({ titulo, texto }: ItemDaLista, antes = ''): string => {
  const cargo = texto && `<div class="eq-cargo">${textoEmHtml(texto)}</div>`
  return `<div class="eq-txt">${antes}<div class="eq-nome">${textoEmHtml(titulo)}</div>${cargo}</div>`
}

/**
 * Used by each variant for ordinary members. The leader is built separately, because it takes the
 * eq-papel line and another photo class.
 */
const pessoa = (contexto: ContextoDoSlide, item: ItemDaLista, lado: number): string =>
  `<div class="eq-item">${retrato(contexto, item, lado)}${textoDaPessoa(item)}</div>`

interface Desenho {
  /**
   * The style belongs on the grid element around this HTML. It carries --k, which must be the
   * scale the photos in the HTML were drawn with, or text and photos would drift apart.
   */
  html: string
  estilo: string
}

function emLista(contexto: ContextoDoSlide, itens: readonly ItemDaLista[], livre: number): Desenho {
  const { largura } = caixaDoConteudo(contexto)
  // More than three people on a landscape page go into two columns; otherwise each has a full row.
  // With a width of 1000, two columns are (1000 - 72) / 2 = 464 each, which leaves 464 - 104 - 32
  // = 328 for the text at scale 1.
  const colunas = !contexto.retrato && itens.length > 3 ? 2 : 1
  const daColuna = (largura - 72 * (colunas - 1)) / colunas
  // The photo or the text, whichever is taller, plus the padding of 20 above and below. A person
  // whose text is shorter than the photo takes 104 + 40 = 144px at scale 1. The row gap passed on
  // is 0 because this padding already separates the rows.
  const alturaDaPessoa = (item: ItemDaLista, e: number) =>
    Math.max(104 * e, alturaDoTexto(item, daColuna - 104 * e - 32, 28, 20, e)) + 40 * e
  const escala = escolherEscala(
    e => alturaDaGrade(itens, colunas, 0, item => alturaDaPessoa(item, e)) <= livre,
    tetoDaEscala(contexto, 1.2),
  )
  return {
    html: itens.map(item => pessoa(contexto, item, 104 * escala)).join(''),
    estilo: `${colunasIguais(colunas)};--k:${escala}`,
  }
}

/** A primeira pessoa em destaque, e as outras ao lado ou, na folha em pé, embaixo. */
function emDestaque(contexto: ContextoDoSlide, itens: readonly ItemDaLista[], livre: number): Desenho {
  const [lider, ...time] = itens
  // An empty list yields empty markup, and the code below can then rely on a leader being there.
  if (!lider) return { html: '', estilo: '' }
  const { largura } = caixaDoConteudo(contexto)
  const papel = contexto.txt('papel', 'eq-papel')
  const doLider = (lado: number) =>
    `<div class="eq-lider">${retrato(contexto, lider, lado, 'eq-foto eq-foto-lider')}${textoDaPessoa(lider, papel)}</div>`
  const alturaDoLider = (area: number, lado: number, e: number) =>
    Math.max(lado, alturaDoTexto(lider, area - lado - 48, 40, 23, e)) + 40 * e

  if (contexto.retrato) {
    // At least one column even when the leader is alone, which avoids dividing by zero below.
    const colunas = Math.min(3, Math.max(1, time.length))
    const daColuna = (largura - 36 * (colunas - 1)) / colunas
    // The 166 matches the 110 photo, the 20 between photo and name, and the 36 between rows, so no
    // extra gap is passed to the grid sum.
    const doTime = (e: number) =>
      alturaDaGrade(time, colunas, 0, item => 166 * e + alturaDoTexto(item, daColuna, 23, 18, e))
    // Leader and team stand one above the other here, so their heights and the 70px gap are added
    // before comparing with the free height.
    const escala = escolherEscala(e => alturaDoLider(largura, 300 * e, e) + 70 + doTime(e) <= livre)
    const outros = time.map(item => pessoa(contexto, item, 110 * escala)).join('')
    const grupo = outros && `<div class="eq-time" style="${colunasIguais(colunas)}">${outros}</div>`
    return { html: doLider(300 * escala) + grupo, estilo: `--k:${escala}` }
  }

  // The 80px gap is taken out first, then the width is split 56 to 44, the same shares as the grid
  // columns below. A leader without a team gets the full width.
  const area = time.length ? (largura - 80) * 0.56 : largura
  const doGrupo = (largura - 80) * 0.44
  // Three caps on the leader's photo: the free height, the scaled size and 46% of the leader's
  // area. With a width of 1480 the area is 784, so at scale 1 the area cap of about 361 beats 380.
  const ladoDoLider = (e: number) => Math.min(livre, 380 * e, 0.46 * area)
  const alturaDoGrupo = (e: number) =>
    time.reduce(
      (soma, item) => soma + Math.max(72 * e, alturaDoTexto(item, doGrupo - 72 * e - 26, 23, 18, e)) + 30 * e,
      40 * e,
    )
  // The two blocks are side by side, so each must fit the height by itself and no sum is needed.
  const escala = escolherEscala(e => alturaDoLider(area, ladoDoLider(e), e) <= livre && alturaDoGrupo(e) <= livre)
  const outros = time.map(item => pessoa(contexto, item, 72 * escala)).join('')
  // Without a team there is a single track, so the leader is not squeezed beside an empty column.
  const colunas = outros ? 'minmax(0,56fr) minmax(0,44fr)' : 'minmax(0,1fr)'
  return {
    html: doLider(ladoDoLider(escala)) + (outros && `<div class="eq-time">${outros}</div>`),
    estilo: `grid-template-columns:${colunas};--k:${escala}`,
  }
}

/**
 * The parameter emPe is a boolean and hides the selector constant of the same name. Landscape
 * keeps up to four people in one row, and five or six go in threes. Portrait puts four people two
 * by two, while three, five or six use three columns.
 */
function colunasDaGrade(quantos: number, emPe: boolean): number {
  if (emPe) return quantos <= 2 ? quantos : quantos === 4 ? 2 : 3
  return quantos <= 4 ? quantos : 3
}

function emGrade(contexto: ContextoDoSlide, itens: readonly ItemDaLista[], livre: number): Desenho {
  // Counting an empty list as one person keeps columns and rows at 1 or more, so the divisions
  // below hold.
  const colunas = colunasDaGrade(Math.max(1, itens.length), contexto.retrato)
  const linhas = Math.ceil(Math.max(1, itens.length) / colunas)
  const daColuna = (caixaDoConteudo(contexto).largura - 40 * (colunas - 1)) / colunas
  // The photo takes what the row leaves after 110 * e is set aside for gap and text, within 72% of
  // the column and 220 * e. Six people in landscape with 700px free make two rows: (700 - 40) / 2
  // - 110 = 220 at scale 1. The floor of 64 keeps the side from turning tiny or negative when
  // height is short.
  const lado = (e: number) =>
    Math.max(64, Math.min(0.72 * daColuna, 220 * e, (livre - 40 * (linhas - 1)) / linhas - 110 * e))
  const alturaDaPessoa = (item: ItemDaLista, e: number) =>
    lado(e) + 26 * e + alturaDoTexto(item, daColuna - 20, 26, 19, e)
  const escala = escolherEscala(
    e => alturaDaGrade(itens, colunas, 40, item => alturaDaPessoa(item, e)) <= livre,
    tetoDaEscala(contexto, 1.2),
  )
  // The side is recomputed with the chosen scale, so the photos drawn are the ones that were
  // measured.
  return {
    html: itens.map(item => pessoa(contexto, item, lado(escala))).join(''),
    estilo: `${colunasIguais(colunas)};--k:${escala}`,
  }
}

export const equipe: LayoutDeSlide = {
  id: 'equipe',
  nome: 'Equipe',
  grupo: 'Listas e números',
  descricao: 'De 1 a 6 pessoas com foto, nome e função. Sem foto, saem as iniciais.',
  variantes: [
    { id: 'grade', nome: 'Retratos em grade' },
    { id: 'lista', nome: 'Em lista' },
    { id: 'destaque', nome: 'Uma pessoa em destaque' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'intro', rotulo: 'Frase abaixo do título', tipo: 'texto' },
    {
      chave: 'papel',
      rotulo: 'Papel da primeira pessoa',
      tipo: 'texto',
      curto: true,
      dica: 'Só aparece com uma pessoa em destaque.',
    },
    {
      chave: 'itens',
      rotulo: 'Pessoas',
      tipo: 'lista',
      min: 1,
      max: 6,
      dica: 'Imagem = a foto; título = o nome; texto = a função.',
    },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Quem atende vocês' },
    titulo: { t: 'texto', v: 'As pessoas por trás do contrato' },
    intro: { t: 'texto', v: 'Cada uma responde por uma parte, e vocês têm o telefone de todas.' },
    papel: { t: 'texto', v: 'Responsável pelo contrato' },
    itens: {
      t: 'lista',
      itens: [
        { titulo: 'Marcos Teixeira', texto: 'Supervisor do contrato' },
        { titulo: 'Helena Prado', texto: 'Diretora de operações' },
        { titulo: 'Rafael Nunes', texto: 'Central 24 horas' },
        { titulo: 'Carla Dias', texto: 'Treinamento e reciclagem' },
      ],
    },
  }),
  css,
  render(contexto) {
    // Cut to the declared maximum before measuring, so people beyond the sixth do not shrink the
    // rest.
    const itens = contexto.lista('itens').slice(0, 6)
    const cabecalho = cabecalhoDoSlide(contexto)
    // The header's own height is subtracted, with 12px kept spare, and the three drawing functions
    // work within the same remaining height.
    const livre = caixaDoConteudo(contexto).altura - cabecalho.altura - 12
    const { variante } = contexto.slide
    // An unrecognised variant falls back to the grid.
    const desenhar = variante === 'lista' ? emLista : variante === 'destaque' ? emDestaque : emGrade
    const { html, estilo } = desenhar(contexto, itens, livre)
    return `${cabecalho.html}<div class="eq-corpo">${contexto.listaMarcada('itens', html, 'eq-grade', estilo)}</div>`
  },
}

/*
 * Prepares what layouts need to draw. `montarContextoDoDeck` gathers the resolved theme, logo,
 * images and proposal texts once for the deck; `montarContextoDoSlide` adds the usable area of one
 * slide and helpers that look up its spaces by key and return text, items or HTML. Fields such as
 * `{{cliente}}` are filled in here, before the text becomes HTML. In `editor` mode the helpers
 * also mark each space and show a hint where it is empty.
 */
import { escaparHtml, textoEmHtml } from '@/data/papel/html'
import { blocoDoTexto } from '../propostas/blocos'
import { preencherCampos } from '../propostas/campos'
import { ajusteDaImagem } from './elementosLivres'
import { formatosDoDeck } from './formatos'
import { svgDoIcone } from './icones'
import { imagemValida } from './imagens'
import { semNegrito } from './medidas'
import { resolverTema } from './temas'
import type {
  ContextoDoDeck,
  ContextoDoSlide,
  DeckDaApresentacao,
  ItemDaLista,
  LayoutDeSlide,
  RecuoDoConteudo,
  SlideDoDeck,
  ValorDoEspaco,
} from './tipos'

export interface OpcoesDoContexto
  extends Partial<Pick<ContextoDoDeck, 'dados' | 'imagens' | 'modo'>>,
    Pick<ContextoDoDeck, 'T'> {
  logo?: string | null
  corDaEmpresa?: string | null
}

export function montarContextoDoDeck(
  deck: DeckDaApresentacao,
  { dados, T, imagens = {}, modo = 'papel', logo, corDaEmpresa }: OpcoesDoContexto,
): ContextoDoDeck {
  const contexto: ContextoDoDeck = {
    deck,
    formato: deck.formato,
    tema: resolverTema(deck.tema, deck.ajustes, corDaEmpresa),
    logo: imagemValida(logo),
    imagens,
    T,
    modo,
  }
  // Set only when given, so a deck without a proposal has no `dados` key at all.
  if (dados) contexto.dados = dados
  return contexto
}

type ParaTextos = Pick<ContextoDoDeck, 'dados' | 'T'>

/**
 * Without proposal data the fields are filled from an empty set of values.
 */
const preencher = (texto: string, { dados }: ParaTextos): string => preencherCampos(texto, dados?.valores ?? {})

/**
 * Only `texto` and `bloco` spaces have plain text; every other kind gives an empty string.
 */
export function textoPuroDoEspaco(espaco: ValorDoEspaco | undefined, contexto: ParaTextos): string {
  if (espaco?.t === 'texto') return semNegrito(preencher(espaco.v, contexto))
  return espaco?.t === 'bloco' ? contexto.T.puro(espaco.id) : ''
}

export function htmlDoEspaco(espaco: ValorDoEspaco | undefined, contexto: ParaTextos): string {
  if (espaco?.t === 'texto') return textoEmHtml(preencher(espaco.v, contexto))
  if (espaco?.t !== 'bloco') return ''
  const bloco = blocoDoTexto(espaco.id)
  if (!bloco) return ''
  // A block that is not plain text is read as a list, each item converted on its own and joined
  // with line breaks, so the `<br/>` is not converted along with the text.
  return bloco.forma === 'texto'
    ? contexto.T.html(bloco.id)
    : contexto.T.lista(bloco.id)
        .map(item => textoEmHtml(item))
        .join('<br/>')
}

/**
 * Brings each form of block to the same item shape. A hidden block or an unknown id gives no
 * items, while a plain text block gives a single item with the text as its title.
 */
function itensDoBloco(id: string, { T }: ParaTextos): ItemDaLista[] {
  if (T.oculto(id)) return []
  switch (blocoDoTexto(id)?.forma) {
    case 'pares':
      return T.pares(id).map(({ titulo, texto, marca = '' }) => ({ titulo, texto, marca }))
    case 'lista':
      return T.lista(id).map(titulo => ({ titulo, texto: '' }))
    case 'texto':
      return [{ titulo: T.puro(id), texto: '' }]
    default:
      return []
  }
}

export function itensDoEspaco(espaco: ValorDoEspaco | undefined, contexto: ParaTextos): ItemDaLista[] {
  if (espaco?.t === 'blocoLista') return itensDoBloco(espaco.id, contexto)
  if (espaco?.t !== 'lista') return []
  return espaco.itens.flatMap(item => {
    const titulo = preencher(item.titulo, contexto)
    // "{{supervisor}}" numa proposta que ainda não o tem: ficaria só o cargo, de ninguém.
    if (item.titulo.trim() && !titulo.trim()) return []
    // The spread comes first so that the item's other fields survive while the three texts are
    // replaced by their filled versions. `marca` always ends up a string, empty when it was
    // absent.
    return {
      ...item,
      titulo,
      texto: preencher(item.texto, contexto),
      marca: preencher(item.marca ?? '', contexto),
    }
  })
}

const SEM_RECUO: RecuoDoConteudo = { e: 0, d: 0, t: 0, b: 0 }

/** O recuo do próprio slide vale no lugar do que a moldura pede. */
export const recuoDoSlide = ({ deck }: Pick<ContextoDoDeck, 'deck'>, slide: SlideDoDeck): RecuoDoConteudo =>
  slide.recuo ?? (slide.semMoldura ? undefined : deck.moldura?.recuo) ?? SEM_RECUO

/**
 * Characters outside this set, such as quotes, `<`, `/` and `#`, make `listaMarcada` drop the
 * whole style. A hex colour therefore cannot be passed that way; a `var(--texto2)` can.
 */
const ESTILO_SEGURO = /^[\w\-:;().,% ]*$/
const MARCA_SEGURA = /^[a-z\d]+$/

export function montarContextoDoSlide(
  contexto: ContextoDoDeck,
  slide: SlideDoDeck,
  n: number,
  total: number,
  layout: LayoutDeSlide | undefined,
): ContextoDoSlide {
  const { formato, imagens, logo } = contexto
  const { w, h, escala } = formatosDoDeck[formato]
  const recuo = recuoDoSlide(contexto, slide)
  // Insets are thousandths of the side, and the area never falls below a tenth of it. With `w` at
  // 1600, insets adding to 100 leave 1440; insets adding to 950 would leave 80 but are held at
  // 160. This also keeps the divisions by `W` and `H` below away from zero.
  const W = Math.max(w / 10, w - ((recuo.e + recuo.d) * w) / 1000)
  const H = Math.max(h / 10, h - ((recuo.t + recuo.b) * h) / 1000)
  const noEstudio = contexto.modo === 'editor'
  // A Map finds only the slide's own keys, so a key such as `constructor` does not reach the
  // object's prototype.
  const espacos = new Map(Object.entries(slide.espacos))

  const dica = (chave: string) => {
    const rotulo = layout?.espacos.find(espaco => espaco.chave === chave)?.rotulo ?? chave
    return `<span class="tk-dica">${escaparHtml(rotulo)}</span>`
  }
  // `classes` are escaped here, but `resto` goes in as it comes: callers must hand over attributes
  // already escaped or checked.
  const abrir = (marca: string, classes: readonly string[], resto = '') => {
    const lista = classes.filter(Boolean).join(' ')
    return `<${marca}${lista ? ` class="${escaparHtml(lista)}"` : ''}${resto}>`
  }
  const doEspaco = (chave: string) => ` data-espaco="${escaparHtml(chave)}"`
  const foto = (endereco: string, ajuste: string) => `<img src="${endereco}" alt="" style="${ajuste}">`
  // An address that comes back empty means there is nothing to show, whether the space is missing,
  // is of another kind or cites an image that is not loaded. `temImg` and `img` both rely on that.
  const imagemDe = (chave: string): { endereco: string; ajuste: string } => {
    const espaco = espacos.get(chave)
    if (espaco?.t === 'logo') return { endereco: logo, ajuste: ajusteDaImagem({ ajuste: 'conter' }) }
    if (espaco?.t === 'imagem') return { endereco: imagemValida(imagens[espaco.id]), ajuste: ajusteDaImagem(espaco) }
    return { endereco: '', ajuste: '' }
  }

  // `aperto` is the full area divided by the usable one: 1 without insets, 2 when half the area is
  // left. `apertoAltura` does the same for height alone.
  return {
    ...contexto,
    slide,
    n,
    total,
    W,
    H,
    aperto: (w * h) / (W * H),
    apertoAltura: h / H,
    retrato: formato === 'a4Retrato',
    e: escala,
    px: valor => Math.round(valor * escala),
    // Looks only at what is stored. A block, logo or image counts as filled even if it turns out
    // to have nothing to show; for images, ask `temImg`.
    vazio: chave => {
      const espaco = espacos.get(chave)
      if (!espaco || espaco.t === 'vazio') return true
      if (espaco.t === 'texto') return !espaco.v.trim()
      return espaco.t === 'lista' && !espaco.itens.length
    },
    // On paper an empty text leaves no element at all, so it takes no room. In the editor the
    // element always comes out, with the hint inside, so that it can be found by `data-espaco`.
    txt: (chave, classes = '', marca = 'div') => {
      const html = htmlDoEspaco(espacos.get(chave), contexto)
      const elemento = MARCA_SEGURA.test(marca) ? marca : 'div'
      if (noEstudio)
        return `${abrir(elemento, [classes, 'tk-espaco'], doEspaco(chave))}${html || dica(chave)}</${elemento}>`
      return html && `${abrir(elemento, [classes])}${html}</${elemento}>`
    },
    puro: chave => textoPuroDoEspaco(espacos.get(chave), contexto),
    lista: chave => itensDoEspaco(espacos.get(chave), contexto),
    // `html` is inserted as received, so the layout must have converted its texts already. Unlike
    // `txt`, the wrapper comes out on paper even when the list is empty.
    listaMarcada: (chave, html, classes = '', estilo = '') => {
      const escrito = estilo && ESTILO_SEGURO.test(estilo) ? ` style="${estilo}"` : ''
      return noEstudio
        ? `${abrir('div', [classes, 'tk-espaco tk-espaco-lista'], doEspaco(chave) + escrito)}${html || dica(chave)}</div>`
        : `${abrir('div', [classes], escrito)}${html}</div>`
    },
    temImg: chave => Boolean(imagemDe(chave).endereco),
    img: (chave, classes = '') => {
      const { endereco, ajuste } = imagemDe(chave)
      if (endereco) {
        const marcas = noEstudio ? doEspaco(chave) : ''
        return `${abrir('div', [classes, 'tk-img', noEstudio ? 'tk-espaco' : ''], marcas)}${foto(endereco, ajuste)}</div>`
      }
      return noEstudio
        ? `${abrir('div', [classes, 'tk-img-vazia tk-espaco'], doEspaco(chave))}${dica(chave)}</div>`
        : ''
    },
    icone: (id, classes = '', traco) =>
      id ? `${abrir('span', ['tk-ico', classes])}${svgDoIcone(id, traco)}</span>` : '',
    // An item's picture belongs to its list, not to a space of its own, so its box carries no
    // `data-espaco` and no hint.
    imgDoItem: (id, classes = '') => {
      const endereco = id ? imagemValida(imagens[id]) : ''
      if (endereco)
        return `${abrir('div', [classes, 'tk-img'])}${foto(endereco, ajusteDaImagem({ ajuste: 'cobrir' }))}</div>`
      return noEstudio ? `${abrir('div', [classes, 'tk-img-vazia'])}</div>` : ''
    },
  }
}

/*
 * Builds the HTML and CSS of a slide that joins a short text and its points with a photo beside,
 * above or behind them. render writes the photo first, then an optional veil, then the text
 * column, and the CSS depends on that order because it makes room for the photo with sibling
 * selectors. Nothing is measured on screen: classeDoTexto weighs the text by its character counts
 * and puts a ti-c class on the column, which selects one of the fixed sets of sizes in the CSS.
 * The slide's variant and page format arrive as classes on the root element, so the same column
 * markup serves nearly every case.
 */
import { textoEmHtml } from '@/data/papel/html'
import { degrausPassados } from '../apresentacao/medidas'
import type { ContextoDoSlide, LayoutDeSlide } from '../apresentacao/tipos'

const l = '.tk-l-textoEImagem'
const escuro = `${l}.tk-escuro`
const topo = `${l}.tk-v-topo`
const fundo = `${l}.tk-v-fundo`
const lado = `${l}.tk-v-lado`
/**
 * Has no layout prefix because it is only joined to another selector or placed inside :not(); used
 * alone it would match slides of other layouts.
 */
const emPe = '.tk-f-a4Retrato'

/**
 * The ti-c1 to ti-c3 rules override the base sizes above them, and ti-c0 has no rules, so it keeps
 * the base. On an upright page the lado photo becomes a strip across the top: the selector that
 * adds emPe is more specific and undoes the 44% width and the bottom anchor. Rules written with ~
 * or :has apply only when the photo or veil element exists, so a slide without one gives the whole
 * area to the text.
 */
const css = `
${l} .tk-rotulo{margin-bottom:14px}
${l} .tk-tit{margin-bottom:24px}
${l} .ti-foto{border-radius:0}
${l} .ti-col{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center}
${l} .ti-texto{font-size:28px;line-height:1.5;color:var(--texto2)}
${escuro} .ti-texto{color:rgba(255,255,255,.84)}
${l} .ti-itens{display:grid;gap:20px;margin-top:30px}
${l} .ti-item{display:flex;gap:18px;min-width:0}
${l} .ti-ico{width:32px;height:32px;margin-top:3px}
${l} .ti-itxt{min-width:0}
${l} .ti-it{font-weight:600;font-size:25px;line-height:1.35}
${l} .ti-ix{font-size:20px;line-height:1.4;color:var(--texto2)}
${escuro} .ti-ix{color:rgba(255,255,255,.76)}
${l} .ti-c1 .tk-tit{font-size:50px}
${l} .ti-c1 .ti-texto{font-size:25px}
${l} .ti-c1 .ti-itens{gap:16px;margin-top:24px}
${l} .ti-c1 .ti-it{font-size:22px}
${l} .ti-c1 .ti-ix{font-size:18px}
${l} .ti-c2 .tk-tit{font-size:42px;margin-bottom:18px}
${l} .ti-c2 .ti-texto{font-size:21px;line-height:1.45}
${l} .ti-c2 .ti-itens{gap:12px;margin-top:18px}
${l} .ti-c2 .ti-it{font-size:19px}
${l} .ti-c2 .ti-ix{font-size:16px}
${l} .ti-c3 .tk-tit{font-size:34px;margin-bottom:12px}
${l} .ti-c3 .ti-texto{font-size:17px;line-height:1.4}
${l} .ti-c3 .ti-itens{gap:8px;margin-top:12px}
${l} .ti-c3 .ti-it{font-size:16px}
${l} .ti-c3 .ti-ix{font-size:14px;line-height:1.3}
${l} .ti-c3 .ti-ico{width:24px;height:24px}
${lado} .ti-foto{position:absolute;top:0;right:0;bottom:0;width:44%}
${lado} .ti-foto~.ti-col{padding-right:calc(44% + 51px)}
${lado}:not(${emPe}):has(.ti-foto) .tk-rodape{right:calc(44% + 64px)}
${fundo}:has(.ti-veu) .tk-rodape{color:rgba(255,255,255,.7)}
${lado}${emPe} .ti-foto{left:0;bottom:auto;width:100%;height:42%}
${lado}${emPe} .ti-foto~.ti-col{padding:600px 0 0}
${topo} .ti-foto{position:absolute;top:0;left:0;right:0;height:42%}
${topo}:not(${emPe}) .ti-foto~.ti-col{flex:none;position:absolute;top:42%;left:110px;right:110px;bottom:90px}
${topo}:not(${emPe}) .ti-col{display:grid;grid-template-columns:minmax(0,40fr) minmax(0,60fr);gap:64px;align-content:center}
${topo}:not(${emPe}) .ti-itens{grid-template-columns:repeat(2,minmax(0,1fr))}
${topo}${emPe} .ti-foto~.ti-col{padding-top:600px}
${fundo} .ti-foto{position:absolute;inset:0}
${fundo} .ti-veu{position:absolute;inset:0;background:linear-gradient(90deg,rgba(8,12,20,.86),rgba(8,12,20,.5))}
${fundo} .ti-veu~.ti-col{position:relative;max-width:1000px;color:#f8fafc}
${fundo} .ti-veu~.ti-col :is(.ti-texto,.ti-ix){color:rgba(255,255,255,.84)}
${fundo} .ti-veu~.ti-col :is(.tk-rotulo,.tk-ico){color:var(--prim-escuro)}`

/** Quanto mais texto, menor a letra. */
function classeDoTexto({ puro, lista, aperto }: ContextoDoSlide): string {
  // Uses the same limit of four as pontos, so items that are not drawn do not shrink the letters.
  const itens = lista('itens').slice(0, 4)
  // Each point costs 40 beyond its characters, so even short ones count for the space they take: a
  // title of 14 and a text of 35 add 89.
  const dosItens = itens.reduce((soma, { titulo, texto }) => soma + titulo.length + texto.length + 40, 0)
  // aperto scales the whole sum. A title and text of 300 characters with two points of 89 weigh
  // 478, between the limits 360 and 550; with an aperto of 1.2 they weigh 573.6 and pass 550 as
  // well.
  const peso = (puro('titulo').length + puro('texto').length + dosItens) * aperto
  return `ti-c${degrausPassados(peso, [360, 550, 800])}`
}

function pontos({ vazio, modo, lista, listaMarcada, icone }: ContextoDoSlide): string {
  // Only in papel mode does an empty list leave no trace; in other modes listaMarcada is still
  // called, with an empty string as its content.
  if (vazio('itens') && modo === 'papel') return ''
  const html = lista('itens')
    .slice(0, 4)
    .map(({ icone: id = 'circle-check', titulo, texto }) => {
      // An empty text gives an empty string here, so the point gets no explanation element and no
      // stray margin.
      const explicacao = texto && `<div class="ti-ix">${textoEmHtml(texto)}</div>`
      return `<div class="ti-item">${icone(id, 'ti-ico')}<div class="ti-itxt"><div class="ti-it">${textoEmHtml(titulo)}</div>${explicacao}</div></div>`
    })
  return listaMarcada('itens', html.join(''), 'ti-itens')
}

/**
 * The id and the variant ids are also part of the class names in the selectors above, and the
 * limit of 4 is repeated in both slice calls; change them together.
 */
export const textoEImagem: LayoutDeSlide = {
  id: 'textoEImagem',
  nome: 'Texto e foto',
  grupo: 'Conteúdo',
  descricao: 'Um texto curto ao lado de uma foto, com até 4 pontos.',
  variantes: [
    { id: 'lado', nome: 'Foto ao lado' },
    { id: 'topo', nome: 'Foto no alto' },
    { id: 'fundo', nome: 'Foto de fundo' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'texto', rotulo: 'Texto', tipo: 'texto' },
    { chave: 'itens', rotulo: 'Pontos', tipo: 'lista', max: 4 },
    { chave: 'imagem', rotulo: 'Foto', tipo: 'imagem' },
  ],
  // A function, so each call hands out a fresh object that can be edited without touching another
  // slide's example.
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'A central' },
    titulo: { t: 'texto', v: 'Alguém acordado às 3 da manhã' },
    texto: {
      t: 'texto',
      v: 'A central acompanha os postos a noite inteira e liga quando uma ronda atrasa **10 minutos**.',
    },
    itens: {
      t: 'lista',
      itens: [
        { icone: 'phone-call', titulo: 'Um telefone só', texto: 'Quem atende já sabe qual é o posto.' },
        { icone: 'route', titulo: 'Apoio a caminho', texto: 'O supervisor da noite sai com a ocorrência aberta.' },
      ],
    },
  }),
  css,
  render(contexto) {
    const { slide, txt, img, temImg } = contexto
    const { variante } = slide
    const cabecalho = txt('rotulo', 'tk-rotulo') + txt('titulo', 'tk-tit', 'h2')
    const conteudo = txt('texto', 'ti-texto') + pontos(contexto)
    // Only topo needs two wrappers: on a landscape page its column is a grid of 40fr and 60fr,
    // with the heading in the first cell and the text with its points in the second. The other
    // variants stack the pieces directly in the flex column.
    const dentro =
      variante === 'topo'
        ? `<div class="ti-cab">${cabecalho}</div><div class="ti-lado">${conteudo}</div>`
        : cabecalho + conteudo
    // The veil depends on a photo being there, because the light text colours of this variant are
    // tied to the veil. Without a photo the text keeps its usual colours.
    const veu = variante === 'fundo' && temImg('imagem') ? '<div class="ti-veu"></div>' : ''
    // Photo, veil and column must stay in this order: later positioned elements paint over earlier
    // ones, and the ~ selectors only look at siblings that come after.
    return `${img('imagem', 'ti-foto')}${veu}<div class="ti-col ${classeDoTexto(contexto)}">${dentro}</div>`
  },
}

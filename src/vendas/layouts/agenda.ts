/*
 * Draws a numbered list of points as an HTML string, together with the CSS that the string depends
 * on. The render method takes at most eight points, turns each into a row and gives the list size
 * classes that follow from the number of points and the length of their text. The variants share
 * the same rows; they differ in the wrapper around them, the inline grid style and the rules
 * picked by the variant class.
 */
import { textoEmHtml } from '@/data/papel/html'
import { numeroDoPasso } from '../apresentacao/medidas'
import type { ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'

const l = '.tk-l-agenda'
const escuro = `${l}.tk-escuro`

/**
 * The order of the rules matters: .ag-q6, .ag-q7 and .ag-denso have equal specificity, so the
 * later block wins where two set the same property. A list of seven points keeps the 30px number
 * from .ag-q6, because .ag-q7 does not set one.
 */
const css = `
${l} .tk-rotulo{margin-bottom:14px}
${l} .ag-lista{flex:1;min-height:0;display:grid;align-content:center;row-gap:26px;column-gap:72px}
${l} .ag-item{display:flex;gap:30px;align-items:baseline;min-width:0;padding-bottom:26px;border-bottom:1px solid var(--borda)}
${escuro} .ag-item{border-color:rgba(255,255,255,.16)}
${l} .ag-n{flex-shrink:0;width:64px;font-size:38px}
${l} .ag-txt{min-width:0}
${l} .ag-t{font-family:var(--f-tit);font-weight:700;font-size:30px;line-height:1.25}
${l} .ag-x{font-size:21px;line-height:1.4;color:var(--texto2);margin-top:4px}
${escuro} .ag-x{color:rgba(255,255,255,.76)}
${l} .ag-q6{row-gap:16px}
${l} .ag-q6 .ag-item{padding-bottom:16px}
${l} .ag-q6 .ag-n{font-size:30px}
${l} .ag-q6 .ag-t{font-size:25px}
${l} .ag-q6 .ag-x{font-size:18px}
${l} .ag-q7{row-gap:11px}
${l} .ag-q7 .ag-item{padding-bottom:11px}
${l} .ag-q7 .ag-t{font-size:22px}
${l} .ag-q7 .ag-x{font-size:16px;line-height:1.3}
${l} .ag-denso{row-gap:9px}
${l} .ag-denso .ag-item{padding-bottom:9px}
${l} .ag-denso .ag-n{font-size:24px}
${l} .ag-denso .ag-t{font-size:20px}
${l} .ag-denso .ag-x{font-size:15px;line-height:1.25}
${l}.tk-v-duasColunas:not(.tk-f-a4Retrato) .ag-lista{grid-auto-flow:column;grid-auto-columns:minmax(0,1fr);row-gap:30px}
${l}.tk-v-coluna:not(.tk-f-a4Retrato) .ag-corpo{flex:1;min-height:0;display:grid;grid-template-columns:minmax(0,36fr) minmax(0,64fr);gap:72px}
${l}.tk-v-coluna.tk-f-a4Retrato .ag-corpo{flex:1;min-height:0;display:flex;flex-direction:column}
${l}.tk-v-coluna:not(.tk-f-a4Retrato) .ag-cab{display:flex;flex-direction:column;justify-content:center}`

/** Com muitos pontos, ou pontos compridos, a letra diminui. */
function classesDaLista(itens: readonly ItemDaLista[]): string {
  const classes = ['ag-lista']
  if (itens.length >= 7) classes.push('ag-q7')
  // Length of text counts only from six points on; a shorter list keeps the full size however long
  // its points are.
  if (itens.length >= 6) {
    classes.push('ag-q6')
    // Average per point, with title characters counted at half. Six points with 20-character
    // titles and 65-character texts give 65 + 10 = 75, which is above 70, so the list becomes
    // dense.
    const peso = itens.reduce((soma, { titulo, texto }) => soma + texto.length + titulo.length / 2, 0) / itens.length
    if (peso > 70) classes.push('ag-denso')
  }
  return classes.join(' ')
}

export const agenda: LayoutDeSlide = {
  id: 'agenda',
  nome: 'Roteiro',
  grupo: 'Abertura',
  descricao: 'Até 8 pontos numerados do que a apresentação vai mostrar.',
  variantes: [
    { id: 'lista', nome: 'Em lista' },
    { id: 'duasColunas', nome: 'Duas colunas' },
    { id: 'coluna', nome: 'Título ao lado' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'itens', rotulo: 'Pontos', tipo: 'lista', min: 2, max: 8 },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Nesta conversa' },
    titulo: { t: 'texto', v: 'Quatro perguntas, quatro respostas' },
    itens: {
      t: 'lista',
      itens: [
        { titulo: 'Quem fica em cada posto', texto: 'Função, escala e turno.' },
        { titulo: 'Quem responde por eles', texto: 'O supervisor e a central, com telefone.' },
        { titulo: 'Como vocês acompanham', texto: 'Ponto, rondas e ocorrências no portal.' },
        { titulo: 'Quanto custa, e do que é feito', texto: 'O valor mensal aberto, linha a linha.' },
      ],
    },
  }),
  css,
  render({ slide: { variante }, retrato, txt, lista, listaMarcada }) {
    const itens = lista('itens').slice(0, 8)
    const html = itens.map(({ titulo, texto }, i) => {
      // An empty texto makes this an empty string, so no blank box is printed under the title.
      const explicacao = texto && `<div class="ag-x">${textoEmHtml(texto)}</div>`
      return `<div class="ag-item"><span class="tk-num ag-n">${numeroDoPasso(i)}</span><div class="ag-txt"><div class="ag-t">${textoEmHtml(titulo)}</div>${explicacao}</div></div>`
    })
    // Seven points give four rows: the grid fills downwards, so points 1 to 4 stand on the left
    // and 5 to 7 on the right. The minimum of 1 keeps repeat(0), which is invalid CSS, out of an
    // empty list.
    const linhas = Math.max(1, Math.ceil(itens.length / 2))
    // The CSS turns on column flow only outside a4Retrato, so the row template has to be left out
    // there as well.
    const emColunas = variante === 'duasColunas' && !retrato
    const estilo = emColunas ? `grid-template-rows:repeat(${linhas},auto)` : ''
    const pontos = listaMarcada('itens', html.join(''), classesDaLista(itens), estilo)
    const cabecalho = txt('rotulo', 'tk-rotulo') + txt('titulo', 'tk-tit', 'h2')
    return variante === 'coluna'
      ? `<div class="ag-corpo"><div class="ag-cab">${cabecalho}</div>${pontos}</div>`
      : cabecalho + pontos
  },
}

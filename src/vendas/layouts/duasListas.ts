/*
 * Renders two lists side by side, stacked in portrait, from the same pair of fields with suffix A
 * or B. The amount of text yields a density class from dc-d0 to dc-d3 that sets the type size for
 * both columns at once, so they stay alike. The variant changes the marks beside the items, the
 * colours and whether an arrow stands between the columns. Each column is built by the same
 * function, and render joins them in the order the CSS grid expects.
 */
import { textoEmHtml } from '@/data/papel/html'
import { degrausPassados } from '../apresentacao/medidas'
import type { ContextoDoSlide, ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'

const l = '.tk-l-duasListas'
const escuro = `${l}.tk-escuro`
const incluso = `${l}.tk-v-inclusoNao`
const antes = `${l}.tk-v-antesDepois`

/**
 * The portrait rule for dc-corpo has the same specificity as the antesDepois rule with three
 * tracks, so it wins by coming later. Moved above it, a portrait page would keep the columns side
 * by side. There is no dc-d0 rule: that step uses the base sizes.
 */
const css = `
${l} .tk-rotulo{margin-bottom:14px}
${l} .dc-corpo{flex:1;min-height:0;display:grid;grid-template-columns:repeat(2,minmax(0,1fr));gap:64px;align-content:center}
${l} .dc-col{min-width:0}
${l} .dc-ct{font-size:32px;padding-bottom:16px;margin-bottom:20px;border-bottom:3px solid var(--prim)}
${escuro} .dc-ct{border-color:var(--prim-escuro)}
${l} .dc-lista{display:grid;gap:16px}
${l} .dc-item{display:flex;gap:16px;min-width:0}
${l} .dc-itxt{min-width:0}
${l} .dc-it{font-size:25px;line-height:1.35}
${l} .dc-ix{font-size:20px;line-height:1.4;color:var(--texto2)}
${escuro} .dc-ix{color:rgba(255,255,255,.76)}
${l} .dc-ponto{flex-shrink:0;width:10px;height:10px;margin-top:12px;border-radius:50%;background:var(--prim)}
${escuro} .dc-ponto{background:var(--prim-escuro)}
${l} .dc-sinal{width:30px;height:30px;margin-top:2px;padding:6px;border-radius:50%}
${l} .dc-sim{background:var(--prim);color:var(--sobre-prim)}
${escuro} .dc-sim{background:var(--prim-escuro);color:var(--escuro)}
${l} .dc-nao{background:var(--borda);color:var(--texto2)}
${escuro} .dc-nao{background:rgba(255,255,255,.16);color:#f8fafc}
${incluso} .dc-colB .dc-ct{border-color:var(--borda)}
${antes} .dc-corpo{grid-template-columns:minmax(0,1fr) 56px minmax(0,1fr);gap:36px;align-items:center}
${antes} .dc-col{align-self:stretch;padding:34px;background:var(--sup);border-radius:var(--raio)}
${antes}.tk-escuro .dc-col{background:rgba(255,255,255,.07)}
${antes} .dc-colA .dc-ct{border-color:var(--borda);color:var(--texto2)}
${antes}.tk-escuro .dc-colA .dc-ct{color:rgba(255,255,255,.76)}
${antes} .dc-seta{width:56px;height:56px}
${l}.tk-f-a4Retrato .dc-corpo{grid-template-columns:minmax(0,1fr);gap:44px}
${antes}.tk-f-a4Retrato .dc-seta{transform:rotate(90deg);justify-self:center}
${l} .dc-d1 .dc-it{font-size:22px}
${l} .dc-d1 .dc-ix{font-size:18px}
${l} .dc-d1 .dc-lista{gap:12px}
${l} .dc-d2 .dc-it{font-size:18px}
${l} .dc-d2 .dc-ix{font-size:15px}
${l} .dc-d2 .dc-lista{gap:8px}
${l} .dc-d2 .dc-ct{font-size:26px;padding-bottom:10px;margin-bottom:12px}
${l} .dc-d3 .dc-it{font-size:15px}
${l} .dc-d3 .dc-ix{font-size:13px;line-height:1.3}
${l} .dc-d3 .dc-lista{gap:5px}
${l} .dc-d3 .dc-ct{font-size:22px;padding-bottom:6px;margin-bottom:8px}`

type Lado = 'A' | 'B'

/**
 * Cuts at seven, the max declared for both fields. The weight and the rendering both read the
 * items through here, so text that is not shown does not shrink the type.
 */
const itensDoLado = ({ lista }: ContextoDoSlide, lado: Lado): ItemDaLista[] => lista(`itens${lado}`).slice(0, 7)

/** Pelo lado mais cheio: na folha em pé, os dois, que ficam um sobre o outro. */
function classeDaDensidade(contexto: ContextoDoSlide): string {
  // Each item counts its characters plus a flat 36, so many short items still weigh something.
  // Seven items of 50 characters give 7 * 86 = 602.
  const pesos = (['A', 'B'] as const).map(lado =>
    itensDoLado(contexto, lado).reduce((soma, { titulo, texto }) => soma + titulo.length + texto.length + 36, 0),
  )
  // Side by side, the heavier column decides alone. Stacked in portrait, both add up, but lines
  // are wider, hence the 0.45: two sides of 602 weigh 541.8 together.
  const peso = contexto.retrato ? (pesos[0]! + pesos[1]!) * 0.45 : Math.max(...pesos)
  // The weight is multiplied by aperto before it meets the limits, so a higher aperto reaches the
  // smaller type sooner. With aperto at 1, a weight of 602 has passed 400 but not 620 and gives
  // dc-d1.
  return `dc-corpo dc-d${degrausPassados(peso * contexto.aperto, [400, 620, 1000])}`
}

function marcaDoItem({ slide, icone }: ContextoDoSlide, lado: Lado): string {
  // Check and cross depend on the side, not on the item: list A is what is included, list B what
  // is not. The other variants use the same dot on both sides.
  if (slide.variante !== 'inclusoNao') return '<span class="dc-ponto"></span>'
  return lado === 'A' ? icone('check', 'dc-sinal dc-sim', 3) : icone('x', 'dc-sinal dc-nao', 3)
}

function coluna(contexto: ContextoDoSlide, lado: Lado): string {
  // The mark is the same for the whole column, so it is built once and repeated in each item.
  const marca = marcaDoItem(contexto, lado)
  const itens = itensDoLado(contexto, lado).map(({ titulo, texto }) => {
    // An empty text stays an empty string, so no blank line is added under the title. The sample
    // items rely on this.
    const detalhe = texto && `<div class="dc-ix">${textoEmHtml(texto)}</div>`
    return `<li class="dc-item">${marca}<div class="dc-itxt"><div class="dc-it">${textoEmHtml(titulo)}</div>${detalhe}</div></li>`
  })
  // With no items the list markup is empty, not a bare ul, and it is still handed to listaMarcada
  // under its field key. That key and the title key are put together from the side, so they must
  // match the names in espacos.
  const lista = itens.length ? `<ul class="dc-lista">${itens.join('')}</ul>` : ''
  const caixa = contexto.listaMarcada(`itens${lado}`, lista, 'dc-caixa')
  return `<div class="dc-col dc-col${lado}">${contexto.txt(`titulo${lado}`, 'dc-ct', 'h3')}${caixa}</div>`
}

export const duasListas: LayoutDeSlide = {
  id: 'duasListas',
  nome: 'Duas listas',
  grupo: 'Conteúdo',
  descricao: 'Duas listas lado a lado: incluso e não incluso, antes e depois, ou só duas colunas.',
  variantes: [
    { id: 'colunas', nome: 'Duas colunas' },
    { id: 'inclusoNao', nome: 'Incluso e não incluso' },
    { id: 'antesDepois', nome: 'Antes e depois' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'tituloA', rotulo: 'Título da 1ª lista', tipo: 'texto', curto: true },
    { chave: 'itensA', rotulo: '1ª lista', tipo: 'lista', max: 7 },
    { chave: 'tituloB', rotulo: 'Título da 2ª lista', tipo: 'texto', curto: true },
    { chave: 'itensB', rotulo: '2ª lista', tipo: 'lista', max: 7 },
  ],
  exemplo: () => ({
    titulo: { t: 'texto', v: 'Quem cuida de quê' },
    tituloA: { t: 'texto', v: 'Fica conosco' },
    itensA: {
      t: 'lista',
      itens: [
        { titulo: 'Escala, folgas e substituições', texto: '' },
        { titulo: 'Uniforme, rádio e lanterna', texto: '' },
        { titulo: 'Relatório no dia {{dia.relatorio}} de cada mês', texto: '' },
      ],
    },
    tituloB: { t: 'texto', v: 'Fica com vocês' },
    itensB: {
      t: 'lista',
      itens: [
        { titulo: 'Guarita com banheiro e energia', texto: '' },
        { titulo: 'Lista de moradores e prestadores', texto: '' },
        { titulo: 'Manutenção do portão e das câmeras', texto: '' },
      ],
    },
  }),
  css,
  render(contexto) {
    const { slide, txt, icone } = contexto
    // The arrow has to be the middle child of the grid: antesDepois defines three tracks, with
    // 56px for it in the centre. In the other variants it is an empty string, which leaves two
    // children for two tracks. In portrait the stylesheet turns it to point down.
    const seta = slide.variante === 'antesDepois' ? icone('arrow-right', 'dc-seta', 2.5) : ''
    const cabecalho = txt('rotulo', 'tk-rotulo') + txt('titulo', 'tk-tit', 'h2')
    return `${cabecalho}<div class="${classeDaDensidade(contexto)}">${coluna(contexto, 'A')}${seta}${coluna(contexto, 'B')}</div>`
  },
}

/*
 * Shows how many people each post requested by schedule needs, and why, as cards or as list rows.
 * The posts come from the proposal data; with no proposal or no such post, the slide shows a
 * notice instead. Before the HTML is assembled, the code estimates the height of header, body and
 * closing sentence at each density step, takes a step that fits, and works out a shrink factor for
 * the body. The same table of sizes feeds both the estimate and the CSS variables, so the
 * stylesheet's fixed numbers and the arithmetic must change together.
 */
import { fatiar } from '@/data/empresa/fatiar'
import { escaparHtml } from '@/data/papel/html'
import { inteiroPositivo } from '@/data/texto/numeros'
import {
  alturaPorCaracteres,
  caixaDosDados,
  encolhido,
  escalaQueCabe,
  primeiroDegrauQueCabe,
} from '../apresentacao/medidas'
import {
  alturaDoCabecalhoDeDados,
  avisoSemDados,
  type ClasseDoTitulo,
  classeDoTitulo,
  estiloDosDados,
} from '../apresentacao/pecasDosDados'
import type { ContextoDoSlide, LayoutDeSlide } from '../apresentacao/tipos'
import { estiloDosDegraus } from './degraus'
import { colunasIguais } from './grade'

const l = '.tk-l-dimensionamento'
const escuro = `${l}.tk-escuro`
const emPe = '.tk-f-a4Retrato'

/**
 * Ordered from roomiest to tightest, and the position is the number in the class dm-d0 to dm-d3.
 * Each key becomes a CSS variable of the same name, so renaming one breaks the var() that reads
 * it. In the last step colN rises from 110 to 130, because there the number and its unit stand
 * side by side instead of stacked. The dm-d3 rules in the stylesheet are tied to this table having
 * four steps.
 */
const DENSIDADES_DO_DIMENSIONAMENTO = [
  {
    num: 84,
    cargo: 28,
    tx: 21,
    lh: 1.5,
    pad: 32,
    padH: 34,
    gIn: 12,
    grade: 26,
    lin: 24,
    colN: 200,
    gapN: 44,
    corpo: 60,
    frase: 27,
  },
  {
    num: 64,
    cargo: 24,
    tx: 18,
    lh: 1.45,
    pad: 24,
    padH: 26,
    gIn: 8,
    grade: 20,
    lin: 14,
    colN: 150,
    gapN: 34,
    corpo: 60,
    frase: 27,
  },
  {
    num: 48,
    cargo: 20,
    tx: 15.5,
    lh: 1.4,
    pad: 18,
    padH: 20,
    gIn: 6,
    grade: 14,
    lin: 9,
    colN: 110,
    gapN: 26,
    corpo: 32,
    frase: 21,
  },
  {
    num: 38,
    cargo: 17,
    tx: 13.5,
    lh: 1.35,
    pad: 14,
    padH: 16,
    gIn: 4,
    grade: 10,
    lin: 6,
    colN: 130,
    gapN: 20,
    corpo: 16,
    frase: 21,
  },
]

/**
 * lh is passed as unitless, so step 0 yields --lh:1.5 and not 1.5px, which would collapse the
 * lines. The other values get px.
 */
const css = `${estiloDosDados('dimensionamento')}
${estiloDosDegraus(`${l} .dm-d`, DENSIDADES_DO_DIMENSIONAMENTO, ['lh'])}
${l} .tk-rotulo{margin-bottom:14px}
${l} .tk-tit{margin-bottom:14px}
${l} :is(.dm-leg,.dm-texto,.dm-un){color:var(--texto2)}
${escuro} :is(.dm-leg,.dm-texto,.dm-un){color:rgba(255,255,255,.8)}
${l} .dm-leg{font-size:25px;line-height:1.4;margin-bottom:8px}
${l} .dm-corpo{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center}
${l} .dm-n{display:flex;align-items:baseline;gap:12px}
${l} .dm-n .tk-num{font-size:var(--num);line-height:1.05}
${l} .dm-un{font-size:calc(var(--num)*.27);line-height:1.2}
${l} .dm-cargo{font-family:var(--f-tit);font-weight:700;font-size:var(--cargo);line-height:1.2}
${l} .dm-texto{font-size:var(--tx);line-height:var(--lh)}
${l} .dm-grade{display:grid;gap:var(--grade)}
${l} .dm-card{min-width:0;display:flex;flex-direction:column;gap:var(--gIn);padding:var(--pad) var(--padH);background:var(--sup);border:1px solid var(--borda);border-radius:var(--raio)}
${escuro} .dm-card{background:rgba(255,255,255,.07);border-color:rgba(255,255,255,.16)}
${l} .dm-linha{display:grid;grid-template-columns:var(--colN) minmax(0,1fr);gap:var(--gapN);align-items:center;padding:var(--lin) 0;border-bottom:1px solid var(--borda)}
${l} .dm-linha:last-child{border-bottom:0}
${escuro} .dm-linha{border-color:rgba(255,255,255,.18)}
${l} .dm-linha .dm-n{flex-direction:column;gap:0}
${l}:not(${emPe}) .dm-d3 .dm-lista{display:grid;grid-template-columns:repeat(2,minmax(0,1fr));column-gap:40px}
${l} .dm-d3 .dm-linha .dm-n{flex-direction:row;gap:8px}
${l} .dm-d3 .dm-linha .dm-texto{display:-webkit-box;-webkit-line-clamp:2;-webkit-box-orient:vertical;overflow:hidden}
${l}:not(${emPe}) .dm-q1 .dm-card{display:grid;grid-template-columns:auto minmax(0,1fr);gap:112px;align-items:center;padding:56px}
${l} .dm-q1 .dm-n .tk-num{font-size:150px}
${l} .dm-q1 .dm-cargo{font-size:36px}
${l} .dm-q1 .dm-texto{font-size:27px}
${l} .dm-frase{font-size:var(--frase);line-height:1.35;font-weight:600;max-width:1150px;border-left:5px solid var(--prim);padding-left:24px}
${escuro} .dm-frase{border-color:var(--prim-escuro)}`

export interface PostoPorHorario {
  cargo: string
  pessoas: number
  texto: string
}

/** Os postos pedidos por horário, em que a conta das pessoas é nossa; nulo sem proposta. */
export function postosPorHorario({ dados }: Pick<ContextoDoSlide, 'dados'>): PostoPorHorario[] | null {
  // Null means there is no proposal, while an empty array means a proposal without posts by
  // schedule; render words its notice differently for each. Lines whose dimensionamento is blank
  // or only spaces are dropped.
  if (!dados) return null
  return dados.r.linhas
    .filter(({ dimensionamento }) => dimensionamento?.trim())
    .map(({ cargo, quantidade, dimensionamento }) => ({
      cargo: String(cargo ?? ''),
      pessoas: inteiroPositivo(quantidade),
      texto: dimensionamento,
    }))
}

/**
 * Landscape gives up to three posts one row, four a 2 by 2 block, five or six three columns, and
 * seven or more four columns. Portrait stays in one column up to three posts, then uses two. The
 * estimate and the rendered grid both call this, so they agree on the rows.
 */
function colunasDoDimensionamento(quantos: number, retrato: boolean): number {
  if (retrato) return quantos > 3 ? 2 : 1
  if (quantos <= 3) return quantos
  return quantos === 4 ? 2 : quantos <= 6 ? 3 : 4
}

/** O degrau dos tamanhos e, se nem o último basta para tantos postos, quanto encolhe o corpo inteiro. */
function densidadeDoDimensionamento(
  contexto: ContextoDoSlide,
  postos: readonly PostoPorHorario[],
  classe: ClasseDoTitulo,
): { degrau: number; escala: number } {
  const { slide, retrato, puro } = contexto
  const { largura, altura } = caixaDosDados(contexto)
  const cabecalho =
    alturaDoCabecalhoDeDados(contexto, largura, classe) -
    8 +
    alturaPorCaracteres(puro('legenda').length, 25, largura, 1.4)

  // Splits the height into the body, which may shrink, and the rest, which keeps its size. A
  // shrunken body is laid out on a wider area first: with a width of 1000 and a scale of 0.8 the
  // text wraps at 1250, so fewer lines are counted.
  const alturasNoDegrau = (degrau: number, escala = 1): { corpo: number; resto: number } => {
    const d = DENSIDADES_DO_DIMENSIONAMENTO[degrau]!
    // The 29 is the 5px border plus the 24px left padding of dm-frase, and 1150 is its max-width.
    const frase = alturaPorCaracteres(puro('frase').length, d.frase, Math.min(1150, largura) - 29, 1.35)
    const escrito = ({ cargo, texto }: PostoPorHorario, area: number, fator = 1) =>
      alturaPorCaracteres(cargo.length, d.cargo * fator, area, 1.2) +
      alturaPorCaracteres(texto.length, d.tx * fator, area, d.lh)
    const maior = (linha: readonly PostoPorHorario[], altura: (posto: PostoPorHorario) => number) =>
      Math.max(...linha.map(altura))

    const doCorpo = largura / escala
    const corpo = (): number => {
      const [unico, ...outros] = postos
      // A lone post at step 0 gets the enlarged dm-q1 styles, so it needs its own sum. The factor
      // 1.27 takes the table's 28 and 21 to about 35.6 and 26.7, near the 36px and 27px set in the
      // stylesheet. At tighter steps a lone post is measured like the others.
      if (unico && !outros.length && degrau === 0)
        return retrato
          ? 277 + escrito(unico, doCorpo - 88, 1.27)
          : Math.max(195, escrito(unico, doCorpo - 374, 1.27)) + 96
      if (slide.variante === 'lista') {
        const ultimo = degrau === DENSIDADES_DO_DIMENSIONAMENTO.length - 1
        // Mirrors the stylesheet, where dm-d3 puts the list in two columns unless the page is
        // portrait.
        const porLinha = ultimo && !retrato ? 2 : 1
        const area = (porLinha > 1 ? doCorpo / 2 - 40 : doCorpo) - d.colN - d.gapN
        const daLinha = (posto: PostoPorHorario) => {
          const texto = escrito(posto, area)
          // In the last step the CSS cuts the explanation to two lines, so longer text adds no
          // height. The cap is two lines of cargo plus two of text: 17 * 2.4 + 13.5 * 1.35 * 2 =
          // 77.25. With the 6 of slack, the padding of 2 * 6 and the 1px border, a row at the cap
          // counts 96.25px. In the earlier steps 26 is added to the number for the unit below it.
          const cortado = ultimo ? Math.min(texto, d.cargo * 2.4 + d.tx * d.lh * 2) : texto
          return Math.max(d.num * 1.05 + (ultimo ? 0 : 26), cortado + 6)
        }
        return fatiar(postos, porLinha).reduce((soma, linha) => soma + maior(linha, daLinha) + 2 * d.lin + 1, 0)
      }
      const colunas = colunasDoDimensionamento(postos.length, retrato)
      // Text width inside one card: with 1000px, three columns and step 0, (1000 - 2 * 26) / 3 - 2
      // * 34 = 248.
      const area = (doCorpo - (colunas - 1) * d.grade) / colunas - 2 * d.padH
      // The tallest text in a row sets that row's height. Starting at -d.grade cancels the gap
      // added after the last row, so three rows count two gaps.
      return fatiar(postos, colunas).reduce(
        (soma, linha) =>
          soma + 2 * d.pad + d.num * 1.05 + d.gIn + maior(linha, posto => escrito(posto, area)) + d.grade,
        -d.grade,
      )
    }
    return { corpo: corpo(), resto: cabecalho + d.corpo + frase }
  }
  const degrau = primeiroDegrauQueCabe(
    DENSIDADES_DO_DIMENSIONAMENTO.length,
    candidato => {
      const { corpo, resto } = alturasNoDegrau(candidato)
      return corpo + resto
    },
    altura - 24,
  )
  // The same 24px margin is held back here as in the choice of step. Header and closing sentence
  // are subtracted at full size because render keeps them outside the shrunken block.
  const disponivel = altura - 24 - alturasNoDegrau(degrau).resto
  return { degrau, escala: escalaQueCabe(escala => alturasNoDegrau(degrau, escala).corpo, disponivel) }
}

export const dimensionamento: LayoutDeSlide = {
  id: 'dimensionamento',
  nome: 'Por que tantas pessoas',
  grupo: 'Dados da proposta',
  descricao: 'A conta de cada posto pedido por horário: quantas pessoas ele exige, e por quê.',
  variantes: [
    { id: 'cartoes', nome: 'Em cartões' },
    { id: 'lista', nome: 'Em lista' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'legenda', rotulo: 'Frase abaixo do título', tipo: 'texto' },
    { chave: 'frase', rotulo: 'Frase de fechamento', tipo: 'texto' },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'A conta das pessoas' },
    titulo: { t: 'texto', v: 'Quanta gente o posto exige' },
    legenda: { t: 'texto', v: 'Folga, férias e falta entram na conta: o posto não fica vazio em nenhuma delas.' },
  }),
  css,
  render(contexto) {
    const { slide, retrato, txt, puro } = contexto
    const classe = classeDoTitulo(puro('titulo'))
    const cabecalho = txt('rotulo', 'tk-rotulo') + txt('titulo', 'tk-tit', 'h2') + txt('legenda', 'dm-leg')
    const postos = postosPorHorario(contexto)
    // Covers both null and the empty array, so the code below can count on at least one post; with
    // zero, the column count would be zero too.
    if (!postos?.length) {
      const aviso = postos
        ? 'Nenhum posto desta proposta foi pedido por horário.'
        : 'A conta de cada posto pedido por horário entra aqui: função, pessoas e por quê.'
      return `<div class="dc-raiz ${classe}">${cabecalho}${avisoSemDados(aviso)}</div>`
    }
    const emLista = slide.variante === 'lista'
    const html = postos.map(({ cargo, pessoas, texto }) => {
      const numero = `<div class="dm-n"><span class="tk-num">${pessoas}</span><span class="dm-un">${pessoas === 1 ? 'pessoa' : 'pessoas'}</span></div>`
      // Role and explanation come from the proposal data and go straight into markup, so they are
      // escaped here.
      const escrito = `<div><div class="dm-cargo">${escaparHtml(cargo)}</div><div class="dm-texto">${escaparHtml(texto)}</div></div>`
      return `<div class="${emLista ? 'dm-linha' : 'dm-card'}">${numero}${escrito}</div>`
    })
    const colunas = colunasIguais(colunasDoDimensionamento(postos.length, retrato))
    const corpo = emLista
      ? `<div class="dm-lista">${html.join('')}</div>`
      : `<div class="dm-grade" style="${colunas}">${html.join('')}</div>`
    const { degrau, escala } = densidadeDoDimensionamento(contexto, postos, classe)
    // dm-q1 must appear only at step 0, where the estimate allowed for the enlarged lone post.
    // From step 1 on the class is dm-q9 whatever the count, which keeps those rules from
    // overriding the smaller sizes.
    const quantos = degrau ? 9 : Math.min(9, postos.length)
    return `<div class="dc-raiz ${classe} dm-q${quantos} dm-d${degrau}">${cabecalho}${encolhido(`<div class="dm-corpo">${corpo}</div>`, escala)}${txt('frase', 'dm-frase')}</div>`
  },
}

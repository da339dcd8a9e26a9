/*
 * Turns the measured indicators of a proposal into up to three facts and draws them as cards or as
 * rows, with the measuring period below. Indicators that are absent produce no fact, and the
 * column count and number size follow from how many facts remain. With a proposal but no facts the
 * layout declares itself unavailable; with no proposal at all it stays available and render shows
 * a placeholder notice instead. The widths that render calculates repeat measures from the CSS, so
 * the two must change together.
 */
import { MESES_CURTOS } from '@/data/calendario/textos'
import { escaparHtml } from '@/data/papel/html'
import { formatarPercentual } from '@/data/texto/numeros'
import { caixaDoConteudo, tamanhoComumDosNumeros } from '../apresentacao/medidas'
import { avisoSemDados, classeDoTitulo, estiloDosDados } from '../apresentacao/pecasDosDados'
import type { ContextoDoDeck, LayoutDeSlide } from '../apresentacao/tipos'
import type { IndicadoresMedidos } from '../propostas/tipos'
import { colunasIguais } from './grade'

const l = '.tk-l-provaReal'
const escuro = `${l}.tk-escuro`

/**
 * Render relies on three measures here: the 28px gap of pv-corpo, the 36px side padding plus 1px
 * border of a card, and the 360px middle column of the rows. Since pv-num does not wrap, a number
 * sized for a wider box would spill out.
 */
const css = `${estiloDosDados('provaReal')}
${l} .tk-rotulo{margin-bottom:14px}
${l} .pv-corpo{flex:1;min-height:0;display:grid;gap:28px;align-content:center}
${l} .pv-fato{min-width:0;display:flex;flex-direction:column;gap:14px}
${l} .pv-ico{align-self:flex-start;width:52px;height:52px}
${l} .pv-num{white-space:nowrap}
${l} .pv-frase{font-family:var(--f-tit);font-weight:700;font-size:28px;line-height:1.25}
${l} .pv-base{font-size:19px;line-height:1.4;color:var(--texto2)}
${escuro} .pv-base{color:rgba(255,255,255,.74)}
${l} .pv-periodo{font-size:20px;line-height:1.4;color:var(--texto2);padding-top:20px}
${escuro} .pv-periodo{color:rgba(255,255,255,.74)}
${l}.tk-v-cartoes .pv-fato{padding:40px 36px;background:var(--sup);border:1px solid var(--borda);border-radius:var(--raio)}
${escuro}.tk-v-cartoes .pv-fato{background:rgba(255,255,255,.07);border-color:rgba(255,255,255,.14)}
${l}.tk-v-linhas .pv-corpo{gap:0}
${l}.tk-v-linhas .pv-fato{display:grid;grid-template-columns:52px 360px minmax(0,1fr);column-gap:36px;row-gap:0;align-items:center;padding:22px 0;border-bottom:1px solid var(--borda)}
${l}.tk-v-linhas .pv-fato:last-child{border-bottom:0}
${l}.tk-v-linhas .pv-ico{align-self:center}
${escuro}.tk-v-linhas .pv-fato{border-color:rgba(255,255,255,.16)}`

/**
 * Holds text ready to draw, except icone, which is an icon name that render passes on to the icon
 * function.
 */
export interface FatoMedido {
  icone: string
  valor: string
  frase: string
  base: string
}

/**
 * Rounds before grouping, so 1234 becomes 1.234 and no decimals appear.
 */
const inteiroComMilhar = (numero: number): string => Math.round(numero).toLocaleString('pt-BR')
const percentualComUmaCasa = (pct: number): string => formatarPercentual(pct, 1)

/** "2026-05…" → "maio/2026". */
export function mesDoPeriodo(texto: string): string {
  // Reading just positions 5 and 6 lets a full date work like a year and month: 2026-07-31 gives
  // 7, index 6. Month 00 gives index -1, finds nothing, and the text comes back unchanged.
  const mes = MESES_CURTOS[Number(texto.slice(5, 7)) - 1]
  if (!mes) return texto
  // The short form of May is spelled out as maio, with no dot; the others take one, as in
  // jul./2026.
  return `${mes === 'mai' ? 'maio' : `${mes}.`}/${texto.slice(0, 4)}`
}

/** " de 40 pessoas", ou nada. */
const deQuantos = (quantos: number | undefined, ligacao: string, nome: string): string =>
  quantos ? ` ${ligacao} ${inteiroComMilhar(quantos)} ${nome}` : ''

/**
 * The order of the checks is the order on the slide. A missing indicator is skipped rather than
 * shown as zero, and the result is empty when none exists. A people or post count of zero or
 * undefined drops out of the base text.
 */
export function fatosMedidos({ pontualidade, rondas, cobertura }: IndicadoresMedidos): FatoMedido[] {
  const fatos: FatoMedido[] = []
  if (pontualidade)
    fatos.push({
      icone: 'clock',
      valor: percentualComUmaCasa(pontualidade.pct),
      frase: 'das entradas no horário',
      base: `${inteiroComMilhar(pontualidade.base)} entradas${deQuantos(pontualidade.pessoas, 'de', 'pessoas')}, no ponto${pontualidade.soPeloRosto ? ' com reconhecimento facial' : ''}`,
    })
  if (rondas)
    fatos.push({
      icone: 'route',
      valor: percentualComUmaCasa(rondas.pct),
      frase: 'das rondas programadas cumpridas com todos os pontos',
      base: `${inteiroComMilhar(rondas.base)} voltas conferidas por GPS`,
    })
  if (cobertura)
    fatos.push({
      icone: 'shield-check',
      valor: percentualComUmaCasa(cobertura.pct),
      frase: 'dos turnos com o posto coberto',
      base: `${inteiroComMilhar(cobertura.base)} turnos${deQuantos(cobertura.postos, 'em', 'postos')}`,
    })
  return fatos
}

/**
 * Gives null both without a proposal and with a proposal that has no indicators.
 */
const indicadoresDaProposta = ({ dados }: Pick<ContextoDoDeck, 'dados'>): IndicadoresMedidos | null =>
  dados?.d.indicadores ?? null

export const provaReal: LayoutDeSlide = {
  id: 'provaReal',
  nome: 'Resultados medidos',
  grupo: 'Dados da proposta',
  descricao: 'O que a operação mediu nos últimos meses: entradas no horário, rondas e postos cobertos.',
  variantes: [
    { id: 'cartoes', nome: 'Em cartões' },
    { id: 'linhas', nome: 'Em linhas' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Medido na operação' },
    titulo: { t: 'texto', v: 'Não é promessa: é o que medimos' },
  }),
  // Uma operação nova ainda não tem o que mostrar, e não há o que o vendedor possa fazer.
  indisponivel: contexto =>
    contexto.dados && !fatosMedidos(indicadoresDaProposta(contexto) ?? { de: '', ate: '' }).length
      ? 'A operação ainda não tem medições bastantes para mostrar.'
      : null,
  foraEmSilencio: true,
  css,
  render(contexto) {
    const { slide, retrato, txt, puro, icone } = contexto
    const cabecalho = txt('rotulo', 'tk-rotulo') + txt('titulo', 'tk-tit', 'h2')
    const raiz = (dentro: string) =>
      `<div class="dc-raiz ${classeDoTitulo(puro('titulo'))}">${cabecalho}${dentro}</div>`
    const indicadores = indicadoresDaProposta(contexto)
    if (!indicadores) return raiz(avisoSemDados('Os resultados medidos da operação entram aqui.'))
    const fatos = fatosMedidos(indicadores)
    // The minimum of 1 matters when there are no facts, because the next step divides by this
    // number.
    const colunas = slide.variante === 'linhas' || retrato ? 1 : Math.max(1, fatos.length)
    // Takes off the gaps between columns, then 74 for a card's padding and borders (36 + 36 + 1 +
    // 1). With a width of 1600 and three cards this is (1600 - 56) / 3 - 74, about 440px per
    // number.
    const doNumero =
      slide.variante === 'linhas' ? 360 : (caixaDoConteudo(contexto).largura - 28 * (colunas - 1)) / colunas - 74
    const valores = fatos.map(({ valor }) => valor)
    // The values are measured together, so the numbers share one size and a longer one brings its
    // neighbours down with it.
    const tamanho = tamanhoComumDosNumeros(valores, doNumero, 108, 40)
    const html = fatos.map(({ icone: id, valor, frase, base }) => {
      const explicacao = `<div class="pv-frase">${escaparHtml(frase)}</div><div class="pv-base">${escaparHtml(base)}</div>`
      return `<div class="pv-fato">${icone(id, 'pv-ico', 1.6)}<div class="tk-num pv-num" style="font-size:${tamanho}px">${valor}</div><div>${explicacao}</div></div>`
    })
    // Either end of the period may be text that mesDoPeriodo returned untouched, which is why the
    // sentence is escaped when inserted.
    const periodo = `Medido de ${mesDoPeriodo(indicadores.de)} a ${mesDoPeriodo(indicadores.ate)}.`
    return raiz(
      `<div class="pv-corpo" style="${colunasIguais(colunas)}">${html.join('')}</div><div class="pv-periodo">${escaparHtml(periodo)}</div>`,
    )
  },
}

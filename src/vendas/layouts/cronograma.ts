/*
 * Draws the implementation steps on a horizontal track, a vertical track or calendar sheets. Marks
 * such as "D+15" are turned into real dates counted from the day the proposal was issued, and
 * other marks stay as text. The render method attaches a date or null to each step, settles the
 * arrangement from the variant and the page orientation, and then estimates the slide's height at
 * four densities to find one that fits. The density's index ends up as a class on the root, so the
 * table of sizes feeds both the estimate and the CSS.
 */
import { diaDaSemana, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { DIAS_CURTOS, diaBr, diaEMes, MESES_CURTOS } from '@/data/calendario/textos'
import { textoEmHtml } from '@/data/papel/html'
import { alturaPorCaracteres, caixaDosDados, primeiroDegrauQueCabe } from '../apresentacao/medidas'
import {
  alturaDoCabecalhoDeDados,
  type ClasseDoTitulo,
  classeDoTitulo,
  estiloDosDados,
} from '../apresentacao/pecasDosDados'
import type { ContextoDoSlide, ItemDaLista, LayoutDeSlide } from '../apresentacao/tipos'
import { estiloDosDegraus } from './degraus'
import { alturaDaGrade, colunasIguais } from './grade'

const l = '.tk-l-cronograma'
const escuro = `${l}.tk-escuro`
const emPe = '.tk-f-a4Retrato'

/**
 * Ordered from roomiest to tightest, since the search starts at the first. The keys match
 * variables read in the CSS, such as --t, --dataV and --gapCal, so renaming one means renaming it
 * there too. The keys tc and xc are the title and text sizes inside calendar sheets.
 */
const DENSIDADES_DO_CRONOGRAMA = [
  { t: 27, x: 20, tc: 24, xc: 18, data: 40, dataV: 32, dia: 84, marca: 36, passo: 30, gapCal: 24, corpo: 52 },
  { t: 23, x: 17.5, tc: 21, xc: 16, data: 32, dataV: 26, dia: 64, marca: 36, passo: 18, gapCal: 24, corpo: 52 },
  { t: 19, x: 15, tc: 18, xc: 14, data: 26, dataV: 22, dia: 48, marca: 28, passo: 10, gapCal: 14, corpo: 28 },
  { t: 16, x: 13, tc: 15, xc: 12.5, data: 21, dataV: 18, dia: 36, marca: 24, passo: 6, gapCal: 10, corpo: 16 },
]
/**
 * Indexed by the same step as the table above, so both need the same number of entries.
 */
const LETRA_DO_RODAPE = [22, 19, 17, 17]

/**
 * On the horizontal track, the negative right margin of 30px cancels the step's padding, so the
 * line runs on to the next step; the last step resets it. The vertical line reaches down past
 * --passo for the same reason and is hidden on the last step. Of the two places where the footer
 * may appear beside .cr-grade, landscape shows the one inside .cr-esq and portrait the one after
 * the grid.
 */
const css = `${estiloDosDados('cronograma')}
${estiloDosDegraus(`${l} .cr-d`, DENSIDADES_DO_CRONOGRAMA)}
${LETRA_DO_RODAPE.map((px, i) => `${l} .cr-d${i} .cr-rod{font-size:${px}px}`).join('\n')}
${l} .tk-rotulo{margin-bottom:14px}
${l} .tk-tit{margin-bottom:14px}
${l} .cr-leg{font-size:25px;line-height:1.4;color:var(--texto2)}
${l} :is(.cr-x,.cr-rod,.cr-base){color:var(--texto2)}
${escuro} :is(.cr-leg,.cr-x,.cr-rod,.cr-base){color:rgba(255,255,255,.78)}
${l} .cr-txt{min-width:0}
${l} .cr-t{font-family:var(--f-tit);font-weight:700;font-size:var(--t);line-height:1.2;overflow-wrap:anywhere}
${l} .cr-x{font-size:var(--x);line-height:1.45;margin-top:6px}
${l} .cr-marca{display:inline-block;font-size:calc(var(--marca)*.5);font-weight:600;line-height:1.5;padding:2px 12px;border-radius:99px;background:var(--prim-claro);color:var(--prim)}
${escuro} .cr-marca{background:rgba(255,255,255,.14);color:#fff}
${l} .cr-data{font-family:var(--f-tit);font-weight:800;line-height:1.05;color:var(--prim);font-variant-numeric:tabular-nums}
${escuro} .cr-data{color:var(--prim-escuro)}
${l} .cr-data small{font-family:var(--f-corpo);font-size:.5em;font-weight:500;margin-left:.4em}
${l} .cr-ponto{display:block;width:18px;height:18px;border-radius:50%;background:var(--prim)}
${escuro} .cr-ponto{background:var(--prim-escuro)}
${l} .cr-corpo{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center}
${l} .cr-pe{padding-top:14px;line-height:1.5}
${l} .cr-rod{max-width:1000px}
${l} .cr-base{font-size:17px}
${l} .cr-h{display:grid}
${l} .cr-h .cr-et{min-width:0;padding-right:30px;display:grid;grid-template-rows:var(--marca) 26px auto auto;align-content:start}
${l} .cr-trilho{position:relative;margin:4px -30px 0 0}
${l} .cr-trilho::before{content:"";position:absolute;left:0;right:0;top:8px;height:3px;background:var(--borda)}
${l} .cr-et:last-child .cr-trilho{margin-right:0}
${escuro} .cr-trilho::before{background:rgba(255,255,255,.22)}
${l} .cr-trilho .cr-ponto{position:relative}
${l} .cr-h .cr-marca{justify-self:start;align-self:start}
${l} .cr-h .cr-data{font-size:var(--data);margin-top:24px}
${l} .cr-h .cr-txt{margin-top:14px}
${l} .cr-v .cr-et{display:grid;grid-template-columns:150px 26px minmax(0,1fr);column-gap:18px;padding-bottom:var(--passo)}
${l} .cr-quando{text-align:right}
${l} .cr-v .cr-data{font-size:var(--dataV)}
${l} .cr-quando .cr-marca{margin-top:6px}
${l} .cr-eixo{position:relative;display:flex;justify-content:center;padding-top:6px}
${l} .cr-eixo::before{content:"";position:absolute;top:14px;bottom:calc(-14px - var(--passo));width:3px;background:var(--borda)}
${escuro} .cr-eixo::before{background:rgba(255,255,255,.22)}
${l} .cr-et:last-child .cr-eixo::before{display:none}
${l} .cr-eixo .cr-ponto{position:relative}
${l} .cr-grade{flex:1;min-height:0;display:grid;grid-template-columns:440px minmax(0,1fr);gap:90px;align-items:center}
${l} .cr-esq{min-width:0}
${l} .cr-grade+.cr-pe{display:none}
${l}${emPe} .cr-grade{grid-template-columns:minmax(0,1fr);align-content:center;gap:var(--corpo)}
${l}${emPe} .cr-esq .cr-pe{display:none}
${l}${emPe} .cr-grade+.cr-pe{display:block}
${l} .cr-cal{display:grid;gap:var(--gapCal)}
${l} .cr-folha{min-width:0;overflow:hidden;background:var(--sup);border:1px solid var(--borda);border-radius:var(--raio)}
${escuro} .cr-folha{background:rgba(255,255,255,.07);border-color:rgba(255,255,255,.16)}
${l} .cr-mes{display:flex;align-items:center;justify-content:space-between;gap:10px;height:42px;padding:0 22px;background:var(--prim);color:var(--sobre-prim);font-weight:600;font-size:18px;line-height:1.2;text-transform:uppercase;letter-spacing:.06em}
${l} .cr-mes .cr-marca{font-size:15px;background:none;color:inherit;padding:0}
${l} .cr-dia{padding:16px 22px 0;font-family:var(--f-tit);font-weight:800;font-size:var(--dia);line-height:1;font-variant-numeric:tabular-nums}
${l} .cr-dia small{font-family:var(--f-corpo);font-size:20px;font-weight:500;margin-left:10px}
${l} .cr-dia.cr-sem{font-size:calc(var(--dia)*.6);line-height:1.6}
${l} .cr-folha .cr-txt{padding:10px 22px 24px}
${l} .cr-folha .cr-t{font-size:var(--tc)}
${l} .cr-folha .cr-x{font-size:var(--xc)}`

/** "D+15" são 15 dias depois da emissão; outra marca é só um texto. */
export function diasDaEtapa(marca: string | undefined): number | null {
  // Accepts spaces and either case, as in " d + 15 ", but nothing after the digits: "D+15 dias" is
  // plain text. Without a match the value is NaN, which fails the comparison below and gives null,
  // as does anything above 365.
  const dias = Number(/^\s*d\s*\+\s*(\d{1,3})\s*$/i.exec(marca ?? '')?.[1] ?? Number.NaN)
  return dias <= 365 ? dias : null
}

/**
 * Pieces of one date, ready to print.
 */
export interface DataDaEtapa {
  ddmm: string
  /**
   * Day of the month, with its leading zero.
   */
  dia: string
  mes: string
  /**
   * Short name of the weekday.
   */
  semana: string
}

/**
 * Gives null when the mark is not a day count or the issue date is empty or invalid, and callers
 * then show the mark or the step's number instead.
 */
export function dataDaEtapa(emissao: string, marca: string | undefined): DataDaEtapa | null {
  const dias = diasDaEtapa(marca)
  // Keeps the date part of a value that may also carry a time.
  const de = emissao.slice(0, 10)
  // Compared with null because "D+0" gives 0, a valid count that means the issue day itself.
  if (dias === null || !ehDiaIso(de)) return null
  // Fifteen days after the 20th of a 31-day month is the 4th of the next, so dia becomes "04" and
  // the month name is looked up from the new month.
  const dia = somarDias(de, dias)
  return {
    ddmm: diaEMes(dia),
    dia: dia.slice(8),
    mes: MESES_CURTOS[Number(dia.slice(5, 7)) - 1]!,
    semana: DIAS_CURTOS[diaDaSemana(dia)]!,
  }
}

/**
 * A step as typed by the user, plus its computed date, or null when none could be worked out.
 */
interface Etapa extends ItemDaLista {
  data: DataDaEtapa | null
}

type Arranjo = 'calendario' | 'vertical' | 'horizontal'

/**
 * In landscape, up to four sheets share one row, while five or six go in rows of three. Portrait
 * has at most two per row. An empty list still counts as one column, which keeps the width
 * division valid.
 */
const colunasDasFolhas = (etapas: number, retrato: boolean): number =>
  Math.max(1, retrato ? Math.min(2, etapas) : etapas <= 4 ? etapas : 3)

/**
 * Finds the density step for the arrangement that will really be drawn. The classe and arranjo
 * passed in must be the ones render uses, or the estimate would describe a different slide.
 */
function densidadeDoCronograma(
  contexto: ContextoDoSlide,
  arranjo: Arranjo,
  etapas: readonly Etapa[],
  classe: ClasseDoTitulo,
): number {
  const { slide, retrato, puro } = contexto
  const { largura, altura } = caixaDosDados(contexto)
  const tituloAoLado = slide.variante === 'vertical' && !retrato
  // The 440 is the first column of .cr-grade, where the heading sits in the vertical landscape
  // version.
  const doTitulo = tituloAoLado ? 440 : largura
  const cabecalho =
    alturaDoCabecalhoDeDados(contexto, doTitulo, classe) -
    18 +
    alturaPorCaracteres(puro('legenda').length, 25, doTitulo, 1.4)
  // True if at least one step has a date, the same condition under which render prints the line
  // about the issue date.
  const comBase = etapas.some(({ data }) => data)

  const alturaNoDegrau = (degrau: number): number => {
    const d = DENSIDADES_DO_CRONOGRAMA[degrau]!
    // The footer wraps at 1000px, like .cr-rod, or sooner in a narrower column. The 26 is for the
    // issue-date line: 17px at a line height of 1.5 is 25.5.
    const pe =
      alturaPorCaracteres(puro('rodape').length, LETRA_DO_RODAPE[degrau]!, Math.min(1000, doTitulo), 1.5) +
      (comBase ? 26 : 0)
    // Title plus optional detail, with the line heights of .cr-t and .cr-x and the 6px margin
    // between them. Sizes are parameters because the sheets use tc and xc where the tracks use t
    // and x.
    const doTexto = ({ titulo, texto }: Etapa, t: number, x: number, area: number) =>
      alturaPorCaracteres(titulo.length, t, area, 1.2) +
      (texto ? alturaPorCaracteres(texto.length, x, area, 1.45) + 6 : 0)

    if (arranjo === 'calendario') {
      const colunas = colunasDasFolhas(etapas.length, retrato)
      // Text width inside a sheet, after the gaps and 22px of padding on each side. With a width
      // of 1700, four sheets and a gap of 24, it is (1700 - 72) / 4 - 44 = 363.
      const area = (largura - (colunas - 1) * d.gapCal) / colunas - 44
      // The 102 covers the fixed parts of a sheet: the month bar of 42, 16 above the day, and 10
      // and 24 around the text make 92, and the rest is slack.
      const folhas = alturaDaGrade(
        etapas,
        colunas,
        d.gapCal,
        etapa => 102 + d.dia + doTexto(etapa as Etapa, d.tc, d.xc, area),
      )
      return cabecalho + d.corpo + folhas + pe
    }
    if (arranjo === 'vertical') {
      // The date column, the axis and their two gaps take 150 + 26 + 36 = 212 of the 236. With the
      // heading at the side, its 440 and the gap of 90 come off first.
      const area = (tituloAoLado ? largura - 440 - 90 : largura) - 236
      // Room for the date and the mark stacked on the left, so a step with little text is not
      // underestimated. At the first density it is 33.6 + 30 + 36 = 99.6.
      const minimo = d.dataV * 1.05 + 30 + d.marca
      const soma = etapas.reduce(
        (total, etapa) => total + Math.max(minimo, doTexto(etapa, d.t, d.x, area)) + d.passo,
        0,
      )
      // Side by side, the taller column decides the height; stacked, the parts add up.
      return tituloAoLado ? Math.max(soma, cabecalho + pe + 40) : cabecalho + d.corpo + soma + pe
    }
    const area = largura / Math.max(1, etapas.length) - 30
    // The steps stand in one row, so the longest text sets the height. The leading 0 avoids
    // -Infinity when there are no steps.
    const maior = Math.max(0, ...etapas.map(etapa => doTexto(etapa, d.t, d.x, area)))
    return cabecalho + d.corpo + d.marca + 26 + d.data * 1.05 + 66 + maior + pe
  }
  // The 24 taken from the height leaves a margin for the estimate, which counts characters instead
  // of measuring drawn text.
  return primeiroDegrauQueCabe(DENSIDADES_DO_CRONOGRAMA.length, alturaNoDegrau, altura - 24)
}

const textoDa = ({ titulo, texto }: Etapa): string => {
  const detalhe = texto && `<div class="cr-x">${textoEmHtml(texto)}</div>`
  return `<div class="cr-txt"><div class="cr-t">${textoEmHtml(titulo)}</div>${detalhe}</div>`
}
const marcaDa = ({ marca }: Etapa): string => (marca ? `<span class="cr-marca">${textoEmHtml(marca)}</span>` : '')
const dataDa = ({ data }: Etapa): string =>
  data ? `<div class="cr-data">${data.ddmm}<small>${data.semana}</small></div>` : ''

/**
 * With a date, the top bar shows the month and the mark, and the day goes below in large type.
 * Without one, the bar shows the step's number and the mark takes the day's place, or the number
 * again if there is no mark.
 */
function folhaDa(etapa: Etapa, i: number): string {
  const { data, marca } = etapa
  const mes = data ? `<span>${data.mes}</span>${marcaDa(etapa)}` : `Etapa ${i + 1}`
  const dia = data
    ? `<div class="cr-dia">${data.dia}<small>${data.semana}</small></div>`
    : `<div class="cr-dia cr-sem">${marca ? textoEmHtml(marca) : i + 1}</div>`
  return `<div class="cr-folha"><div class="cr-mes">${mes}</div>${dia}${textoDa(etapa)}</div>`
}

/**
 * The date and the mark share one cell, so either may be missing without moving the axis or the
 * text.
 */
const etapaVertical = (etapa: Etapa): string =>
  `<div class="cr-et"><div class="cr-quando">${dataDa(etapa)}${marcaDa(etapa)}</div><div class="cr-eixo"><span class="cr-ponto"></span></div>${textoDa(etapa)}</div>`

/**
 * Each step is a grid of four rows: mark, track, date and text. Empty spans hold the place of a
 * missing mark or date; without them the track would move up a row and no longer line up with its
 * neighbours.
 */
const etapaHorizontal = (etapa: Etapa): string =>
  `<div class="cr-et">${marcaDa(etapa) || '<span></span>'}<div class="cr-trilho"><span class="cr-ponto"></span></div>${dataDa(etapa) || '<span></span>'}${textoDa(etapa)}</div>`

export const cronograma: LayoutDeSlide = {
  id: 'cronograma',
  nome: 'Cronograma de implantação',
  grupo: 'Dados da proposta',
  descricao: 'As etapas até o primeiro turno, com as datas contadas da emissão da proposta.',
  variantes: [
    { id: 'horizontal', nome: 'Na horizontal' },
    { id: 'vertical', nome: 'Na vertical' },
    { id: 'calendario', nome: 'Folhas de calendário' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'legenda', rotulo: 'Frase abaixo do título', tipo: 'texto' },
    {
      chave: 'etapas',
      rotulo: 'Etapas',
      tipo: 'lista',
      min: 2,
      max: 6,
      dica: 'Marca = "D+15" (15 dias depois da emissão) ou qualquer texto curto.',
    },
    { chave: 'rodape', rotulo: 'Frase de baixo', tipo: 'texto' },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Implantação' },
    titulo: { t: 'texto', v: 'Da assinatura ao primeiro turno' },
    etapas: {
      t: 'lista',
      itens: [
        { marca: 'D+0', titulo: 'Aceite da proposta', texto: 'O contrato sai no mesmo dia.' },
        { marca: 'D+5', titulo: 'Visita aos postos', texto: 'O supervisor fecha as rotinas com vocês.' },
        { marca: 'D+10', titulo: 'Treino da equipe', texto: 'Dois turnos acompanhados.' },
        { marca: 'D+15', titulo: 'Primeiro turno', texto: 'Com o supervisor no local.' },
      ],
    },
  }),
  css,
  render(contexto) {
    const { slide, retrato, modo, txt, puro, listaMarcada, dados } = contexto
    // Com o começo do contrato marcado, o primeiro turno é o dele, e não o que se conta da emissão.
    const emissao = dados?.d.inicioVigencia ? '' : (dados?.d.emitidaEm ?? '')
    // At most six steps are kept. When emissao is empty every date comes out null, so the whole
    // slide falls back to marks and the issue-date line disappears.
    const etapas: Etapa[] = contexto
      .lista('etapas')
      .slice(0, 6)
      .map(item => ({ ...item, data: dataDaEtapa(emissao, item.marca) }))
    const naVertical = slide.variante === 'vertical'
    // The horizontal variant is drawn vertically in portrait. That is why naVertical, which
    // records the user's choice, and arranjo, which records what is drawn, are kept apart.
    const arranjo: Arranjo =
      slide.variante === 'calendario' ? 'calendario' : naVertical || retrato ? 'vertical' : 'horizontal'
    const titulo = puro('titulo')
    const classe = naVertical ? classeDoTitulo(titulo, 40, 70) : classeDoTitulo(titulo)

    // A step can only have a date if the issue date passed the check in dataDaEtapa, so the date
    // formatted here is a valid one.
    const base = etapas.some(({ data }) => data)
      ? `<div class="cr-base">Datas previstas contadas da emissão da proposta, em ${diaBr(emissao.slice(0, 10))}.</div>`
      : ''
    const rodape = txt('rodape', 'cr-rod')
    // In the editor the footer's container is kept even when it has nothing in it.
    const pe = rodape || base || modo === 'editor' ? `<div class="cr-pe">${rodape}${base}</div>` : ''
    const cabecalho = txt('rotulo', 'tk-rotulo') + txt('titulo', 'tk-tit', 'h2') + txt('legenda', 'cr-leg')
    // The density is worked out when an arrangement is wrapped, and its index picks the .cr-d
    // class that sets the sizes.
    const raiz = (dentro: string) =>
      `<div class="dc-raiz ${classe} cr-d${densidadeDoCronograma(contexto, arranjo, etapas, classe)}">${dentro}</div>`
    const corpo = (html: string) => `<div class="cr-corpo">${html}</div>`

    if (arranjo === 'calendario') {
      const colunas = colunasIguais(colunasDasFolhas(etapas.length, retrato))
      return raiz(cabecalho + corpo(listaMarcada('etapas', etapas.map(folhaDa).join(''), 'cr-cal', colunas)) + pe)
    }
    if (arranjo === 'vertical') {
      const lista = listaMarcada('etapas', etapas.map(etapaVertical).join(''), 'cr-v')
      // This is the horizontal variant in portrait: the heading stays on top across the full width
      // instead of using the .cr-grade columns.
      if (!naVertical) return raiz(cabecalho + corpo(lista) + pe)
      // In portrait the footer is written twice and the CSS hides the copy next to the heading, so
      // it shows below the steps. Landscape needs just the one under the heading.
      return raiz(`<div class="cr-grade"><div class="cr-esq">${cabecalho}${pe}</div>${lista}</div>${retrato ? pe : ''}`)
    }
    // One column per step, with at least one so that an empty list still gives a usable style.
    const colunas = colunasIguais(Math.max(1, etapas.length))
    return raiz(cabecalho + corpo(listaMarcada('etapas', etapas.map(etapaHorizontal).join(''), 'cr-h', colunas)) + pe)
  },
}

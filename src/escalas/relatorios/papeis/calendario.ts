/*
 * Builds a printed calendar as HTML strings: weekday header, day cells and the CSS that lays them
 * out. gradeDoCalendario asks the caller's celula for each day inside the period, and
 * diaDoCalendario draws a single cell. The week count it returns belongs in estiloDoCalendario, so
 * that the CSS has as many rows as the grid prints.
 */
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA } from '@/data/calendario/textos'
import { escaparHtml } from '@/data/papel/html'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { diasDoPeriodo } from '../diasDaPessoa'

export const CABECALHO_DA_SEMANA = `<div class="semana">${DIAS_DA_SEMANA.map(nome => `<b>${comInicialMaiuscula(nome)}</b>`).join('')}</div>`

export const estiloDoCalendario = (semanas: number): string => `
.semana,.calendario{display:grid;grid-template-columns:repeat(7,minmax(0,1fr));gap:.8mm}
.semana{margin-bottom:.8mm;color:#475569;text-align:center}
.calendario{grid-template-rows:repeat(${semanas},1fr);min-height:${semanas > 5 ? 90 : 84}mm;break-inside:avoid}
.calendario>div{padding:.8mm 1.5mm;border:.2mm solid #cbd5e1;border-radius:1mm;line-height:1.2;overflow-wrap:anywhere}
.calendario>div>*{display:block}
.calendario b{font-size:9pt}
.calendario small{font-size:6.5pt}
.calendario>.fora{border-color:#f1f5f9;color:#cbd5e1}`

export interface AnotacaoDoDia {
  texto: string
  apoio?: string | null
}

export function diaDoCalendario(dia: Dia, classe = '', anotacoes: readonly AnotacaoDoDia[] = []): string {
  const escritas = anotacoes.map(
    ({ texto, apoio }) => `<b>${escaparHtml(texto)}</b>${apoio ? `<small>${escaparHtml(apoio)}</small>` : ''}`,
  )
  return `<div class="${classe}"><span>${Number(dia.slice(8))}</span>${escritas.join('')}</div>`
}

/** Semanas inteiras, de domingo a sábado. */
export function gradeDoCalendario(deISO: Dia, ateISO: Dia, celula: (dia: Dia) => string) {
  // Widens the period to whole weeks: from a Wednesday (3) to a Friday (5) it starts 3 days
  // earlier and ends 1 day later. The added days never reach celula. Comparing dates as text works
  // because ISO dates sort chronologically.
  const celulas = diasDoPeriodo({
    deISO: somarDias(deISO, -diaDaSemana(deISO)),
    ateISO: somarDias(ateISO, 6 - diaDaSemana(ateISO)),
  }).map(dia => (dia < deISO || dia > ateISO ? diaDoCalendario(dia, 'fora') : celula(dia)))
  return { html: `<div class="calendario">${celulas.join('')}</div>`, semanas: Math.ceil(celulas.length / 7) }
}

/*
 * Draws the month's summary: a ring chart of attendance in SVG beside a strip of labelled figures.
 * `CORES` ties the two together, giving the ring its counters, their order and their colours, and
 * giving the matching figures their coloured squares. All numbers are read from the month's
 * assessment; the arithmetic here is for arcs and percentage.
 */
import { duracaoEmHoras } from '@/data/calendario/textos'
import { escaparHtml } from '@/data/papel/html'
import type { ApuracaoDoMes } from '../../frequencia/apurarMes'
import { presencasDoMes, saldoEmHoras, textoDasFerias, textoDosExternos } from '../../frequencia/textos'

/** Na ordem em que entram na rosca. */
const CORES = {
  presentes: '#10b981',
  atrasos: '#f59e0b',
  faltas: '#ef4444',
  atestados: '#3b82f6',
  abonos: '#8b5cf6',
  externos: '#2dd4bf',
} as const
/**
 * The keys are also fields of `freq`, so a counter added to `CORES` enters the ring and its total
 * without further change.
 */
const CONTADORES = Object.keys(CORES) as (keyof typeof CORES)[]

const RAIO = 45
/**
 * The length of the full circle, about 282.74, in the same units as the dash lengths of the arcs.
 */
const VOLTA = 2 * Math.PI * RAIO
const anel = (cor: string, resto = '') =>
  `<circle cx="60" cy="60" r="${RAIO}" fill="none" stroke="${cor}" stroke-width="18" ${resto}/>`

function roscaDaPresenca(freq: ApuracaoDoMes): string {
  const contados = CONTADORES.filter(contador => freq[contador] > 0)
  // The fallback to 1 avoids dividing by zero in a month with nothing counted.
  const total = contados.reduce((soma, contador) => soma + freq[contador], 0) || 1
  let percorrido = 0
  const arcos = contados.map(contador => {
    const de = percorrido
    // With 18 presences and 2 absences the total is 20: the first arc is 254.47 long, and the
    // second is 28.27 and starts where the first ended, through a negative offset of 254.47.
    const comprimento = (freq[contador] / total) * VOLTA
    percorrido += comprimento
    // The dash is followed by a gap of a whole turn, so the arc does not repeat. The rotation
    // moves the start from three o'clock to the top.
    return anel(
      CORES[contador],
      `stroke-dasharray="${comprimento.toFixed(2)} ${VOLTA.toFixed(2)}" stroke-dashoffset="${(-de).toFixed(2)}" transform="rotate(-90 60 60)"`,
    )
  })
  const porcento = `${Math.round((presencasDoMes(freq) / total) * 100)}%`
  const centro = `<text x="60" y="62" text-anchor="middle" font-size="22" font-weight="700">${porcento}</text><text x="60" y="77" text-anchor="middle" font-size="12" fill="#64748b">presença</text>`
  // The grey ring comes first because SVG paints in order; it lies under the arcs and is what
  // remains when there are none.
  return `<svg width="120" height="120" viewBox="0 0 120 120" role="img" aria-label="Presença ${porcento}">${anel('#e2e8f0')}${arcos.join('')}${centro}</svg>`
}

const celula = (valor: string | number, rotulo: string, { quadrado = '', tinta = '' } = {}): string =>
  `<div><b${tinta && ` style="color:${tinta}"`}>${escaparHtml(valor)}</b><span>${quadrado && `<i style="background:${quadrado}"></i>`}${escaparHtml(rotulo)}</span></div>`

export function resumoDoEspelho(freq: ApuracaoDoMes): string {
  const { horasTrabalhadasMin, horasAbonadasPorHoraMin: abonadas, horasDeDiariaMin, saldoMin } = freq
  const externos = textoDosExternos(freq)
  const ferias = textoDasFerias(freq)
  // The two conditional figures give an empty string when zero, so the strip has seven to nine
  // cells. A balance of exactly zero takes the green of a positive one.
  const celulas = [
    celula(presencasDoMes(freq), externos ? `Presenças (${externos})` : 'Presenças', { quadrado: CORES.presentes }),
    celula(freq.atrasos, 'Atrasos', { quadrado: CORES.atrasos }),
    celula(freq.faltas, 'Faltas', { quadrado: CORES.faltas }),
    celula(freq.atestados, ferias ? `Faltas justificadas (${ferias})` : 'Faltas justificadas', {
      quadrado: CORES.atestados,
    }),
    celula(freq.abonos, 'Abonos', { quadrado: CORES.abonos }),
    celula(duracaoEmHoras(horasTrabalhadasMin), 'Horas trabalhadas'),
    abonadas > 0
      ? celula(duracaoEmHoras(abonadas), 'Horas abonadas (atestado de horas)', { quadrado: CORES.atestados })
      : '',
    horasDeDiariaMin > 0 ? celula(duracaoEmHoras(horasDeDiariaMin), 'Horas pagas como diária') : '',
    celula(saldoEmHoras(saldoMin), 'Banco de horas', { tinta: saldoMin >= 0 ? '#047857' : '#b91c1c' }),
  ]
  return `<div class="resumo">${roscaDaPresenca(freq)}<div class="celulas">${celulas.join('')}</div></div>`
}

export const ESTILO_DO_RESUMO = `
.resumo{display:flex;align-items:center;gap:3mm;margin:0 0 var(--vao);break-inside:avoid}
.resumo svg{flex:none;width:21mm;height:21mm}
.celulas{display:flex;flex:1;border:.25mm solid #cbd5e1;border-radius:1.2mm}
.celulas>div{flex:1 1 0;min-width:0;padding:1.6mm 1mm;text-align:center}
.celulas>div+div{border-left:.25mm solid #e2e8f0}
.celulas b{display:block;font-size:11pt}
.celulas span{display:block;color:#475569;font-size:6.5pt;line-height:1.25}
.celulas i{display:inline-block;width:1.8mm;height:1.8mm;margin-right:.8mm}`

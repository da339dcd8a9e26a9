/*
 * Turns window summaries into what the paper shows: totals, written time bands and two small SVG
 * drawings. The totals keep closed and open windows apart, because an open one can only be
 * measured against the time already run. The bands are merged first and filtered by length
 * afterwards, so a stay cut into short pieces is still told whole. The functions share nothing but
 * colours and sizes, and can be called in any order.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { porcentagem } from '@/data/texto/numeros'
import type { ResumoDaJanela, TrechoDaJanela } from '../minutosDasJanelas'
import { SITUACOES } from '../situacoes'

export interface AgregadoDasJanelas {
  fechadas: number
  abertas: number
  noPontoFechadas: number
  janelaFechadas: number
  pctFechadas: number | null
  noPontoAbertas: number
  corridoAbertas: number
  pctAbertas: number | null
}

/**
 * One NaN or infinite value would spoil a whole sum, so it counts as zero.
 */
const finito = (valor: number): number => (Number.isFinite(valor) ? valor : 0)

export function agregadoDasJanelas(resumos: readonly ResumoDaJanela[]): AgregadoDasJanelas {
  const fechadas = resumos.filter(({ emAndamento }) => !emAndamento)
  const abertas = resumos.filter(({ emAndamento }) => emAndamento)
  const soma = (quais: typeof fechadas, qual: 'noPonto' | 'minutosJanela' | 'minutos') =>
    somaDe(quais, resumo => finito(resumo[qual]))
  const noPontoFechadas = soma(fechadas, 'noPonto')
  const janelaFechadas = soma(fechadas, 'minutosJanela')
  const noPontoAbertas = soma(abertas, 'noPonto')
  const corridoAbertas = soma(abertas, 'minutos')
  // A null percentage stays null and a zero stays zero; anything above 100 is cut to 100 in the
  // result.
  const pctAbertas = porcentagem(noPontoAbertas, corridoAbertas)
  return {
    fechadas: fechadas.length,
    abertas: abertas.length,
    noPontoFechadas,
    janelaFechadas,
    pctFechadas: porcentagem(noPontoFechadas, janelaFechadas),
    noPontoAbertas,
    corridoAbertas,
    pctAbertas: pctAbertas && Math.min(100, pctAbertas),
  }
}

export interface FaixaDaJanela extends Pick<TrechoDaJanela, 'deMs' | 'ateMs' | 'situacao' | 'pontoNome'> {
  minutos: number
  texto: string
}

/** Os trechos de uma janela, sem os que só continuam o anterior e sem os muito curtos, que só se contam. */
export function faixasDaJanela({ trechos }: Pick<ResumoDaJanela, 'trechos'>, minimoMin = 1) {
  const juntos: TrechoDaJanela[] = []
  for (const trecho of trechos.toSorted((a, b) => a.deMs - b.deMs)) {
    const ultimo = juntos.at(-1)
    const continua =
      ultimo?.situacao === trecho.situacao &&
      (ultimo.pontoNome ?? '') === (trecho.pontoNome ?? '') &&
      ultimo.ateMs === trecho.deMs
    // Replaces the last entry with a longer copy, since the entries are the caller's own objects
    // and must not change.
    if (continua) juntos[juntos.length - 1] = { ...ultimo, ateMs: trecho.ateMs }
    else juntos.push(trecho)
  }
  const todas = juntos.map(({ deMs, ateMs, situacao, pontoNome }): FaixaDaJanela => {
    const onde = situacao === 'no-ponto' && pontoNome ? `no ${pontoNome}` : SITUACOES[situacao].frase
    return {
      deMs,
      ateMs,
      situacao,
      pontoNome,
      minutos: Math.round((ateMs - deMs) / 60_000),
      texto: `das ${horaDoInstante(deMs)} às ${horaDoInstante(ateMs)} ${onde}`,
    }
  })
  // Works on the rounded minutes: with a minimum of 1, a 40-second band rounds to 1 and stays,
  // while a 20-second one rounds to 0 and is hidden, adding nothing to minutosEscondidos.
  const curtas = todas.filter(({ minutos }) => minutos < minimoMin)
  return {
    faixas: todas.filter(({ minutos }) => minutos >= minimoMin),
    escondidas: curtas.length,
    minutosEscondidos: somaDe(curtas, ({ minutos }) => minutos),
  }
}

const LARGURA_DA_FITA = 520
const FUNDO = '#e2e8f0'

export function fitaDaJanela(trechos: readonly TrechoDaJanela[], deMs: number, ateMs: number): string {
  // At least 1 ms, so that an empty window does not divide by zero.
  const vao = Math.max(1, ateMs - deMs)
  const noPapel = (ms: number) => (ms / vao) * LARGURA_DA_FITA
  const partes = trechos.map(trecho => {
    // In a 12-hour window one minute is about 0.7 units wide; the floor of 0.6 keeps shorter
    // stretches visible.
    const largura = Math.max(0.6, noPapel(trecho.ateMs - trecho.deMs)).toFixed(1)
    return `<rect x="${noPapel(trecho.deMs - deMs).toFixed(1)}" y="0" width="${largura}" height="12" fill="${SITUACOES[trecho.situacao]?.cor ?? FUNDO}"/>`
  })
  return `<svg class="fita" viewBox="0 0 ${LARGURA_DA_FITA} 12" preserveAspectRatio="none" aria-hidden="true"><rect width="${LARGURA_DA_FITA}" height="12" fill="${FUNDO}"/>${partes.join('')}</svg>`
}

const VERDE = '#047857'
const VERMELHO = '#b91c1c'

export function anelDoIndicador(pct: number, cor: string): string {
  const volta = 2 * Math.PI * 26
  const tinta = pct >= 90 ? VERDE : pct >= 60 ? cor : VERMELHO
  // The circumference is about 163.4, so 75% paints a dash of 122.5. The arc stops at a full turn,
  // though the text prints pct as given.
  const cheio = (Math.min(pct, 100) / 100) * volta
  const circulo = 'cx="32" cy="32" r="26" fill="none" stroke-width="6"'
  // The rotation starts the arc at the top. At zero the cap is butt, because a round cap would
  // still paint a dot.
  return `<svg class="anel" viewBox="0 0 64 64" width="64" height="64"><circle ${circulo} stroke="${FUNDO}"/><circle ${circulo} stroke="${tinta}" stroke-linecap="${cheio ? 'round' : 'butt'}" stroke-dasharray="${cheio.toFixed(1)} ${volta.toFixed(1)}" transform="rotate(-90 32 32)"/><text x="32" y="37" text-anchor="middle" font-size="14" font-weight="700" fill="${tinta}">${pct}%</text></svg>`
}

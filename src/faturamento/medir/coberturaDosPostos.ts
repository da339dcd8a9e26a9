/*
 * Turns each posto's monthly value and shift counts into the money of a measurement. Raw numbers
 * are clamped first, then each posto loses its uncovered share, the sums are taken, and the IMR
 * penalty is worked out on what is left. The same result also feeds the texts shown to the reader,
 * so amounts and explanations come from the same clamped counts.
 */
import { aplicarAliquota, inteiroPositivo } from '@/data/texto/numeros'
import { comoLista } from '../fatura/leitura'
import type { Medicao, PostoMedido } from './tipos'

export const IMR_PADRAO: NonNullable<Medicao['imr']> = { pontosParaMaximo: 100, percentualMaximo: 10 }

/**
 * NaN, null and undefined become 0, negatives become 0, and anything above the maximum, Infinity
 * included, becomes the maximum.
 */
const entreZeroE = (maximo: number, valor: unknown): number => Math.max(0, Math.min(Number(valor) || 0, maximo))

function explicar(previstos: number, cobertos: number): string {
  if (!previstos) return 'Sem escala apurada no período.'
  const conta = `${cobertos} de ${previstos} turnos cobertos`
  const descobertos = previstos - cobertos
  if (!descobertos) return `${conta} — posto integralmente atendido.`
  const s = descobertos > 1 ? 's' : ''
  return `${conta}. ${descobertos} turno${s} sem substituição, descontado${s} proporcionalmente.`
}

function valorarPosto(posto: PostoMedido) {
  const turnosPrevistos = Math.round(entreZeroE(Number.MAX_SAFE_INTEGER, posto.turnosPrevistos))
  // Covered shifts are capped at the planned ones, so planned must be settled first; extra cover
  // can't produce a negative discount.
  const turnosCobertos = Math.round(entreZeroE(turnosPrevistos, posto.turnosCobertos))
  const turnosDescobertos = turnosPrevistos - turnosCobertos
  const valorMensalCentavos = inteiroPositivo(posto.valorMensalCentavos)
  // With 30 planned, 28 covered and 300000 cents, the discount is 300000 * 2 / 30 = 20000, leaving
  // 280000. With no planned shifts the && gives 0 instead of dividing by zero, and the posto keeps
  // its full value.
  const descontoCentavos = turnosPrevistos && Math.round((valorMensalCentavos * turnosDescobertos) / turnosPrevistos)
  return {
    ...posto,
    valorMensalCentavos,
    turnosPrevistos,
    turnosCobertos,
    turnosDescobertos,
    descontoCentavos,
    medidoCentavos: valorMensalCentavos - descontoCentavos,
    explicacao: explicar(turnosPrevistos, turnosCobertos),
  }
}

/**
 * The penalty grows with the points up to the maximum percentage. For a base of 280000, 30 points
 * and the default IMR, 10% is 100000 ppm and 30 of 100 points leave 3%, or 8400 cents. At 150
 * points the cap holds it at 10%, or 28000.
 */
function glosaDoImr(baseCentavos: number, pontos: number, imr: Medicao['imr']): number {
  // Zero or an unreadable value falls back to 100, and the floor of 1 keeps the final divisor
  // above zero.
  const paraMaximo = Math.max(1, Number(imr?.pontosParaMaximo) || 100)
  const ppm = Math.round(entreZeroE(100, imr?.percentualMaximo) * 10_000)
  // A divisão fica por último: um terço de 10% não cabe numa alíquota sem perder centavos.
  const emCentesimos = Math.round(Math.min(pontos, paraMaximo) * 100)
  return Math.round((aplicarAliquota(baseCentavos * emCentesimos, ppm, 'trunca') ?? 0) / Math.round(paraMaximo * 100))
}

/** Cada posto perde a parte dos turnos descobertos; o IMR glosa o que sobra. */
export function coberturaDosPostos(medicao: Pick<Medicao, 'postos' | 'indicadores' | 'imr'>) {
  const postos = comoLista(medicao.postos).map(valorarPosto)
  const somar = (campo: 'valorMensalCentavos' | 'descontoCentavos' | 'turnosPrevistos' | 'turnosCobertos') =>
    postos.reduce((soma, posto) => soma + posto[campo], 0)
  const brutoCentavos = somar('valorMensalCentavos')
  const descontoPostoCentavos = somar('descontoCentavos')
  const turnosPrevistos = somar('turnosPrevistos')
  const turnosCobertos = somar('turnosCobertos')
  const pontosImr = comoLista(medicao.indicadores).reduce(
    (soma, { pontosMaximos, pontosObtidos }) => soma + entreZeroE(Number(pontosMaximos) || 0, pontosObtidos),
    0,
  )
  const glosaImrCentavos = glosaDoImr(brutoCentavos - descontoPostoCentavos, pontosImr, medicao.imr ?? IMR_PADRAO)
  // The percentage keeps one decimal: 28 of 30 gives 93.3. It can round up to 100 with a shift
  // still uncovered, as 1999 of 2000 does, so compare the counts to test for full cover.
  return {
    postos,
    brutoCentavos,
    descontoPostoCentavos,
    pontosImr,
    glosaImrCentavos,
    liquidoCentavos: brutoCentavos - descontoPostoCentavos - glosaImrCentavos,
    turnosPrevistos,
    turnosCobertos,
    coberturaPct: turnosPrevistos && Math.round((turnosCobertos * 1000) / turnosPrevistos) / 10,
    pendencias: postos
      .filter(posto => posto.valorMensalCentavos && !posto.turnosPrevistos)
      .map(({ nome }) => `${nome}: sem turnos previstos apurados — a escala do período não foi fechada.`),
  }
}

/** O que cada posto leva da fatura, antes da glosa. */
export const medidoPorPosto = (medicao: Pick<Medicao, 'postos'>): ReadonlyMap<string, number> =>
  new Map(comoLista(medicao.postos).map(posto => [posto.postoId, valorarPosto(posto).medidoCentavos]))

export type Cobertura = ReturnType<typeof coberturaDosPostos>

export function resumoDaCobertura(cobertura: Cobertura): string {
  const { turnosPrevistos: previstos, turnosCobertos: cobertos } = cobertura
  if (!previstos) return explicar(0, 0)
  // A zero amount makes its && yield 0, which the filter then drops from the sentence.
  return [
    `${cobertura.coberturaPct.toLocaleString('pt-BR')}% de cobertura (${cobertos} de ${previstos} turnos)`,
    cobertura.descontoPostoCentavos && `${previstos - cobertos} turno(s) sem substituição descontado(s)`,
    cobertura.glosaImrCentavos && `${cobertura.pontosImr.toLocaleString('pt-BR')} ponto(s) de IMR`,
  ]
    .filter(Boolean)
    .join(' · ')
}

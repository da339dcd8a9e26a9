/*
 * Estimates what a month's overtime would cost if hours became extra after a monthly ceiling, and
 * sets it beside the amount paid per shift. tetoPelaMediaDoDecreto derives a ceiling in minutes
 * from the legal weekly hours of the month's days. comparacaoPeloTeto takes a ceiling, spends the
 * days against it in date order, prices the excess and words the result through the caller's
 * frase.
 */
import { type Dia, ehDiaIso, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { divisorDeHorasNaData, horasSemanaisLegais, JORNADAS_LEGAIS } from '@/escalas/jornada/jornadaLegal'
import type { DiaTrabalhado, ExtraDoDia } from '@/ponto/frequencia/diasTrabalhados'
import { formatarHorasDecimais, valorDaHora } from './valorDaHora'

/** O que o 12x36 receberia se só fosse extra o que passa de um teto no mês. Só se mostra; nunca se paga. */
export interface ComparacaoPeloTeto {
  limiteMensalHoras: number
  minutosTrabalhados: number
  minutosExtras: number
  valorCentavos: number
  porTurnoCentavos: number
  diferencaCentavos: number
  explicacao: string
}

export const mesDosDias = (dias: readonly DiaTrabalhado[]) => dias.find(({ dia }) => ehDiaIso(dia))?.dia.slice(0, 7)

/** Só existe nos meses em que a semana legal já é menor que 44 horas. */
export function tetoPelaMediaDoDecreto(dias: readonly DiaTrabalhado[]): { tetoMin: number; texto: string } | null {
  const mes = mesDosDias(dias)
  if (!mes) return null
  const ultimo = ultimoDiaDoMes(mes)
  // The last day decides, so a month in which the shorter week starts halfway still gets a
  // ceiling.
  if (horasSemanaisLegais(ultimo) >= JORNADAS_LEGAIS[0].horasSemanais) return null
  const semanas = Array.from({ length: Number(ultimo.slice(8)) }, (_, i) => horasSemanaisLegais(somarDias(ultimo, -i)))
  // A day is worth a seventh of its week: 30 days at 42 h give 30 × 42 × 60 / 7 = 10,800 minutes,
  // or 180 h.
  const tetoMin = Math.round((semanas.reduce((soma, horas) => soma + horas) * 60) / 7)
  const distintas = [...new Set(semanas)].sort((a, b) => b - a).map(horas => `${horas} h`)
  return {
    tetoMin,
    texto: `${distintas.join(' e ')} por semana em ${semanas.length} dias = ${formatarHorasDecimais(tetoMin / 60)} h no mês`,
  }
}

export interface MesPagoPorTurno {
  dias: readonly ExtraDoDia[]
  baseCentavos: number
  parametrosNoDia: (dia: Dia) => { percentualComum: number; divisorHoras: number }
  dsrSobre: (centavos: number) => number
  porTurnoCentavos: number
}

function comparar(diferenca: number): string {
  if (!diferenca) return 'daria o mesmo valor'
  return `pagaria ${formatarCentavos(Math.abs(diferenca))} a ${diferenca < 0 ? 'menos' : 'mais'}`
}

export function comparacaoPeloTeto(
  { dias, baseCentavos, parametrosNoDia, dsrSobre, porTurnoCentavos }: MesPagoPorTurno,
  tetoMin: number,
  frase: (texto: string) => string,
  limiteMensalHoras: number,
): ComparacaoPeloTeto | null {
  // Written as a negation so that NaN is refused along with zero and negatives.
  if (!(tetoMin > 0)) return null
  let [minutosTrabalhados, minutosExtras] = [0, 0]
  const porPercentual = new Map<number, number>()
  // Order matters, since the days past the ceiling bring their own percentage and divisor. Sorting
  // a copy leaves the caller's array as it was.
  for (const { dia, minutosTrabalhados: doDia } of [...dias].sort((a, b) => a.dia.localeCompare(b.dia))) {
    // With a ceiling of 10,800 and 10,500 already worked, a 660-minute day adds 360. Once past the
    // ceiling, the inner max is the running total and the whole day counts.
    const extras = Math.max(0, minutosTrabalhados + doDia - Math.max(tetoMin, minutosTrabalhados))
    minutosTrabalhados += doDia
    minutosExtras += extras
    const { percentualComum, divisorHoras } = parametrosNoDia(dia)
    const semAdicional = extras * valorDaHora(baseCentavos, divisorDeHorasNaData(divisorHoras, dia))
    porPercentual.set(percentualComum, (porPercentual.get(percentualComum) ?? 0) + semAdicional)
  }
  // The 6000 joins 60 minutes per hour and 100 for the percentage: 60 minutes at 1,000 centavos
  // and 50% give 60,000 × 150 / 6000 = 1,500. The sums are rounded here, once, so that daily
  // roundings don't pile up.
  const dasHoras = Math.round(somaDe([...porPercentual], ([percentual, soma]) => (soma * (100 + percentual)) / 6000))
  const valorCentavos = dasHoras + dsrSobre(dasHoras)
  // Negative when the ceiling rule pays less; comparar words the sign.
  const diferencaCentavos = valorCentavos - porTurnoCentavos
  const extra = minutosExtras
    ? `${duracaoEmHoras(minutosExtras)} de extra, ${formatarCentavos(valorCentavos)}`
    : 'nenhuma hora extra'
  return {
    limiteMensalHoras,
    minutosTrabalhados,
    minutosExtras,
    valorCentavos,
    porTurnoCentavos,
    diferencaCentavos,
    explicacao: frase(
      `${duracaoEmHoras(minutosTrabalhados)} trabalhadas → ${extra}. O holerite paga por turno (${formatarCentavos(porTurnoCentavos)}); esta regra ${comparar(diferencaCentavos)}. Qual regra vale é decisão do contador: o sistema não troca sozinho.`,
    ),
  }
}

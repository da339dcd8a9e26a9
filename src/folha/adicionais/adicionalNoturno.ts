/*
 * Prices night work: it measures how much of each worked interval falls in the night band,
 * converts those clock minutes into payment hours, and works out the surcharge in cents with a
 * sentence explaining it. Callers pass parameters in the form `normalizarParametrosNoturno`
 * returns, then `calcularAdicionalNoturno` runs the punched intervals first and adds hand-entered
 * minutes on top. The monthly hour divisor is looked up by date in both parts, so one month can
 * mix two divisors. Nothing is kept between calls.
 */
import type { Dia } from '@/data/calendario/dias'
import { partesNoFuso } from '@/data/calendario/fuso'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { horarioDosMinutos, minutosNoturnos } from '@/escalas/jornada/horas'
import { divisorDeHorasNaData } from '@/escalas/jornada/jornadaLegal'
import { type IntervaloTrabalhado, minutosDoIntervalo } from '@/ponto/frequencia/diasTrabalhados'
import { formatarHorasDecimais, normalizarDivisor } from './valorDaHora'

/**
 * A configured percentage below this is raised to it, so config can improve on the floor but not
 * go under it.
 */
export const PERCENTUAL_MINIMO_NOTURNO = 20

/** `config/dp.noturno`. */
export interface ParametrosNoturno {
  percentual: number
  /** A faixa noturna, em minutos depois da meia-noite. */
  inicioMin: number
  fimMin: number
  /** A hora noturna tem 52min30. */
  horaReduzida: boolean
  divisorHoras: number
}

export interface AdicionalNoturno {
  minutosRelogio: number
  horasDePagamento: number
  valorCentavos: number
  explicacao: string
}

/**
 * Missing or non-numeric percentages count as 0 and so end at 20. The band defaults to 1320 and
 * 300 minutes (22:00 to 05:00); `??` rather than `||` keeps a configured 0, which is midnight, and
 * an explicit `false` for the reduced hour.
 */
export const normalizarParametrosNoturno = (dados?: Partial<ParametrosNoturno> | null): ParametrosNoturno => ({
  percentual: Math.max(PERCENTUAL_MINIMO_NOTURNO, Number(dados?.percentual) || 0),
  inicioMin: dados?.inicioMin ?? 22 * 60,
  fimMin: dados?.fimMin ?? 5 * 60,
  horaReduzida: dados?.horaReduzida ?? true,
  divisorHoras: normalizarDivisor(dados?.divisorHoras),
})

/**
 * The band is compared with the local time of day at the start plus the duration, so an interval
 * crossing midnight needs no splitting here.
 */
function minutosNoturnosDoIntervalo(inicioMs: number, fimMs: number, parametros: ParametrosNoturno): number {
  const duracao = minutosDoIntervalo({ inicioMs, fimMs })
  if (!duracao) return 0
  return minutosNoturnos(partesNoFuso(inicioMs).minutosDoDia, duracao, parametros.inicioMin, parametros.fimMin)
}

/** Em dobro, para a conta ficar nos inteiros. */
const minutosDeDuasHoras = ({ horaReduzida }: ParametrosNoturno): number => (horaReduzida ? 105 : 120)

/**
 * With the reduced hour, 420 clock minutes give 840 / 105 = 8 payment hours; without it, 840 / 120
 * = 7.
 */
export const horasNoturnasDePagamento = (minutos: number, parametros: ParametrosNoturno): number =>
  minutos > 0 ? (minutos * 2) / minutosDeDuasHoras(parametros) : 0

export function valorDoAdicionalNoturno(minutos: number, salarioCentavos: number, parametros: ParametrosNoturno) {
  // Written as a negated test so that NaN, like zero or a negative, yields 0 instead of spreading
  // into the total.
  if (!(minutos > 0 && salarioCentavos > 0)) return 0
  const { percentual, divisorHoras } = parametros
  // One division and one rounding at the end, so no cent is lost midway. For 420 minutes, a salary
  // of 220000 cents, 20% and divisor 220: 3696000000 / 2310000 = 1600 cents, which is 8 hours at
  // 1000 cents times 20%.
  return Math.round(
    (minutos * 2 * salarioCentavos * percentual) / (minutosDeDuasHoras(parametros) * divisorHoras * 100),
  )
}

function explicar(minutos: number, parametros: ParametrosNoturno): string {
  const { inicioMin, fimMin, horaReduzida } = parametros
  const faixa = [inicioMin, fimMin].map(minuto => `${horarioDosMinutos(minuto).slice(0, 2)}h`).join(' às ')
  if (!minutos) return `Nenhuma hora trabalhada na faixa noturna (${faixa}).`
  const relogio = duracaoEmHoras(minutos)
  const percentual = formatarHorasDecimais(parametros.percentual)
  const horas = formatarHorasDecimais(horasNoturnasDePagamento(minutos, parametros))
  return horaReduzida
    ? `${relogio} de relógio na faixa ${faixa} valem ${horas} horas de pagamento — a hora noturna tem 52min30 (art. 73 §1º). Sobre elas, ${percentual}% de acréscimo.`
    : `${relogio} na faixa ${faixa}, com ${percentual}% de acréscimo (hora noturna de 60 minutos).`
}

/** Quando a jornada legal cai no meio do mês, cada noite vale pelo divisor do dia em que começou. */
function noturnoDosIntervalos(
  intervalos: readonly IntervaloTrabalhado[],
  salarioCentavos: number,
  parametros: ParametrosNoturno,
): AdicionalNoturno {
  // Minutes are pooled per divisor before pricing, so rounding happens once per divisor and not
  // once per night.
  const porDivisor = new Map<number, number>()
  for (const { inicioMs, fimMs } of intervalos) {
    const minutos = minutosNoturnosDoIntervalo(inicioMs, fimMs, parametros)
    if (!minutos) continue
    // The date comes from the local start of the interval, so a night that runs past midnight into
    // a new divisor keeps the old one.
    const divisor = divisorDeHorasNaData(parametros.divisorHoras, partesNoFuso(inicioMs).dataISO)
    porDivisor.set(divisor, (porDivisor.get(divisor) ?? 0) + minutos)
  }
  let [minutosRelogio, valorCentavos] = [0, 0]
  for (const [divisorHoras, minutos] of porDivisor) {
    minutosRelogio += minutos
    // The spread replaces the configured divisor with the one found for this group; passing
    // `parametros` alone would price every night alike.
    valorCentavos += valorDoAdicionalNoturno(minutos, salarioCentavos, { ...parametros, divisorHoras })
  }
  return {
    minutosRelogio,
    horasDePagamento: horasNoturnasDePagamento(minutosRelogio, parametros),
    valorCentavos,
    explicacao: explicar(minutosRelogio, parametros),
  }
}

/** `manuais` são as horas lançadas na Prévia; o `dia` delas diz por que divisor valem. */
export function calcularAdicionalNoturno(
  intervalos: readonly IntervaloTrabalhado[],
  salarioCentavos: number,
  parametros: ParametrosNoturno,
  manuais: { minutos: number; dia: Dia } | null = null,
): AdicionalNoturno {
  const doPonto = noturnoDosIntervalos(intervalos, salarioCentavos, parametros)
  if (!manuais?.minutos) return doPonto
  const { minutos, dia } = manuais
  const divisorHoras = divisorDeHorasNaData(parametros.divisorHoras, dia)
  const minutosRelogio = doPonto.minutosRelogio + minutos
  // Hand-entered minutes are priced and rounded apart from the punched ones, because their divisor
  // may differ. The punched explanation is kept whole and the manual part is appended, so its
  // figures still describe the punches alone.
  return {
    minutosRelogio,
    horasDePagamento: horasNoturnasDePagamento(minutosRelogio, parametros),
    valorCentavos:
      doPonto.valorCentavos + valorDoAdicionalNoturno(minutos, salarioCentavos, { ...parametros, divisorHoras }),
    explicacao: `${doPonto.explicacao} Mais ${duracaoEmHoras(minutos)} lançadas à mão na Prévia.`,
  }
}

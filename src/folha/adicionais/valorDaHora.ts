import { ehTempoParcial } from '@/cadastro/vinculo'

const DIVISOR_PADRAO = 220

export const normalizarDivisor = (divisor: unknown): number => Math.max(1, Number(divisor) || DIVISOR_PADRAO)

export const valorDaHora = (baseCentavos: number, divisor: number): number => (divisor > 0 ? baseCentavos / divisor : 0)

/** Cinco vezes as horas da semana dão as do mês, com os descansos. */
const SEMANAS_DO_MES = 5

/** Quem só trabalha parte da semana ganha por ela, e a hora que faz a mais não vale menos que as outras. */
export const divisorDaPessoa = (divisor: number, horasPorSemana: number | null): number =>
  ehTempoParcial(horasPorSemana) ? Math.min(divisor, horasPorSemana * SEMANAS_DO_MES) : divisor

/** "8", "7,5", "1,14". */
export const formatarHorasDecimais = (horas: number): string => String(Number(horas.toFixed(2))).replace('.', ',')

const DIVISOR_PADRAO = 220

export const normalizarDivisor = (divisor: unknown): number => Math.max(1, Number(divisor) || DIVISOR_PADRAO)

export const valorDaHora = (baseCentavos: number, divisor: number): number => (divisor > 0 ? baseCentavos / divisor : 0)

/** "8", "7,5", "1,14". */
export const formatarHorasDecimais = (horas: number): string => String(Number(horas.toFixed(2))).replace('.', ',')

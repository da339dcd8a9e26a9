/*
 * Gives the legal weekly hours in force on a date and derives from them the monthly divisor, the
 * daily limit of weekly escalas and the minutes above that limit. Everything goes through one
 * dated table, so a new limit needs only a new entry.
 */
import type { Dia } from '@/data/calendario/dias'
import { DIAS_DE_TRABALHO_POR_ESCALA } from './diasDaEscalaSemanal'

export interface JornadaLegal {
  vigenteDe: Dia
  horasSemanais: number
  fonte: string
  dataAConfirmar: boolean
}

/**
 * Keep the entries in ascending date order: the lookup takes the last one already in force. The
 * type demands at least one, which serves as the fallback.
 */
export const JORNADAS_LEGAIS: readonly [JornadaLegal, ...JornadaLegal[]] = [
  {
    vigenteDe: '1988-10-05',
    horasSemanais: 44,
    fonte: 'Constituição de 1988, art. 7º, XIII (redação original)',
    dataAConfirmar: false,
  },
  {
    vigenteDe: '2026-12-16',
    horasSemanais: 42,
    fonte: 'EC 141/2026, art. 6º, I (2 meses após a publicação de 16/10/2026)',
    dataAConfirmar: true,
  },
  {
    vigenteDe: '2027-12-16',
    horasSemanais: 40,
    fonte: 'EC 141/2026, art. 6º, II (1 ano após o prazo do inciso I)',
    dataAConfirmar: true,
  },
]

/** Só a forma "AAAA-MM-DD": o "dia 31" de qualquer mês serve para perguntar pelo fim dele. */
export const ehDataIso = (valor: unknown): valor is Dia =>
  typeof valor === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(valor)

/**
 * ISO dates compare correctly as text. An invalid date, or one before the first entry, gets the
 * first entry.
 */
export const jornadaLegalNaData = (data: unknown): JornadaLegal =>
  (ehDataIso(data) && JORNADAS_LEGAIS.findLast(({ vigenteDe }) => vigenteDe <= data)) || JORNADAS_LEGAIS[0]

export const horasSemanaisLegais = (data: unknown): number => jornadaLegalNaData(data).horasSemanais

export const divisorLegalDoMes = (data: unknown): number => horasSemanaisLegais(data) * 5

/** O divisor combinado vale enquanto não passar do que a lei dá naquele dia. */
export function divisorDeHorasNaData(divisor: unknown, data: unknown): number {
  const combinado = Number(divisor)
  if (!Number.isFinite(combinado) || combinado <= 0) return divisorLegalDoMes(data)
  // On 2026-12-16 the cap is 42 × 5 = 210: an agreed 220 drops to 210 and 180 stays. Without a
  // valid date no cap applies.
  return ehDataIso(data) ? Math.min(combinado, divisorLegalDoMes(data)) : combinado
}

/** Em minutos; só as escalas semanais têm um. */
export function limiteDiarioDaEscala(tipoJornada: string | null | undefined, data: unknown): number | null {
  const dias = DIAS_DE_TRABALHO_POR_ESCALA.get(tipoJornada ?? '')
  return dias ? Math.round((horasSemanaisLegais(data) * 60) / dias) : null
}

export function excessoDiario(
  tipoJornada: string | null | undefined,
  minutos: number,
  data: unknown,
): { acima: boolean; excedeMinPorDia: number; limiteDiarioMin: number | null } {
  const limiteDiarioMin = limiteDiarioDaEscala(tipoJornada, data)
  // For a 5x2 at 42 hours the limit is 2520 / 5 = 504, so 528 minutes exceed it by 24.
  const excesso = limiteDiarioMin !== null && Number.isFinite(minutos) ? Math.round(minutos) - limiteDiarioMin : 0
  return { acima: excesso > 0, excedeMinPorDia: Math.max(0, excesso), limiteDiarioMin }
}

/*
 * Turns the fare table and its usage counts into a list of fares with mode, display name, price in
 * cents and number of lines. Rows whose id matches no known mode or whose price cannot be read are
 * left out.
 */
import { inteiroPositivo, lerDecimalComCasas } from '@/data/texto/numeros'
import type { ModoDeTransporte } from '../../tipos'
import { lerTabelaGtfs } from './gtfs'

export interface TarifaDoFeed {
  fareId: string
  precoCentavos: number
  /** Quantas linhas a usam. */
  linhas: number
  modo: ModoDeTransporte
  nome: string
}

/**
 * The first match wins, so the narrower form must come first: with BRT ahead of BRT_EXEC, the
 * executive fare would take the common name.
 */
const MODOS_DO_FEED: readonly [RegExp, ModoDeTransporte, nome: string][] = [
  [/^BRT_EXEC/, 'brt', 'BRT Executivo'],
  [/^BRT/, 'brt', 'BRT'],
  [/^BUC/, 'onibus', 'Ônibus municipal'],
  [/^EXEC/, 'onibus', 'Ônibus executivo'],
  [/METR[OÔ]/, 'metro', 'Metrô'],
  [/CPTM|TREM/, 'trem', 'Trem'],
  [/BARCA/, 'barca', 'Barca'],
  [/VLT/, 'vlt', 'VLT'],
  [/[OÔ]NIBUS/, 'onibus', 'Ônibus'],
]

function modoDaTarifaDoFeed(fareId: string): Pick<TarifaDoFeed, 'modo' | 'nome'> | null {
  const achado = MODOS_DO_FEED.find(([forma]) => forma.test(fareId.toUpperCase()))
  return achado ? { modo: achado[1], nome: achado[2] } : null
}

type Usos = Readonly<Record<string, unknown>>

function lerUsos(usos: Usos | string | null | undefined): Usos {
  if (typeof usos !== 'string') return usos ?? {}
  try {
    // Text holding null, or text that is not JSON, ends as an empty object, so bad counts do not
    // stop the prices from being read.
    return JSON.parse(usos) ?? {}
  } catch {
    return {}
  }
}

export function lerTarifasDoFeed(fareAttributes: string, usos?: Usos | string | null): TarifaDoFeed[] {
  const linhasDe = lerUsos(usos)
  return lerTabelaGtfs(fareAttributes, ['fare_id', 'price']).flatMap(({ fare_id: fareId, price }) => {
    const tipo = modoDaTarifaDoFeed(fareId)
    // Dos dígitos: "4.35" vezes cem dá 434,99….
    const milionesimos = lerDecimalComCasas(price, 6)
    if (!tipo || !milionesimos.ok) return []
    // 4.35 read with six places is 4350000, and divided by 10000 gives 435 cents.
    const precoCentavos = inteiroPositivo(milionesimos.valor / 10_000)
    return { fareId, precoCentavos, linhas: inteiroPositivo(linhasDe[fareId]), ...tipo }
  })
}

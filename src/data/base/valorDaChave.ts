/*
 * Reads the values of a key in the Base and gives them as number, date or raw value. Each reader
 * goes through valorVigenteDaChave, and what is absent or of the wrong type ends as null, NaN or
 * an empty string instead of an exception.
 */
import { type Dia, ehDiaIso } from '../calendario/dias'
import { valorVigenteDaChave } from './consulta'
import type { BaseParaCalculo } from './linhas'

/** O que a Base não tem vira NaN, que estraga a conta à vista; um zero passaria por valor. */
export const numeroDaBase = (valor: unknown): number => (typeof valor === 'number' ? valor : Number.NaN)

/**
 * Null stands for both a missing key and a stored null.
 */
export const valorBrutoDaChave = (chave: string, baseLegal?: BaseParaCalculo): unknown =>
  valorVigenteDaChave(chave, baseLegal)?.valor ?? null

/**
 * A value stored as the text "11" gives NaN, not 11: nothing is parsed.
 */
export const valorDaChave = (chave: string, baseLegal?: BaseParaCalculo): number =>
  numeroDaBase(valorBrutoDaChave(chave, baseLegal))

export const campoNumericoDaChave = (chave: string, campo: string, baseLegal?: BaseParaCalculo): number =>
  numeroDaBase(valorVigenteDaChave(chave, baseLegal)?.complemento?.[campo])

/**
 * An empty string covers a missing field and a malformed date alike, so callers must test for it
 * before comparing dates.
 */
export function campoDeDataDaChave(chave: string, campo: string, baseLegal?: BaseParaCalculo): Dia {
  const valor = valorVigenteDaChave(chave, baseLegal)?.complemento?.[campo]
  return ehDiaIso(valor) ? valor : ''
}

/**
 * One percent is 10,000 parts per million: 46,500 becomes 4.65.
 */
export const percentualDoPpm = (ppm: number): number => ppm / 10_000

/*
 * Narrows unknown stored values to typed ones, giving back an empty result ('', null, [] or the
 * caller's default) when the shape is wrong, and formats numbers the pt-BR way. The numeric
 * readers stack: numero rejects NaN and infinities, numeroEntre adds a range, inteiroEntre adds
 * rounding.
 */
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import type { Motorista, PessoaDaFrota } from '../tipos'

/** O que está guardado pode ter vindo de qualquer aparelho: nenhum destes leitores lança. */
export const texto = (valor: unknown, maximo: number): string =>
  typeof valor === 'string' ? valor.slice(0, maximo) : ''

export const soLetrasEDigitos = (valor: string): string => valor.toUpperCase().replace(/[^A-Z0-9]/g, '')

export const numero = (valor: unknown): number | null =>
  typeof valor === 'number' && Number.isFinite(valor) ? valor : null

/**
 * Both ends count as inside; a value outside becomes null and is not pulled to the nearest end.
 */
export function numeroEntre(valor: unknown, de: number, ate: number): number | null {
  const lido = numero(valor)
  return lido !== null && lido >= de && lido <= ate ? lido : null
}

/**
 * The range is checked before rounding: with 1950 to 2100, 2024.6 becomes 2025, while 2100.4 is
 * null and not 2100.
 */
export function inteiroEntre(valor: unknown, de: number, ate: number): number | null {
  const lido = numeroEntre(valor, de, ate)
  return lido === null ? null : Math.round(lido)
}

export const umDe = <const T extends string, P>(valor: unknown, aceitos: readonly T[], padrao: P): T | P =>
  aceitos.find(aceito => aceito === valor) ?? padrao

/** Os textos da lista, uma vez cada um. */
export const textos = (valor: unknown): string[] => [
  ...new Set(comoLista(valor).filter(item => typeof item === 'string' && item !== '') as string[]),
]

/**
 * Keeps the stored order, not that of conhecidos: ['capo', 'capo', 'asa'] gives ['capo'] when
 * 'asa' is unknown.
 */
export const osConhecidos = <T extends string>(valor: unknown, conhecidos: readonly T[]): T[] =>
  textos(valor).filter((id): id is T => (conhecidos as readonly string[]).includes(id))

export const pessoas = (valor: unknown): PessoaDaFrota[] =>
  comoLista(valor)
    .map(comoMapa)
    .flatMap(({ uid, nome }) => (typeof uid === 'string' && uid ? { uid, nome: texto(nome, 120) } : []))

export const comMilhares = (valor: number): string => Math.round(valor).toLocaleString('pt-BR')

/**
 * Shifts the decimals, rounds and shifts back: 0.12345 with 3 goes through 123.45 and 123 to
 * 0.123.
 */
export const comCasas = (valor: number, casas: number): number => Math.round(valor * 10 ** casas) / 10 ** casas

/** "1.234,5": só as casas que tem. */
export const numeroBr = (valor: number, casas = 2): string =>
  valor.toLocaleString('pt-BR', { maximumFractionDigits: casas })

export const formatarKm = (km: number): string => `${numeroBr(km, 1)} km`

/** Como em `Motorista`. */
export const lerFichaDita = ({ funcionarioId }: Record<string, unknown>): Pick<Motorista, 'funcionarioId'> =>
  typeof funcionarioId === 'string' ? { funcionarioId: funcionarioId.slice(0, 128) } : {}

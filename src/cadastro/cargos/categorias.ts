/*
 * Holds the fixed list of union categories and converts between their keys, which the answers
 * store, and their display names, which a cargo row carries. A text outside the list has no key.
 */
import type { Cargo } from '../tipos'
import { normalizarNomeDeCargo } from './nomeDeCargo'

/** As categorias sindicais que o sistema conhece. As outras, a empresa escreve na função, e valem só ali. */
export const NOMES_DAS_CATEGORIAS = {
  vigilancia: 'Vigilância patrimonial',
  asseio: 'Asseio e conservação',
  bombeiroCivil: 'Bombeiro civil',
  outra: 'Outra categoria',
} as const

export type ChaveDaCategoria = keyof typeof NOMES_DAS_CATEGORIAS

export const categoriaValida = (valor: unknown): valor is ChaveDaCategoria =>
  typeof valor === 'string' && Object.hasOwn(NOMES_DAS_CATEGORIAS, valor)

export const chavesDasCategorias = Object.keys(NOMES_DAS_CATEGORIAS).filter(categoriaValida)

/**
 * Takes the display name, not the key: "vigilancia patrimonial" gives "vigilancia", while
 * "vigilancia" alone gives null.
 */
export function chaveDaCategoria(nome: unknown): ChaveDaCategoria | null {
  const procurado = normalizarNomeDeCargo(nome)
  return chavesDasCategorias.find(chave => normalizarNomeDeCargo(NOMES_DAS_CATEGORIAS[chave]) === procurado) ?? null
}

/**
 * A missing company, a missing entry and a blank text all end as null.
 */
export const categoriaDaFuncaoNaEmpresa = (cargo: Cargo | null | undefined, empresaId: string | null | undefined) =>
  (empresaId && cargo?.categoriaPorEmpresa?.[empresaId]?.trim()) || null

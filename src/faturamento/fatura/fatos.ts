/*
 * Keeps closed lists of tax values, derives union types from several of them, and narrows unknown
 * input to a listed value, or to null when nothing matches.
 */
import { rotulosDoTomador } from '@/cadastro/clientes/tomador'
import type { TipoDeTomador } from '@/cadastro/tipos'

/**
 * Object.keys is typed as plain strings, so the cast restores the key type; the order is that of
 * the labels.
 */
export const tiposDeTomador = Object.keys(rotulosDoTomador) as readonly TipoDeTomador[]
export const regimesTributarios = ['simples', 'presumido', 'real', 'mei'] as const
const anexosDoSimples = ['III', 'IV', 'V'] as const
export const familiasInss = [
  'geral',
  'limpeza',
  'limpeza-hospitalar',
  'transporte-passageiros',
  'monitoramento',
] as const
export const naturezasIrrf = ['vigilancia_limpeza_mo', 'profissional'] as const

export type RegimeTributario = (typeof regimesTributarios)[number]
export type AnexoDoSimples = (typeof anexosDoSimples)[number]
export type FamiliaInss = (typeof familiasInss)[number]

export const valorDaLista = <T extends string>(lista: readonly T[], valor: unknown): T | null =>
  lista.find(item => item === valor) ?? null

/**
 * Zero passes; -1, 1.5, NaN and the string '5' all give null.
 */
export const inteiroNaoNegativo = (valor: unknown): number | null =>
  typeof valor === 'number' && Number.isSafeInteger(valor) && valor >= 0 ? valor : null

/** A ficha da empresa guarda "I-III"; para quem presta serviço, é o III. */
export const lerAnexoDoSimples = (valor: unknown): AnexoDoSimples | null =>
  valor === 'I-III' ? 'III' : valorDaLista(anexosDoSimples, valor)

/*
 * Small helpers that read a person's record for the file writers and phrase what the checks found.
 * They return plain strings or lists, and missing data becomes an empty or blank value instead of
 * an exception.
 */
import { soDigitos, textoAparado } from '@/data/texto/basico'
import { cartaoDoSistema } from '../../transporte/cartoes'
import type { FichaDoArquivo } from './tipos'

export const CORRIJA_NA_FICHA = 'corrija na ficha da pessoa (Pessoas → Colaboradores)'
const NOMES_A_VISTA = 6

/**
 * Only null or undefined falls through to the eSocial data; an empty string in sexo is kept as the
 * answer.
 */
export const sexoDaFicha = ({ sexo, esocial }: FichaDoArquivo): string => sexo ?? esocial?.sexo ?? ''

/**
 * Anything but an uppercase M or F becomes one space, so the column keeps its width of one.
 */
export const letraDoSexo = (letra: string): string => (letra === 'M' || letra === 'F' ? letra : ' ')

/**
 * Without a sistema the card lookup is skipped altogether. A person with no transport voucher data
 * is tolerated too.
 */
export const cartaoDaFicha = ({ valeTransporte }: FichaDoArquivo, sistema: string | null): string =>
  textoAparado(sistema && cartaoDoSistema(valeTransporte?.cartoes, sistema)?.numero)

/** Quem digita o CPF numa planilha perde os zeros da frente. */
export const cpfCompleto = (cpf: unknown): string => soDigitos(cpf).padStart(11, '0')

/**
 * Eight names come out as the first six followed by " e mais 2"; exactly six come out with no
 * suffix.
 */
export const listaDeNomes = (nomes: readonly string[]): string =>
  nomes.slice(0, NOMES_A_VISTA).join(', ') +
  (nomes.length > NOMES_A_VISTA ? ` e mais ${nomes.length - NOMES_A_VISTA}` : '')

/**
 * Blank values are not counted, so two people without a document are not reported as duplicates.
 * Pairs come out in order of first appearance: A, B, A gives only [A, 2].
 */
export function repetidos(valores: readonly string[]): [valor: string, vezes: number][] {
  const vezes = new Map<string, number>()
  for (const valor of valores) if (valor) vezes.set(valor, (vezes.get(valor) ?? 0) + 1)
  return [...vezes].filter(([, quantas]) => quantas > 1)
}

/** As frases das conferências que deram errado. */
export const soAsFrases = (achados: readonly (string | false | null | undefined)[]): string[] =>
  achados.filter((achado): achado is string => !!achado)

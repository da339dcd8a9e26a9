/*
 * Works out which conventions a post can choose from and which wage floor serves as reference for
 * its category. Library texts are filtered by state and category, grouped by territorial base and
 * reduced to one per base for the month asked; conventions known only through the benefit policies
 * are gathered separately. Months and dates are compared as ISO text.
 */
import { politicasAplicaveis } from '@/beneficios/politica/escolha'
import type { PoliticaBeneficio } from '@/beneficios/tipos'
import { daBiblioteca } from '@/convencoes/regua/biblioteca'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto, normalizarTexto } from '@/data/texto/basico'

/** As categorias de um posto, cada uma com a função cujo piso serve de referência. */
const FUNCAO_DE_REFERENCIA = { vigilancia: 'vigilante', asseio: 'asg', bombeiroCivil: 'bombeiroCivil' } as const

export type CategoriaDoPosto = keyof typeof FUNCAO_DE_REFERENCIA

export const CATEGORIAS_DO_POSTO = Object.keys(FUNCAO_DE_REFERENCIA) as CategoriaDoPosto[]

/**
 * Municipalities are normalised and sorted, so that listing them in another order does not split
 * one base in two.
 */
const baseDe = ({ municipios, sindicatoLaboral }: ConvencaoDaBiblioteca): string =>
  [...(municipios ?? []).map(normalizarTexto).sort(), normalizarTexto(sindicatoLaboral)].join('|')

/**
 * Both ends count by whole month: a text ending on 2025-04-15 still holds for 2025-04, but not for
 * 2025-05. Without an end it stays open.
 */
const valeNoMes = ({ vigenteDe, vigenteAte }: ConvencaoDaBiblioteca, mes: Mes): boolean =>
  vigenteDe.slice(0, 7) <= mes && (!vigenteAte || mes <= vigenteAte.slice(0, 7))

/** Uma por base: os textos de anos diferentes são a mesma convenção. */
export function convencoesCandidatas(
  convencoes: readonly ConvencaoDaBiblioteca[],
  uf: string,
  categoria: CategoriaDoPosto,
  mes: Mes,
): ConvencaoDaBiblioteca[] {
  const servem = convencoes.filter(c => c.uf === uf && c.categoria === categoria && c.tipo !== 'act')
  // A base with no text in force that month keeps its first one, so it does not vanish from the
  // choices.
  return Array.from(agruparPor(servem, baseDe).values(), textos => textos.find(c => valeNoMes(c, mes)) ?? textos[0]!)
}

export function pisoDeReferencia(convencao: ConvencaoDaBiblioteca, categoria: CategoriaDoPosto, mes: Mes) {
  // A floor without a starting date counts as the oldest, and one that starts mid-month already
  // holds for that month.
  const emVigor = (convencao.pisos ?? [])
    .filter(
      ({ funcao, aPartirDe }) => funcao === FUNCAO_DE_REFERENCIA[categoria] && (aPartirDe ?? '') <= ultimoDiaDoMes(mes),
    )
    .sort((a, b) => compararTexto(b.aPartirDe, a.aPartirDe))
  return emVigor[0]?.centavos ?? null
}

/** As que só existem como regra dos vales da empresa, fora da tabela: o posto também precisa poder escolhê-las. */
export function convencoesSoDosVales(
  politicas: readonly PoliticaBeneficio[] | undefined,
  tabela: readonly ConvencaoDaBiblioteca[],
) {
  const foraDaTabela = politicasAplicaveis(politicas).validas.flatMap(
    ({ convencaoId: id, instrumento, nome, uf, categoria, municipios }) =>
      id && instrumento !== 'ACT' && !daBiblioteca(tabela, id) ? { id, nome, uf, categoria, municipios } : [],
  )
  // Several policies may cite the same convention; keying by id leaves one entry.
  return [...mapaPorId(foraDaTabela).values()]
}

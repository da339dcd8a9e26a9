/*
 * Turns a benefit policy into the texts shown about it: a suggested name, its period, its scope
 * and the warnings about others that meet it. The warnings start from the valid policies of the
 * same category and state whose periods overlap. From there a company agreement is compared with
 * the conventions it falls under, while a convention is compared with others covering the same
 * place.
 */
import { categoriaValida, NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import { diaBr } from '@/data/calendario/textos'
import { convencaoDe, politicasAplicaveis, ultimoDia } from '../politica/escolha'
import { acordoAbaixoDaConvencao } from '../politica/regras'
import type { PoliticaBeneficio } from '../tipos'
import type { Politicas } from './lista'
import type { ConvencaoImportada } from './rascunhos'

export function nomeSugerido(lida: Pick<ConvencaoImportada, 'categoria' | 'uf' | 'vigenteDe' | 'vigenteAte'>): string {
  const { categoria, uf, vigenteDe: de, vigenteAte: ate } = lida
  const rotulo = categoriaValida(categoria) && categoria !== 'outra' ? NOMES_DAS_CATEGORIAS[categoria] : 'Convenção'
  // The Set merges equal years: 2025-01-01 to 2025-12-31 gives 2025, and 2025-05-01 to 2026-04-30
  // gives 2025/2026. Without both dates no year is written.
  const anos = de && ate ? ` ${[...new Set([de.slice(0, 4), ate.slice(0, 4)])].join('/')}` : ''
  return `${rotulo} — ${uf || '??'}${anos}`
}

export const periodoDa = ({ vigenteDe, vigenteAte }: Pick<PoliticaBeneficio, 'vigenteDe' | 'vigenteAte'>): string =>
  `de ${diaBr(vigenteDe) || '?'} ${vigenteAte ? `a ${diaBr(vigenteAte)}` : 'em diante'}`

export const abrangenciaDa = (politica: PoliticaBeneficio): string =>
  [
    politica.instrumento === 'ACT' && 'acordo de empresa',
    NOMES_DAS_CATEGORIAS[politica.categoria],
    politica.municipios?.map(municipio => `${municipio}/${politica.uf}`).join(', ') || `todo o estado ${politica.uf}`,
    periodoDa(politica),
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * Two periods overlap when each starts no later than the other's last day. A null last day is
 * replaced by the very date being compared, so that half holds and the period counts as
 * open-ended.
 */
const aoMesmoTempo = (a: PoliticaBeneficio, b: PoliticaBeneficio): boolean =>
  a.vigenteDe <= (ultimoDia(b) ?? a.vigenteDe) && b.vigenteDe <= (ultimoDia(a) ?? b.vigenteDe)

/**
 * Two empty lists match as two statewide policies. A statewide one against one with towns gives
 * false here, so the agreement branch below tests for empty lists itself.
 */
function noMesmoLugar({ municipios: uns }: PoliticaBeneficio, { municipios: outros }: PoliticaBeneficio): boolean {
  const chaves = new Set(uns.map(chaveDoNome))
  return uns.length + outros.length === 0 || outros.some(nome => chaves.has(chaveDoNome(nome)))
}

/** O que não impede a política de valer, mas quem a mantém precisa saber. */
export function avisosDaPolitica(politica: PoliticaBeneficio, politicas: Politicas): string[] {
  // Judged as if active, so a draft gets its warnings before it is switched on. A policy that
  // would be refused anyway gets none.
  if (!politicasAplicaveis([{ ...politica, situacao: 'ativa' }]).validas.length) return []
  const convencoes = politicasAplicaveis(politicas).validas.filter(
    outra =>
      outra.id !== politica.id &&
      outra.instrumento !== 'ACT' &&
      outra.categoria === politica.categoria &&
      chaveDoNome(outra.uf) === chaveDoNome(politica.uf) &&
      aoMesmoTempo(politica, outra),
  )
  if (politica.instrumento === 'ACT')
    return convencoes
      .filter(outra => !outra.municipios.length || !politica.municipios.length || noMesmoLugar(politica, outra))
      .flatMap(convencao => acordoAbaixoDaConvencao(politica, convencao))
  // Policies with the same convencaoDe are not rivals, so they raise no warning against each
  // other.
  return convencoes
    .filter(outra => noMesmoLugar(politica, outra) && convencaoDe(outra) !== convencaoDe(politica))
    .map(
      ({ nome }) =>
        `"${nome}" vale no mesmo lugar e no mesmo período: cada posto de lá precisa escolher uma das duas, senão o vale sai pelo perfil de benefício.${politica.convencaoId ? '' : ' Para esta aparecer no posto, preencha nela "Convenção do cadastro".'}`,
    )
}

/*
 * Finds the code a company uses for each verba in a given month. An open month takes the answer
 * from rubricasPorVerba; a closed one goes through ligadasEm, which rebuilds the links as they
 * stood at the closing instant. leitorDosCodigos puts a cache in front for callers that ask once
 * per person.
 */
import { type RubricaDaEmpresa, rubricaValeNaCompetencia } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { todosNaData } from '@/data/passado/passado'
import { rubricasPorVerba } from '../rubricasPorVerba'

export type CodigosDasVerbas = ReadonlyMap<string, string>

/**
 * A current link counts from verbaDesde on; an undone one counts from desde up to, but not
 * including, ate. If a verba moves from 101 to 202 at noon, a payroll closed at noon gets 202 and
 * one closed just before gets 101. A missing start sets no lower limit.
 */
function ligadasEm(rubricas: readonly RubricaDaEmpresa[], instante: number): CodigosDasVerbas {
  const jaValia = (desde?: string) => !desde || Date.parse(desde) <= instante
  const deHoje = rubricas.flatMap(rubrica =>
    rubrica.dados.verba && jaValia(rubrica.verbaDesde) ? { verba: rubrica.dados.verba, rubrica } : [],
  )
  const desfeitas = rubricas.flatMap(rubrica =>
    (rubrica.periodosDaVerba ?? [])
      .filter(({ desde, ate }) => jaValia(desde) && instante < Date.parse(ate))
      .map(({ verba }) => ({ verba, rubrica })),
  )
  const codigos = new Map<string, string>()
  // Current links are read first and the first code found for a verba stays, so an undone link
  // only fills a gap.
  for (const { verba, rubrica } of [...deHoje, ...desfeitas])
    if (!codigos.has(verba)) codigos.set(verba, rubrica.dados.codRubr || rubrica.codigo)
  return codigos
}

/** O código da empresa para cada verba: o de hoje, ou o que valia quando a folha foi fechada. */
export function codigosDasVerbas(
  tabelas: readonly RubricaDaEmpresa[],
  empresaId: string | null | undefined,
  competencia: Mes,
  fechadaEm?: string | null,
): CodigosDasVerbas {
  if (!empresaId || !ehMes(competencia)) return new Map()
  const rubricas = todosNaData(tabelas, diaDeReferencia(competencia)).filter(
    linha => linha.empresaId === empresaId && linha.tipo === 'rubrica' && rubricaValeNaCompetencia(linha, competencia),
  )
  if (fechadaEm) return ligadasEm(rubricas, Date.parse(fechadaEm))
  return new Map([...rubricasPorVerba(rubricas, competencia).porVerba].map(([verba, { codRubr }]) => [verba, codRubr]))
}

/** Para muita gente: a conta se faz uma vez por empresa e fechamento. */
export function leitorDosCodigos(tabelas: readonly RubricaDaEmpresa[], competencia: Mes) {
  const lidos = new Map<string, CodigosDasVerbas>()
  return (empresaId: string, fechadaEm?: string | null): CodigosDasVerbas => {
    // tabelas and competencia are fixed when the reader is created, so they stay out of the key; a
    // change in either needs a new reader.
    const chave = `${empresaId}|${fechadaEm}`
    if (!lidos.has(chave)) lidos.set(chave, codigosDasVerbas(tabelas, empresaId, competencia, fechadaEm))
    return lidos.get(chave)!
  }
}

/*
 * Turns the yes or no marks of an older system into the incidence codes for INSS, IRRF and FGTS.
 * `lerMarca` reads a cell, `deduzirIncidencias` combines the marks with the standard rubric of the
 * same nature, and `reproporIncidencias` repeats the deduction when the nature or type changes.
 * Both deductions rest on the TRIBUTOS table, which says which codes a simple mark may decide.
 */
import { normalizarTexto } from '@/data/texto/basico'
import { CAMPOS_DE_INCIDENCIA, type CampoDeIncidencia, INCIDENCIAS, type Incidencias } from '../incidencias'
import { RUBRICAS_PADRAO } from '../rubricasPadrao'
import type { CamposDaRubrica } from '../tabela/validarRubrica'
import type { MarcasDeIncidencia } from './tipos'

const BASE_MENSAL = '11'
const BASE_DO_DECIMO = '12'
const NATUREZAS_DO_DECIMO = ['5001', '5005', '5504', '6001', '6002']

/** `comuns` são os códigos que um sim ou não pode decidir; retenções, deduções e isenções não se deduzem de uma marca. */
const TRIBUTOS: Record<CampoDeIncidencia, { marca: keyof MarcasDeIncidencia; naoIncide: string; comuns: string[] }> = {
  codIncCP: { marca: 'cp', naoIncide: '00', comuns: ['00', '11', '12'] },
  codIncIRRF: { marca: 'irrf', naoIncide: '9', comuns: ['9', '11', '12', '13'] },
  codIncFGTS: { marca: 'fgts', naoIncide: '00', comuns: ['00', '11', '12'] },
}

/**
 * Three answers: true, false, or null when the text is neither. Null must stay apart from false,
 * because a missing mark falls back to the standard rubric while a "no" does not. '1' and '-1' are
 * yes, '0' is no, and '11' gives null.
 */
export function lerMarca(valor: unknown): boolean | null {
  const texto = normalizarTexto(valor).trim()
  if (/^(s|sim|x|t|true|v|verdadeiro|incide|-?1)$/.test(texto)) return true
  return /^(n|nao|nao incide|f|false|falso|0)$/.test(texto) ? false : null
}

export function deduzirIncidencias({
  natRubr = '',
  tpRubr,
  ...marcas
}: Pick<CamposDaRubrica, 'natRubr' | 'tpRubr'> & MarcasDeIncidencia): Incidencias & { avisos: string[] } {
  const daNatureza = RUBRICAS_PADRAO.filter(padrao => padrao.natRubr === natRubr)
  // Prefers the standard rubric of the same type, then the first one of that nature. With none,
  // the marks alone decide.
  const referencia = daNatureza.find(padrao => padrao.tpRubr === tpRubr) ?? daNatureza[0]
  const avisos: string[] = []

  function deduzir(campo: CampoDeIncidencia): string {
    const { marca, naoIncide, comuns } = TRIBUTOS[campo]
    const padrao = referencia?.[campo]
    // Order matters here. A standard code outside `comuns` wins even over a "no": if INSS is '31'
    // in the standard, it stays '31'. Next comes an explicit "no", then a "yes" that agrees with
    // the standard.
    if (padrao && !comuns.includes(padrao)) return padrao
    if (marcas[marca] === false) return naoIncide
    if (marcas[marca] && padrao && padrao !== naoIncide) return padrao
    // Reached when the mark is yes but the standard is absent or says it does not apply. The
    // listed natures take '12' and the others '11'.
    if (marcas[marca]) return NATUREZAS_DO_DECIMO.includes(natRubr) ? BASE_DO_DECIMO : BASE_MENSAL
    const como = padrao ? 'como na rubrica padrão desta natureza' : '"não incide"'
    avisos.push(`O ${INCIDENCIAS[campo].tributo} veio sem marcação — ficou ${como}.`)
    return padrao ?? naoIncide
  }

  const codigos = {
    codIncCP: deduzir('codIncCP'),
    codIncIRRF: deduzir('codIncIRRF'),
    codIncFGTS: deduzir('codIncFGTS'),
  }
  avisos.push('As incidências foram deduzidas do "incide sim/não" do sistema anterior — o contador confere.')
  return { ...codigos, avisos }
}

/** Mudada a natureza ou o tipo, o que se deduziu das marcas se deduz de novo; o que a pessoa digitou, não. */
export function reproporIncidencias(
  atuais: CamposDaRubrica,
  mudanca: CamposDaRubrica,
  marcas: MarcasDeIncidencia | null | undefined,
): { dados: CamposDaRubrica; repropostas: boolean } {
  const dados = { ...atuais, ...mudanca }
  const { natRubr, tpRubr } = dados
  const mudou = natRubr !== atuais.natRubr || tpRubr !== atuais.tpRubr
  // Without marks there is nothing to deduce from. Having an incidence field as a key of `mudanca`
  // also stops the deduction, whatever its value, so a typed code is not overwritten.
  if (!marcas || !mudou || !natRubr?.trim() || CAMPOS_DE_INCIDENCIA.some(campo => campo in mudanca))
    return { dados, repropostas: false }
  const { avisos: _, ...codigos } = deduzirIncidencias({ natRubr, tpRubr, ...marcas })
  return { dados: { ...dados, ...codigos }, repropostas: true }
}

/*
 * Decides the ISS rate of a note and the approximate tax shares it declares. The rate is sought in
 * the municipality's register, then in the fiscal base, then in the contract, and the result
 * carries its origin and source. The approximate shares take that rate when no municipal
 * percentage was configured.
 */
import { BASE_MUNICIPAL, fonteEmTexto, municipioNaBase, servicoNaBase } from '../fiscal/baseMunicipal'
import type { PercentuaisAproximados } from '../fiscal/dadosFiscaisDaEmpresa'
import { issDoItem } from '../fiscal/municipios'
import type { MunicipioFiscal, RegimeDaNota, ServicoFiscal } from '../fiscal/tipos'
import type { Contrato } from '../tipos'
import type { TributosAproximados } from './tipos'

export interface AliquotaDoIss {
  /**
   * Null means no source gave a rate, which is different from a rate of 0.
   */
  pct: number | null
  origem: 'cadastro' | 'base' | 'contrato' | null
  fonte: string
}

export function aliquotaDoIssDaNota(
  nota: {
    municipio: MunicipioFiscal | null
    itemLc116: string | undefined
    servico: ServicoFiscal | null
    contrato?: Pick<Contrato, 'retencoes'> | null
  },
  base = BASE_MUNICIPAL,
): AliquotaDoIss {
  const nenhuma = { pct: null, origem: null, fonte: '' }
  if (!nota.municipio) return nenhuma
  const cadastrada = issDoItem(nota.municipio, nota.itemLc116)
  // Tested against null, so a registered rate of 0 is accepted and ends the search.
  if (cadastrada !== null) return { pct: cadastrada, origem: 'cadastro', fonte: 'Configuração fiscal → Municípios' }
  const daBase = servicoNaBase(municipioNaBase(nota.municipio.ibge, base), nota.servico)
  // An unverified entry does not set the rate, and the search goes on to the contract.
  if (daBase?.verificado && daBase.aliquota !== undefined)
    return { pct: daBase.aliquota, origem: 'base', fonte: fonteEmTexto(daBase) }
  const { issRetido, issPct } = nota.contrato?.retencoes ?? {}
  // The contract counts only with withholding switched on and a positive rate. A missing issPct
  // becomes NaN, which fails the comparison.
  return issRetido === true && Number(issPct) > 0
    ? { pct: Number(issPct), origem: 'contrato', fonte: 'o ISS retido configurado no contrato' }
    : nenhuma
}

/** PIS 0,65, COFINS 3, e IRPJ 4,8 e CSLL 2,88 sobre o lucro presumido de 32%. */
const FEDERAL_APROXIMADO_PCT = 11.33

export function tributosAproximados(
  { opSimpNac }: Pick<RegimeDaNota, 'opSimpNac'>,
  issPct: number | null,
  { pTotTribSN, pTotTribFed, pTotTribEst, pTotTribMun }: PercentuaisAproximados,
): TributosAproximados {
  if (opSimpNac === 2) return { tipo: 'indicador' }
  // Without a configured percentage, or with one of 100 or more, this regime falls to the
  // percentages below, where the federal share defaults to 0.
  if (opSimpNac === 3 && pTotTribSN !== undefined && pTotTribSN < 100) return { tipo: 'simples', pct: pTotTribSN }
  // The municipal share is rounded in two steps because of binary fractions: 1.005 × 100 gives
  // 100.4999… and would round to 1, while passing through 10050 and 100.5 gives 1.01. A missing
  // state percentage does not mark the result as estimated.
  return {
    tipo: 'percentual',
    fed: pTotTribFed ?? (opSimpNac === 1 ? FEDERAL_APROXIMADO_PCT : 0),
    est: pTotTribEst ?? 0,
    mun: pTotTribMun ?? Math.round(Math.round((issPct ?? 0) * 10_000) / 100) / 100,
    estimado: pTotTribFed === undefined || pTotTribMun === undefined,
  }
}

/*
 * Turns the withholding settings stored in a contract into a complete rule, and describes or
 * criticises them for the user. `normalizarRegraDeRetencao` replaces unreadable values with
 * defaults so that calculation can go on, which is why `problemasDaRegraDeRetencao` looks at the
 * stored values instead: after normalisation the fault would no longer be visible. Both rely on
 * the same `lerNumero`, so what one replaces the other reports, except for blanks.
 */
import { ehMapa } from '@nuvem/comum/valores'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { porTributo, TRIBUTOS, TRIBUTOS_RETIDOS, type TributoRetido } from '@/data/base/tributosRetidos'
import { percentualEmTexto } from '@/data/texto/numeros'
import { familiasInss, valorDaLista } from '../fatura/fatos'
import type { Contrato } from '../tipos'
import { DEZ_REAIS } from './contas'
import { textoDaRetencaoDoOrgaoFederal } from './parametrosLegais'
import type { RegraDeRetencao } from './tipos'

export type ComRegra = Pick<Contrato, 'retencoes'>

const NUMEROS_PADRAO = {
  ...porTributo('Pct', tributo => TRIBUTOS_RETIDOS[tributo].pctPadrao),
  pccMinimoCentavos: DEZ_REAIS,
  materialDiscriminadoCentavos: 0,
  valeTransporteCentavos: 0,
  alimentacaoCentavos: 0,
}
const DEDUCOES_EM_PERCENTUAL = ['materialDiscriminadoPct', 'valeTransportePct', 'alimentacaoPct'] as const
/**
 * The percentage deductions have no default; left unset, they stay absent from the rule.
 */
const NUMERICOS = [...(Object.keys(NUMEROS_PADRAO) as (keyof typeof NUMEROS_PADRAO)[]), ...DEDUCOES_EM_PERCENTUAL]
/**
 * Selected by the `Pct` ending of the name, so a new percentage field needs that ending to get the
 * 100% check.
 */
const PERCENTUAIS = NUMERICOS.filter(campo => campo.endsWith('Pct'))

const emBranco = (valor: unknown) => valor === undefined || valor === null || valor === ''

function lerNumero(valor: unknown): number | null {
  // Blank text is refused before conversion because `Number('')` is 0, which would read as a rate
  // of zero.
  const numero = typeof valor === 'number' || (typeof valor === 'string' && valor.trim()) ? Number(valor) : Number.NaN
  return Number.isFinite(numero) && numero >= 0 ? numero : null
}

export function normalizarRegraDeRetencao(gravada: Partial<RegraDeRetencao>): RegraDeRetencao {
  // Order matters: the defaults cover the stored numbers, and the loop below brings back the
  // readable ones. An `inssPct` of "onze" therefore ends as the default 11, never as text.
  const regra: RegraDeRetencao = {
    ...gravada,
    ...NUMEROS_PADRAO,
    ...porTributo('Retido', tributo => gravada[`${tributo}Retido`] === true),
    preveMaterial: gravada.preveMaterial === true,
    familia: valorDaLista(familiasInss, gravada.familia) ?? 'geral',
  }
  const padroes: Partial<RegraDeRetencao> = NUMEROS_PADRAO
  for (const campo of NUMERICOS)
    if (gravada[campo] !== undefined) regra[campo] = lerNumero(gravada[campo]) ?? padroes[campo] ?? 0
  // The two flags lean opposite ways: a stored value makes the customer a federal body only if it
  // is exactly true, but turns Siafi off only if it is exactly false.
  if (gravada.orgaoFederal !== undefined) regra.orgaoFederal = gravada.orgaoFederal === true
  if (gravada.pagaPeloSiafi !== undefined) regra.pagaPeloSiafi = gravada.pagaPeloSiafi !== false
  // This mark outranks a `pccPela` already stored.
  if (gravada.seguirLei?.pccPct === true) regra.pccPela = 'lei'
  return regra
}

/** A alíquota digitada continuaria igual quando a lei mudasse: quem marca o tributo pela primeira vez passa a seguir a lei. */
export const marcarRetencao = (
  regra: RegraDeRetencao,
  campo: `${TributoRetido}Retido`,
  marcado: boolean,
  aliquotaDoContador: boolean,
): RegraDeRetencao => ({
  ...regra,
  [campo]: marcado,
  ...(campo === 'pccRetido' && marcado && !regra.pccPela && !aliquotaDoContador && { pccPela: 'lei' }),
})

/** Nula no contrato que não guarda regra: dele nada se retém. */
export const regraDoContrato = (contrato: ComRegra | null | undefined): RegraDeRetencao | null =>
  ehMapa(contrato?.retencoes) ? normalizarRegraDeRetencao(contrato.retencoes) : null

export function problemasDaRegraDeRetencao(contrato: ComRegra | null | undefined): string[] {
  const gravada = contrato?.retencoes
  if (!ehMapa(gravada)) return []
  // A blank is not a fault, since the default covers it; text and negative numbers are.
  const ilegiveis = NUMERICOS.filter(campo => !emBranco(gravada[campo]) && lerNumero(gravada[campo]) === null)
  const altas = PERCENTUAIS.filter(campo => (lerNumero(gravada[campo]) ?? 0) > 100)
  return [
    ...ilegiveis.map(campo => `o percentual/valor "${campo}" das retenções do contrato está ilegível`),
    ...altas.map(campo => `a alíquota "${campo}" passa de 100%`),
  ]
}

/** A regra como o contrato a guarda: completada com os padrões, diria uma alíquota do ISS que ninguém disse. */
export function resumoDaRegraDeRetencao(gravada: Partial<RegraDeRetencao>, baseLegal?: BaseParaCalculo): string {
  const regra = normalizarRegraDeRetencao(gravada)
  const partes = TRIBUTOS.flatMap(tributo => {
    // For a federal body one sentence stands for PCC and IRRF together, so it appears even if PCC
    // is unmarked, and IRRF is skipped on the next line.
    if (regra.orgaoFederal && tributo === 'pcc') return textoDaRetencaoDoOrgaoFederal(baseLegal)
    if (!regra[`${tributo}Retido`] || (regra.orgaoFederal && tributo === 'irrf')) return []
    if (tributo === 'iss' && gravada.issPct === undefined) return 'ISS pela alíquota da cidade'
    const pelaLei = tributo === 'pcc' && regra.pccPela === 'lei'
    const pct = pelaLei ? '4,65% (só CSLL 1% nos pagamentos de 2027)' : percentualEmTexto(regra[`${tributo}Pct`])
    return `${TRIBUTOS_RETIDOS[tributo].rotulo} ${pct}`
  })
  return partes.join(' + ') || 'nenhuma retenção'
}

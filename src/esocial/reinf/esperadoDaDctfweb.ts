/*
 * Works out the expected DCTFWeb amount for a month, in cents: the eSocial's social security
 * total, less deductions and withheld credit, plus income tax. guiaDoMes takes the credit from the
 * Reinf check and the totals from the CNPJ's month, and esperadoDaDctfweb does the sums and
 * gathers the warnings. Without the S-5011 total, the expected amount is null and not zero.
 */
import { inteiroOuNulo } from '@/data/texto/numeros'
import type { ConferenciaDaReinf } from './conferencia'
import type { MesDoCnpj } from './tipos'

type TotalDoEsocial = { valores?: Readonly<Record<string, unknown>> } | null

export interface DadosDaGuia {
  creditoConfirmadoCentavos?: number | null
  /**
   * guiaDoMes adds the other establishments' forecast to this one, since the check forecasts only
   * its own; the confirmed credit is already the CNPJ's.
   */
  creditoPrevistoCentavos?: number | null
  /** O que a pessoa leu na DCTFWeb. */
  informadoCentavos?: number | null
  s5011?: TotalDoEsocial
  s5012?: TotalDoEsocial
}

export interface GuiaEsperada {
  origem: 'governo' | 'sem_esocial'
  previdenciaCentavos: number | null
  deducoesCentavos: number
  creditoCentavos: number
  creditoConfirmado: boolean
  creditoUsadoCentavos: number
  sobraCentavos: number
  /**
   * When null, the expected amount counts it as zero and a warning says so.
   */
  irrfCentavos: number | null
  esperadoCentavos: number | null
  informadoCentavos: number | null
  /**
   * Informed less expected, so it is positive when the DCTFWeb shows more; null while either one
   * is missing.
   */
  diferencaCentavos: number | null
  avisos: string[]
}

const se = (condicao: boolean, aviso: string) => (condicao ? [aviso] : [])

export function esperadoDaDctfweb({ s5011, s5012, ...dados }: DadosDaGuia): GuiaEsperada {
  const confirmado = inteiroOuNulo(dados.creditoConfirmadoCentavos)
  // The fallback tests for null, so a confirmed credit of 0 is not replaced by the forecast. The
  // floor at zero keeps a negative credit from raising the amount due.
  const creditoCentavos = Math.max(0, confirmado ?? inteiroOuNulo(dados.creditoPrevistoCentavos) ?? 0)
  const informadoCentavos = inteiroOuNulo(dados.informadoCentavos)
  const previdenciaCentavos = inteiroOuNulo(s5011?.valores?.totalCr)
  const comum = { previdenciaCentavos, creditoCentavos, creditoConfirmado: confirmado !== null, informadoCentavos }
  const doPrevisto = se(
    confirmado === null && creditoCentavos > 0,
    'O crédito ainda é o PREVISTO pelas notas: a Receita confirma quando o mês for fechado na Reinf (R-9011).',
  )
  // The credit is still shown, but none of it counts as used or left over, as there is no debt to
  // set it against.
  if (previdenciaCentavos === null)
    return {
      ...comum,
      origem: 'sem_esocial',
      deducoesCentavos: 0,
      creditoUsadoCentavos: 0,
      sobraCentavos: 0,
      irrfCentavos: null,
      esperadoCentavos: null,
      diferencaCentavos: null,
      avisos: [
        ...doPrevisto,
        'O eSocial deste mês ainda não voltou fechado (S-5011): sem ele não há valor esperado da guia. Feche a folha no eSocial.',
      ],
    }
  const { salarioFamilia, salarioMaternidade } = s5011?.valores ?? {}
  const deducoesCentavos = (inteiroOuNulo(salarioFamilia) ?? 0) + (inteiroOuNulo(salarioMaternidade) ?? 0)
  const devido = Math.max(0, previdenciaCentavos - deducoesCentavos)
  const irrfCentavos = inteiroOuNulo(s5012?.valores?.irrf)
  // With social security 1000, deductions 100 and credit 1200, devido is 900, the credit used is
  // 900 and 300 is left. An IRRF of 50 then makes the expected amount 50, because the credit does
  // not reduce income tax.
  const creditoUsadoCentavos = Math.min(creditoCentavos, devido)
  const sobraCentavos = creditoCentavos - creditoUsadoCentavos
  const esperadoCentavos = devido - creditoUsadoCentavos + (irrfCentavos ?? 0)
  return {
    ...comum,
    origem: 'governo',
    deducoesCentavos,
    creditoUsadoCentavos,
    sobraCentavos,
    irrfCentavos,
    esperadoCentavos,
    diferencaCentavos: informadoCentavos === null ? null : informadoCentavos - esperadoCentavos,
    avisos: [
      ...doPrevisto,
      ...se(irrfCentavos === null, 'O IRRF do mês (S-5012) ainda não voltou do eSocial: o esperado está sem ele.'),
      ...se(
        sobraCentavos > 0,
        'O crédito passa da previdência do mês: o que sobra fica para compensar ou restituir (PER/DCOMP Web).',
      ),
      'O crédito do INSS retido abate só as contribuições previdenciárias. Se a DCTFWeb mostrar outro número, a diferença se corrige no eSocial ou na Reinf, nunca na guia.',
    ],
  }
}

/** A guia é uma só para o CNPJ: abate o crédito de todos os estabelecimentos. */
export const guiaDoMes = (
  { creditoConfirmadoCentavos, creditoPrevistoCentavos }: ConferenciaDaReinf,
  { creditoPrevistoDosOutros, s5011, s5012 }: MesDoCnpj,
  informadoCentavos: number | null = null,
): GuiaEsperada =>
  esperadoDaDctfweb({
    creditoConfirmadoCentavos,
    creditoPrevistoCentavos: creditoPrevistoCentavos + creditoPrevistoDosOutros,
    informadoCentavos,
    s5011,
    s5012,
  })

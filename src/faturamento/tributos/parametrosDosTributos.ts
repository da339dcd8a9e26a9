/*
 * Gathers the federal and ISS rates, limits and start dates that the tax calculations share,
 * reading them from the legal base by key. The base is passed straight to the readers and nothing
 * is kept between calls, so a caller can supply another base and get figures consistent with it.
 * Two units leave this function, and mixing them would put a result off by a factor of one
 * hundred.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { campoDeDataDaChave, campoNumericoDaChave, percentualDoPpm, valorDaChave } from '@/data/base/valorDaChave'
import { taxaEmTexto } from '@/data/texto/numeros'

/**
 * One key holds both the increase and its fields: the limits and the separate start dates for IRPJ
 * and CSLL.
 */
const LC_224 = 'federal.presumido.acrescimo_lc224'
const ADICIONAL = 'federal.irpj.adicional'

export const referenciaLegalDoPresumido =
  'Lei 9.249/1995, arts. 3º, 15 e 20; LC 224/2025, art. 4º; IN RFB 2.305/2025, arts. 13–16 (base K1 §2 e §4)'

/** Presunções e alíquotas do lucro presumido em centésimos de ponto (10.000 é 100%); PIS, COFINS e ISS em percentual. */
export function parametrosDosTributos(baseLegal?: BaseParaCalculo) {
  // The base stores parts per million: 320_000 becomes 3_200 here, while percentual would turn it
  // into 32.
  const centesimos = (chave: string) => valorDaChave(chave, baseLegal) / 100
  const percentual = (chave: string) => percentualDoPpm(valorDaChave(chave, baseLegal))
  const acrescimoLc224 = valorDaChave(LC_224, baseLegal)
  // The increase multiplies the presumption instead of adding points to it: 3_200 with 100_000 ppm
  // becomes 3_520, that is 35.2%, not 42%.
  const comAcrescimo = (presuncao: number) => (presuncao * (1_000_000 + acrescimoLc224)) / 1_000_000
  const presuncaoIrpjServicos = centesimos('federal.presumido.presuncao_irpj_servicos_pct')
  const presuncaoCsllServicos = centesimos('federal.presumido.presuncao_csll_servicos_pct')
  // Read once because it serves both as the ceiling and as the proposal's default ISS.
  const issMaximo = percentual('iss.aliquota.maxima')
  return {
    presuncaoIrpjServicos,
    presuncaoCsllServicos,
    presuncaoIrpjAcrescida: comAcrescimo(presuncaoIrpjServicos),
    presuncaoCsllAcrescida: comAcrescimo(presuncaoCsllServicos),
    acrescimoLc224,
    limiteTrimestralLc224: campoNumericoDaChave(LC_224, 'limite_trimestral_centavos', baseLegal),
    limiteAnualLc224: campoNumericoDaChave(LC_224, 'limite_anual_centavos', baseLegal),
    inicioLc224Irpj: campoDeDataDaChave(LC_224, 'inicio_irpj', baseLegal),
    inicioLc224Csll: campoDeDataDaChave(LC_224, 'inicio_csll', baseLegal),
    aliquotaIrpj: centesimos('federal.irpj.aliquota_pct'),
    aliquotaAdicionalIrpj: centesimos(ADICIONAL),
    limiteTrimestralAdicionalIrpj: campoNumericoDaChave(ADICIONAL, 'limite_trimestral_centavos', baseLegal),
    limiteMensalAdicionalIrpj: campoNumericoDaChave(ADICIONAL, 'limite_mensal_centavos', baseLegal),
    aliquotaCsll: centesimos('federal.csll.aliquota_pct'),
    aliquotasPisCofins: {
      cumulativo: {
        pis: percentual('federal.pis.cumulativo_pct'),
        cofins: percentual('federal.cofins.cumulativa_pct'),
      },
      naoCumulativo: {
        pis: percentual('federal.pis.nao_cumulativo_pct'),
        cofins: percentual('federal.cofins.nao_cumulativa_pct'),
      },
    },
    issMinimo: percentual('iss.aliquota.minima'),
    issMaximo,
    issPadraoDaProposta: issMaximo,
    avisoLc224: `O acréscimo de ${taxaEmTexto(acrescimoLc224)} na presunção (LC 224/2025) é contestado no STF (ADIs 7.920 e 7.936). O sistema aplica por padrão; empresa com decisão judicial própria ajusta o percentual em Parâmetros.`,
  }
}

/**
 * Rounds to a number, not to text, so trailing zeros are not kept: 11.968 with two places gives
 * 11.97.
 */
export const comCasas = (numero: number, casas: number): number => Math.round(numero * 10 ** casas) / 10 ** casas

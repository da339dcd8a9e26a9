/*
 * Works out what a contract charges in a given month, whether it is in force then, and how many
 * months a period spans.
 */
import { ehMes, type Mes } from '@/data/calendario/dias'
import { reajustesQueValem, valorReajustadoDoMes } from '@/faturamento/contratos/valorDoMes'
import type { Contrato } from '@/faturamento/tipos'

/** Só diz o reajuste quando o valor do mês ainda é o de hoje. */
export function valorMensalNaCompetencia(contrato: Contrato, competencia: Mes) {
  const { valorCentavos, reajusteAplicado } = valorReajustadoDoMes(contrato, competencia)
  if (!reajusteAplicado || reajusteAplicado.em !== reajustesQueValem(contrato).at(-1)?.em) return { valorCentavos }
  const { em, indice, percentualPct } = reajusteAplicado
  return { valorCentavos, reajusteAplicado: { em, indice, percentualPct } }
}

/**
 * Compares whole months, so a term that starts on 2025-03-15 already covers 2025-03, and an absent
 * date leaves that side open.
 */
export const contratoVigenteNaCompetencia = ({ vigenciaInicio, vigenciaFim }: Contrato, competencia: Mes): boolean =>
  !(vigenciaInicio && competencia < vigenciaInicio.slice(0, 7)) &&
  !(vigenciaFim && competencia > vigenciaFim.slice(0, 7))

/**
 * 2024-11 gives 24,299 and 2025-02 gives 24,302, so that period counts 4 months, both ends
 * included.
 */
const ordinal = (mes: Mes) => Number(mes.slice(0, 4)) * 12 + Number(mes.slice(5))

export const mesesDoPeriodo = (de: Mes, ate: Mes): number =>
  ehMes(de) && ehMes(ate) ? Math.max(1, ordinal(ate) - ordinal(de) + 1) : 1

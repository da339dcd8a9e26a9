/*
 * Builds the context object for the billing calculation from the accountant's base, the fiscal
 * services and the `dp` config, with one joined loading and error state beside it.
 */
import { useMemo } from 'react'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { useBaseComOContador } from '@/data/contador/useBaseComOContador'
import { juntarLeituras } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { useServicosFiscais } from '../fiscal/useServicosFiscais'
import type { ContextoDoFaturamento } from './aFaturar'

/** O que `lerContextoDoFaturamento` lê no servidor: a linha e a fatura saem da mesma conta. */
export function useContextoDoFaturamento() {
  const { fonte, centralLigada, ...valores } = useBaseComOContador()
  const { config, ...servicos } = useServicosFiscais()
  const dp = useDoc<NonNullable<FeriadosDoAmbiente> & { id: string }>('config', 'dp')
  // Keeps the same object until one of its inputs changes. useAFaturar has it among its memo
  // dependencies, so a new object on each render would recompute the whole list.
  const contexto = useMemo(
    (): ContextoDoFaturamento => ({ centralLigada, config, fonte, calendarioUtil: calendarioDoPosto(null, dp.data) }),
    [centralLigada, config, fonte, dp.data],
  )
  return {
    contexto,
    ...juntarLeituras(servicos, valores, dp),
  }
}

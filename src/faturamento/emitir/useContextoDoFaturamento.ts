import { useMemo } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { useDoc } from '@/data/leituras/ganchos'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { useServicosFiscais } from '../fiscal/useServicosFiscais'
import type { ContextoDoFaturamento } from './aFaturar'

/** O que `lerContextoDoFaturamento` lê no servidor: a linha e a fatura saem da mesma conta. */
export function useContextoDoFaturamento(): { contexto: ContextoDoFaturamento; carregando: boolean } {
  const fonte = useFonteDaBase()
  const { config, carregando } = useServicosFiscais()
  const dp = useDoc<NonNullable<FeriadosDoAmbiente> & { id: string }>('config', 'dp')
  const contexto = useMemo(
    () => ({ centralLigada: false, config, fonte, calendarioUtil: calendarioDoPosto(null, dp.data) }),
    [config, fonte, dp.data],
  )
  return { contexto, carregando: carregando || dp.loading }
}

/*
 * Reads the alerts document and returns it raw beside a normalised conciliacao, which already
 * holds the defaults while loading, so check carregando before trusting it.
 */
import { useMemo } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { normalizarAlertaDeConciliacao } from './alertaDeConciliacao'
import { type AlertasFinanceiroConfig, DOCUMENTO_DOS_ALERTAS } from './outrosAlertas'

export function useAlertasFinanceiros() {
  const { data: config, carregando, erro } = useDoc<AlertasFinanceiroConfig>('config', DOCUMENTO_DOS_ALERTAS)
  const conciliacao = useMemo(() => normalizarAlertaDeConciliacao(config?.conciliacao), [config])
  return { config, conciliacao, carregando, erro }
}

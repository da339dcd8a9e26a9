import { useRef } from 'react'
import { useAmbiente, useDoc } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import type { ConfigDoPainel } from './tipos'

/** Os ajustes do painel, ao vivo. Numa falha fica o que se leu por último: a televisão da parede não volta ao padrão. */
export function useConfigDoPainel() {
  const { user } = useAuth()
  const dono = `${useAmbiente()}/${user?.uid ?? ''}`
  const { data, loading, error, semCopia } = useDoc<{ id: string } & ConfigDoPainel>('config', 'painel')
  const carregando = !user || loading || !!semCopia
  const lido = useRef<{ dono: string; config: ConfigDoPainel | null }>({ dono, config: null })
  if (lido.current.dono !== dono) lido.current = { dono, config: null }
  if (!carregando && !error) lido.current = { dono, config: data }
  return {
    config: lido.current.config,
    carregando,
    erro: error && (error.message || 'não consegui ler a configuração do painel'),
  }
}

import { useRef } from 'react'
import { useAmbiente, useDoc } from '@/data/leituras/ganchos'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { useAuth } from '@/sessao/contexto'
import type { ConfigDoPainel } from './tipos'

const SEM_INTERNET = 'sem internet, e este aparelho ainda não guardou o painel.'

/** Os ajustes do painel, ao vivo. Numa falha fica o que se leu por último: a televisão da parede não volta ao padrão. */
export function useConfigDoPainel() {
  const { user } = useAuth()
  const dono = `${useAmbiente()}/${user?.uid ?? ''}`
  const { data, carregando: lendo, erro, semCopia } = useDoc<{ id: string } & ConfigDoPainel>('config', 'painel')
  const nuncaLido = !useTemServidor() && !!semCopia
  const carregando = !nuncaLido && (!user || lendo || !!semCopia)
  const lido = useRef<{ dono: string; config: ConfigDoPainel | null }>({ dono, config: null })
  if (lido.current.dono !== dono) lido.current = { dono, config: null }
  if (!carregando && !erro && !nuncaLido) lido.current = { dono, config: data }
  return {
    config: lido.current.config,
    carregando,
    erro: nuncaLido ? SEM_INTERNET : erro && (erro.message || 'não consegui ler a configuração do painel'),
  }
}

import { useMemo } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { frasesDoRelatorio, tratamentosDoRelatorio } from '../textos/textosDoRelatorio'
import type { EventosConfig } from '../tipos'
import { funcoesDosEventos, textosDosEventos } from './textosDosLinks'

const SEM_CONFIG: EventosConfig = {}

/** As escolhas do ambiente sobre eventos, com o padrão de cada uma; uma leitura que falha vale como nenhuma escolha. */
export function useEventosConfig() {
  const { user } = useAuth()
  const { data, carregando, erro } = useDoc('config', 'eventos')
  const cfg = (data as EventosConfig | null) ?? SEM_CONFIG
  return useMemo(
    () => ({
      cfg,
      funcoes: funcoesDosEventos(cfg),
      textos: textosDosEventos(cfg as Record<string, unknown>),
      textosRelatorio: { frases: frasesDoRelatorio(cfg), tratamentos: tratamentosDoRelatorio(cfg) },
      pronto: !!user && !carregando,
      /** Para quem grava por cima do que há. */
      erro,
    }),
    [cfg, user, carregando, erro],
  )
}

export const useFuncoesDosEventos = (): string[] => useEventosConfig().funcoes

import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { podeLerColecao } from '@/data/leituras/portao'
import { semColecao } from '@/data/leituras/referencias'
import type { RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { useAuth } from '@/sessao/contexto'
import { type ContextoDaFrequencia, type FrequenciaDoMes, frequenciaDoMes } from './frequenciaDaPessoa'
import { useRegistrosDoPonto } from './useRegistrosDoPonto'

const UM_MINUTO = 60_000

/** O que vale para todas as pessoas de uma lista; os registros do ponto, cada pessoa à vista lê os seus. */
export interface FontesDaFrequencia extends Omit<ContextoDaFrequencia, 'escalas' | keyof RegistrosDoPonto> {
  agora: Date
}

/** Nulas para quem não pode ler tudo o que diz se uma pessoa trabalhou; ausentes enquanto não chegam. */
export type FontesLidas = FontesDaFrequencia | null | undefined

export function useFontesDaFrequencia(postos: readonly Posto[]): FontesLidas {
  const { ator } = useAuth()
  const le = !!ator && podeLerColecao('pontos_do_mes', ator) === 'assina'
  // Sem o relógio, ninguém se atrasaria enquanto a tela está aberta.
  const agora = useAgora(UM_MINUTO)
  const { config, carregando } = useParametrosDP()
  const calendarios = useMemo(() => calendariosDosPostos(postos, config), [postos, config])
  const { toleranciaAtrasoMin, minutosParaFalta } = config
  const fontes = useMemo(
    () => ({
      calendarios,
      tolerancias: { toleranciaAtrasoMin, minutosParaFalta },
      mes: diaNoFuso(agora).slice(0, 7),
      agora: new Date(agora),
    }),
    [calendarios, toleranciaAtrasoMin, minutosParaFalta, agora],
  )
  if (!le) return null
  return carregando ? undefined : fontes
}

/** Nula para quem não tem frequência a mostrar; ausente enquanto as batidas não chegam. */
export type FrequenciaLida = FrequenciaDoMes | null | undefined

export function useFrequenciaDoMes(
  pessoa: Funcionario,
  lotacao: Lotacao | undefined,
  fontes: FontesLidas,
): FrequenciaLida {
  const periodo = fontes && lotacao ? { de: `${fontes.mes}-01`, ate: ultimoDiaDoMes(fontes.mes) } : null
  const { registros, erro } = useRegistrosDoPonto(periodo, pessoa.id)
  // Também as dos outros postos e as que acabaram: por uma só, os dias delas seriam faltas, ou folgas trabalhadas.
  const escalas = useColecaoConferida(periodo ? 'escalas' : semColecao, onde('funcionarioId', '==', pessoa.id))
  const falhou = !!(erro || escalas.erro || escalas.semAcesso)
  const lotacoes = escalas.carregando ? null : escalas.data
  return useMemo(() => {
    if (fontes === null || !lotacao || falhou) return null
    if (!fontes || !registros || !lotacoes) return undefined
    return frequenciaDoMes({ ...fontes, ...registros, escalas: lotacoes }, pessoa, fontes.agora)
  }, [fontes, lotacao, pessoa, registros, lotacoes, falhou])
}

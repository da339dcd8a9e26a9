import { onde } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { useCollection } from '@/data/leituras/ganchos'
import { podeLerColecao } from '@/data/leituras/portao'
import { semColecao } from '@/data/leituras/referencias'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { useParametrosDP } from '@/folha/parametros'
import { useAuth } from '@/sessao/contexto'
import type { AjusteDeFrequencia, Batida } from '../tipos'
import { type ContextoDaFrequencia, type FrequenciaDoMes, frequenciaDoMes } from './frequenciaDaPessoa'

const UM_MINUTO = 60_000
/** Umas férias começadas antes disto já acabaram. */
const FERIAS_MAIS_LONGAS = 60
const AUSENCIA_MAIS_LONGA = 120

/** O relógio da tela: sem ele ninguém se atrasaria enquanto ela está aberta. */
function useMinutoAtual(): Date {
  const [agora, setAgora] = useState(() => new Date())
  useEffect(() => {
    const relogio = setInterval(() => setAgora(new Date()), UM_MINUTO)
    return () => clearInterval(relogio)
  }, [])
  return agora
}

/** O que vale para todas as pessoas de uma lista; as batidas e ausências, cada pessoa à vista lê as suas. */
export interface FontesDaFrequencia extends Omit<ContextoDaFrequencia, 'escalas' | 'pontos' | 'ocorrencias'> {
  agora: Date
}

/** Nulas para quem não pode ler tudo o que diz se uma pessoa trabalhou; ausentes enquanto não chegam. */
export type FontesLidas = FontesDaFrequencia | null | undefined

export function useFontesDaFrequencia(postos: readonly Posto[]): FontesLidas {
  const { ator } = useAuth()
  const le =
    !!ator && ['pontos', 'ocorrencias', 'ferias', 'frequencia_ajustes'].every(c => podeLerColecao(c, ator) === 'assina')
  const agora = useMinutoAtual()
  const mes = diaNoFuso(agora).slice(0, 7)
  const primeiro = `${mes}-01`
  const ferias = useCollection<Ferias>(
    le ? 'ferias' : semColecao,
    onde('inicio', '>=', somarDias(primeiro, -FERIAS_MAIS_LONGAS)),
  )
  const ajustes = useCollection<AjusteDeFrequencia>(
    le ? 'frequencia_ajustes' : semColecao,
    onde('data', '>=', primeiro),
  )
  const { config, loading } = useParametrosDP()

  const lendo = ferias.loading || ajustes.loading || loading
  const falhou = !!(ferias.error ?? ajustes.error)
  const indexados = useMemo(
    () => ({
      calendarios: calendariosDosPostos(postos, config),
      ferias: agruparPor(ferias.data, ({ funcionarioId }) => funcionarioId),
      ajustes: agruparPor(ajustes.data, ({ funcionarioId }) => funcionarioId),
      tolerancias: { toleranciaAtrasoMin: config.toleranciaAtrasoMin, minutosParaFalta: config.minutosParaFalta },
    }),
    [postos, config, ferias.data, ajustes.data],
  )
  const fontes = useMemo(() => ({ ...indexados, mes, agora }), [indexados, mes, agora])
  if (!le || falhou) return null
  return lendo ? undefined : fontes
}

/** Nula para quem não tem frequência a mostrar; ausente enquanto as batidas não chegam. */
export type FrequenciaLida = FrequenciaDoMes | null | undefined

export function useFrequenciaDoMes(
  pessoa: Funcionario,
  lotacao: Lotacao | undefined,
  fontes: FontesLidas,
): FrequenciaLida {
  const mes = fontes?.mes ?? ''
  const le = fontes && lotacao
  const dela = onde('funcionarioId', '==', pessoa.id)
  // Desde a véspera: um plantão noturno do dia 31 acaba no dia 1º.
  const desde = mes && somarDias(`${mes}-01`, -1)
  const pontos = useCollection<Batida>(le ? 'pontos' : semColecao, dela, onde('data', '>=', desde))
  const ocorrencias = useCollection<Ocorrencia>(
    le ? 'ocorrencias' : semColecao,
    dela,
    onde('data', '>=', mes && somarDias(`${mes}-01`, -AUSENCIA_MAIS_LONGA)),
  )
  const lendo = pontos.loading || ocorrencias.loading
  const falhou = !!(pontos.error ?? ocorrencias.error)
  return useMemo(() => {
    if (fontes === null || !lotacao || falhou) return null
    if (!fontes || lendo) return undefined
    const contexto = { ...fontes, escalas: [lotacao], pontos: pontos.data, ocorrencias: ocorrencias.data }
    return frequenciaDoMes(contexto, pessoa, fontes.agora)
  }, [fontes, lotacao, pessoa, pontos.data, ocorrencias.data, lendo, falhou])
}

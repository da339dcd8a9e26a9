import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { Periodo } from '@/data/calendario/dias'
import type { Registro } from '@/data/leituras/colecoes'
import { juntarLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { type Busca, buscasDasBatidas, leitorDasBatidas } from '@/escalas/batidas/batidasReunidas'
import { buscasDoPonto, porPessoa, type RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import type { AjusteDeFrequencia, BatidasReunidas } from '../tipos'
import { abrirDiarias, buscaDasDiarias, type DiariasReunidas } from './diariasReunidas'
import { buscasDasFolhasPagas, type ExtrasPagas, type FolhasPagas, type MesPago } from './folhasPagas'

export interface RespostaDoPonto {
  /** Nulos até chegar tudo, e quando algo falha: meia leitura viraria falta. */
  registros: RegistrosDoPonto | null
  /** Vêm antes do resto, para quem tem mais a perguntar sobre elas. */
  ocorrencias: readonly Ocorrencia[]
  carregando: boolean
  erro: Error | null
  /** Como em `RespostaDaColecao`. */
  porAtualizar?: true
}

const SEM_INTERNET = new Error('Sem internet não dá para apurar a frequência: ela aparece quando a conexão voltar.')

const NENHUMA: readonly never[] = []

const useBusca = <T extends Registro>(busca: Busca | null | undefined) =>
  useColecaoConferida<T>(busca?.colecao ?? semColecao, ...(busca?.filtros ?? []).map(filtro => onde(...filtro)))

/** As diárias que tocam o período, ao vivo, de todos ou de uma pessoa. */
export function useDiarias(periodo: Periodo | null, funcionarioId?: string) {
  const { data, ...leitura } = useBusca<DiariasReunidas>(periodo && buscaDasDiarias(periodo, funcionarioId))
  return { ...leitura, diarias: useMemo(() => abrirDiarias(data), [data]) }
}

/** As folhas já pagas que tocam o período, e as horas extras que alguém lançou nelas para a pessoa. */
export function useFolhasPagas(periodo: Periodo, funcionarioId: string) {
  const [dosMeses, dasExtras] = buscasDasFolhasPagas(periodo, funcionarioId)
  const meses = useBusca<MesPago>(dosMeses)
  const extras = useBusca<ExtrasPagas>(dasExtras)
  const folhas = useMemo((): FolhasPagas => ({ meses: meses.data, extras: extras.data }), [meses.data, extras.data])
  return { folhas, ...juntarLeituras(meses, extras) }
}

/** Ao vivo, de todos ou de uma pessoa; sem período, não lê nada. As batidas de quem não mudou são a mesma lista. */
export function useRegistrosDoPonto(periodo: Periodo | null, funcionarioId?: string): RespostaDoPonto {
  const [dosMeses, dasViradas] = periodo ? buscasDasBatidas(periodo, funcionarioId) : []
  const buscas = periodo && buscasDoPonto(periodo, funcionarioId)
  const meses = useBusca<BatidasReunidas>(dosMeses)
  const viradas = useBusca<BatidasReunidas>(dasViradas)
  const ocorrencias = useBusca<Ocorrencia>(buscas?.ocorrencias)
  const ajustes = useBusca<AjusteDeFrequencia>(buscas?.ajustes)
  const ferias = useBusca<Ferias>(buscas?.ferias)

  const leituras = [meses, viradas, ocorrencias, ajustes, ferias]
  const { carregando, porAtualizar } = juntarLeituras(...leituras)
  const temServidor = useTemServidor()
  const falha = leituras.find(leitura => leitura.erro)?.erro ?? (carregando && !temServidor ? SEM_INTERNET : null)
  const semAcesso = leituras.find(leitura => leitura.semAcesso)?.semAcesso
  const { de, ate } = periodo ?? {}
  const abrir = useMemo(() => (de && ate ? leitorDasBatidas({ de, ate }) : null), [de, ate])
  const outros = useMemo(
    () => ({
      ocorrencias: porPessoa(ocorrencias.data),
      ajustes: porPessoa(ajustes.data),
      ferias: porPessoa(ferias.data),
    }),
    [ocorrencias.data, ajustes.data, ferias.data],
  )
  const lidas = ocorrencias.carregando ? NENHUMA : ocorrencias.data
  return useMemo(() => {
    const erro = falha ?? (semAcesso ? new Error(semAcesso) : null)
    const resposta = {
      ocorrencias: lidas,
      carregando: carregando && !erro,
      erro,
      ...(porAtualizar && { porAtualizar }),
    }
    if (!abrir || carregando || erro) return { registros: null, ...resposta }
    return { registros: { ...outros, pontos: abrir([...meses.data, ...viradas.data]) }, ...resposta }
  }, [abrir, carregando, porAtualizar, falha, semAcesso, outros, meses.data, viradas.data, lidas])
}

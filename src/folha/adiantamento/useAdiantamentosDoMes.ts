/*
 * Follows the advances of a month live on the client, joining two collections, headers and lines,
 * that are read separately. The result is offered only when both reads are done and could be
 * joined.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import {
  ADIANTAMENTO_COM_LINHAS,
  type CabecalhoDoAdiantamento,
  juntarAdiantamentos,
  type LinhaGuardadaDoAdiantamento,
} from './adiantamentoGuardado'
import type { AdiantamentoFechado } from './tipos'

export interface AdiantamentosDoMes {
  /** Um por empresa que já fechou o adiantamento do mês, mesmo que o tenha reaberto. */
  registros: AdiantamentoFechado[]
  carregando: boolean
  erro: Error | null
}

export function useAdiantamentosDoMes(competencia: Mes): AdiantamentosDoMes {
  const doMes = onde('competencia', '==', competencia)
  const cabecalhos = useColecaoConferida<CabecalhoDoAdiantamento>(ADIANTAMENTO_COM_LINHAS.colecao, doMes)
  const linhas = useColecaoConferida<LinhaGuardadaDoAdiantamento>(ADIANTAMENTO_COM_LINHAS.linhas, doMes)
  const lendo = cabecalhos.loading || linhas.loading
  const erro = cabecalhos.error ?? linhas.error
  return useMemo(() => {
    // null means not ready, which differs from an empty month: it shows as carregando with an
    // empty list. An error also gives an empty list, but ends the loading state.
    const registros = lendo || erro ? null : juntarAdiantamentos(cabecalhos.data, linhas.data)
    return { registros: registros ?? [], carregando: !registros && !erro, erro }
  }, [cabecalhos.data, linhas.data, lendo, erro])
}

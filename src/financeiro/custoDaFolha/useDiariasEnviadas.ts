import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { seTiverAcesso } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { Despesa } from '../despesa'
import { buscaDasDiarias } from './diariasEnviadas'
import { mesesComFolhaLancada } from './mesesSemFolha'

/** Só se leem quando há, nestes meses, contas feitas à mão que podem ser delas. */
export function useDiariasEnviadas(despesas: readonly Despesa[], meses: Periodo | null) {
  const { de, ate } = meses ?? {}
  const temAMao = useMemo(
    () => !!de && !!ate && [...mesesComFolhaLancada(despesas)].some(mes => mes >= de && mes <= ate),
    [despesas, de, ate],
  )
  const filtros = meses && temAMao ? buscaDasDiarias(meses) : []
  const { data, ...leitura } = useColecaoConferida(
    filtros.length ? 'extras' : semColecao,
    ...filtros.map(filtro => onde(...filtro)),
  )
  return { diarias: data, ...seTiverAcesso(leitura) }
}

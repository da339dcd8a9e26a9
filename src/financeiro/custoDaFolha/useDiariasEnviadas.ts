import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import { seTiverAcesso } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { buscaDasDiarias } from '@/folha/contas/diariasEnviadas'
import { mesesComFolhaLancada } from './mesesSemFolha'

/** Só se leem as dos meses que têm contas feitas à mão que podem ser delas. */
export function useDiariasEnviadas(despesas: readonly Despesa[], meses: Periodo | null) {
  const { de = '', ate = '' } = meses ?? {}
  const filtros = useMemo(() => {
    const aMao = [...mesesComFolhaLancada(despesas)].filter(mes => mes >= de && mes <= ate).sort()
    return aMao.length ? buscaDasDiarias({ de: aMao[0]!, ate: aMao.at(-1)! }) : []
  }, [despesas, de, ate])
  const { data, ...leitura } = useColecaoConferida(
    filtros.length ? 'extras' : semColecao,
    ...filtros.map(filtro => onde(...filtro)),
  )
  return { diarias: data, ...seTiverAcesso(leitura) }
}

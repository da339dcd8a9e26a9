/*
 * Rebuilds shifts of people moved to posts outside the viewer's sight, by crossing the records of
 * the moves with the posts the viewer receives. It does so only for those who do not see where
 * everyone works; for the others both reads turn to semColecao.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { veOndeTodosTrabalham } from '../jornada/semPosto'
import type { Posto, Remanejo } from '../tipos'
import { REMANEJOS } from './gravarRemanejo'
import { turnosNoDestino } from './remanejo'

/** Quem só vê a origem não recebe os turnos do destino: eles se refazem do registro, ou a pessoa pareceria estar aqui. */
export function useRemanejosForaDaVista(desde: Dia) {
  const soAlguns = !veOndeTodosTrabalham()
  const remanejos = useCollection<Remanejo>(soAlguns ? REMANEJOS : semColecao, onde('ateISO', '>=', desde))
  const postos = useCollection<Posto>(soAlguns ? 'postos' : semColecao)
  const data = useMemo(() => {
    // Until the posts arrive this set is empty and each destination looks unseen, so callers
    // should wait for the loading state returned below.
    const vistos = new Set(postos.data.map(({ id }) => id))
    // Ending a move early brings its ateISO forward, so the days after it are dropped.
    return remanejos.data
      .filter(({ estado, paraPostoId }) => estado !== 'desfeito' && !vistos.has(paraPostoId))
      .flatMap(remanejo => turnosNoDestino(remanejo).filter(({ data }) => data <= remanejo.ateISO))
  }, [remanejos.data, postos.data])
  return { data, ...juntarLeituras(remanejos, postos) }
}

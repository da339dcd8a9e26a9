/*
 * Queries one phone's track by day, then trims it in memory to the mission's exact start and end.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { diaNoFuso, hoje, paraMs } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import type { Escolta } from '../tipos'

const NINGUEM = '-'

/** Por onde andou o telefone que a central segue, da saída até a missão se encerrar. */
export function useTrilhaDaMissao({ ultimaPosicao, equipe, iniciadaEm, encerradaEm }: Escolta) {
  // `NINGUEM` keeps the filter filled when no uid is known, since the hook below must run on every
  // render.
  const uid = ultimaPosicao?.uid || equipe.find(({ papel }) => papel === 'chefe')?.uid || NINGUEM
  const saiu = !!iniciadaEm
  const leitura = useCollection(
    'equipe_rastro',
    onde('uid', '==', saiu ? uid : NINGUEM),
    onde('dia', '>=', diaNoFuso(iniciadaEm) || hoje()),
    onde('dia', '<=', diaNoFuso(encerradaEm) || '9999-12-31'),
  )
  const { data } = leitura
  const trilha = useMemo(() => {
    const de = paraMs(iniciadaEm) ?? 0
    const ate = paraMs(encerradaEm) ?? Number.POSITIVE_INFINITY
    // Day filters are coarse: a mission that left at 22:00 would also get that day's earlier
    // points.
    return data.filter(({ em }) => {
      const quando = paraMs(em) ?? 0
      return quando >= de && quando <= ate
    })
  }, [data, iniciadaEm, encerradaEm])
  return { trilha, leitura }
}

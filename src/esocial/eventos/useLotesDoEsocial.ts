/*
 * Feeds a screen with two live reads of the batch collection, one bounded by the period and one by
 * open situations, merged into a single list with the newest first. The loading state of both
 * reads is joined, and the count of open batches covers any date.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { LOTES_EM_ABERTO } from '@/cadastro/esocial/situacoes'
import type { Periodo } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { periodoValido } from '@/data/ui/listas/periodo'
import type { LoteEsocial } from '../tipos'
import { COLECOES_DO_ESOCIAL } from './colecoes'

/** Os lotes do período e, de qualquer data, os que ainda não tiveram resposta. */
export function useLotesDoEsocial(periodo: Periodo) {
  const limites = periodoValido(periodo) ? limitesDoPeriodo(periodo) : null
  // React needs the same hooks on each render, so an invalid period swaps in semColecao instead of
  // skipping the call.
  const doPeriodo = useCollection<LoteEsocial>(
    limites ? COLECOES_DO_ESOCIAL.lotes : semColecao,
    onde('criadoEm', '>=', limites?.de ?? ''),
    onde('criadoEm', '<=', limites?.ate ?? ''),
  )
  const abertos = useCollection<LoteEsocial>(COLECOES_DO_ESOCIAL.lotes, onde('situacao', 'in', [...LOTES_EM_ABERTO]))
  const data = useMemo(() => {
    // An open batch created within the period comes from both reads; the map keeps one per id, the
    // copy from the open read.
    const porId = new Map([...doPeriodo.data, ...abertos.data].map(lote => [lote.id, lote]))
    return [...porId.values()].sort((a, b) => b.criadoEm.localeCompare(a.criadoEm))
  }, [doPeriodo.data, abertos.data])
  return {
    data,
    ...juntarLeituras(doPeriodo, abertos),
    abertos: abertos.data.length,
  }
}

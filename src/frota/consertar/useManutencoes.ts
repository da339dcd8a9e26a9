/*
 * Brings together the maintenance records that are open now and those opened or concluded within
 * the period, from three reads of the same collection. The three lists are merged by id and
 * normalised in one memoised step, and the combined state of the reads is returned beside them.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { periodoValido } from '@/data/ui/listas/periodo'
import { normalizarManutencao } from './manutencao'

/** As que estão abertas agora e as que se abriram, ou se concluíram, no período. */
export function useManutencoes(periodo: Periodo) {
  const { de, ate } = limitesDoPeriodo(periodo)
  const abertas = useCollection('frota_manutencoes', onde('status', 'in', ['aviso', 'aberta']))
  // An invalid period turns off just the two dated reads; the read by status doesn't depend on it
  // and goes on.
  const colecao = periodoValido(periodo) ? 'frota_manutencoes' : semColecao
  const doPeriodo = useCollection(colecao, onde('abertaEm', '>=', de), onde('abertaEm', '<=', ate))
  const concluidas = useCollection(colecao, onde('concluidaEm', '>=', de), onde('concluidaEm', '<=', ate))
  // A record opened and concluded within the period comes in both dated reads; keying by id leaves
  // it once.
  const manutencoes = useMemo(
    () =>
      [...mapaPorId([...doPeriodo.data, ...concluidas.data, ...abertas.data]).values()].map(dados =>
        normalizarManutencao(dados, dados.id),
      ),
    [doPeriodo.data, concluidas.data, abertas.data],
  )
  return { manutencoes, ...estadoDasLeituras(abertas, doPeriodo, concluidas) }
}

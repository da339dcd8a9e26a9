/*
 * Reads the refuellings of a period, optionally of one car, and gives them back already normalised
 * together with the state of the reading.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { periodoValido } from '@/data/ui/listas/periodo'
import { lerAbastecimento } from './abastecimento'

export function useAbastecimentos(periodo: Periodo, veiculoId = '') {
  const { de, ate } = limitesDoPeriodo(periodo)
  const doCarro = veiculoId ? [onde('veiculoId', '==', veiculoId)] : []
  // The hook has to run on every render, so an invalid period swaps the collection for an empty
  // reference instead of skipping the call. Both ends of the period are included.
  const leitura = useCollection(
    periodoValido(periodo) ? 'abastecimentos' : semColecao,
    ...doCarro,
    onde('em', '>=', de),
    onde('em', '<=', ate),
  )
  const abastecimentos = useMemo(() => leitura.data.map(dados => lerAbastecimento(dados, dados.id)), [leitura.data])
  return { abastecimentos, ...estadoDasLeituras(leitura) }
}

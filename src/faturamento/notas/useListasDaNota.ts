/*
 * Gathers in one object the lists, fiscal configuration and current day used to build a note,
 * along with a single reading state for all the sources. The object is memoised on each source's
 * data, so it keeps its identity between renders until one of them changes.
 */
import { useMemo } from 'react'
import { useHoje } from '@/data/calendario/useHoje'
import { type EstadoDaLeitura, estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useServicosFiscais } from '../fiscal/useServicosFiscais'
import type { ListasDaNota } from './contextoDaNota'

export function useListasDaNota(): EstadoDaLeitura & { listas: ListasDaNota } {
  const contratos = useCollection('contratos')
  const empresas = useCollection('empresas')
  const clientes = useCollection('clientes')
  const postos = useCollection('postos')
  const fiscal = useServicosFiscais()
  // Taken out of `fiscal` so that the memo depends on the configuration alone.
  const { config } = fiscal
  const hoje = useHoje()
  const listas = useMemo(
    () => ({
      contratos: contratos.data,
      empresas: empresas.data,
      clientes: clientes.data,
      postos: postos.data,
      config,
      hoje,
    }),
    [contratos.data, empresas.data, clientes.data, postos.data, config, hoje],
  )
  return { listas, ...estadoDasLeituras(contratos, empresas, clientes, postos, fiscal) }
}

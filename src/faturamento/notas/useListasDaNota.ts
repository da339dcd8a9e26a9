import { useMemo } from 'react'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { useServicosFiscais } from '../fiscal/useServicosFiscais'
import type { ListasDaNota } from './contextoDaNota'

export function useListasDaNota(): { listas: ListasDaNota; carregando: boolean } {
  const contratos = useCollection('contratos')
  const empresas = useCollection('empresas')
  const clientes = useCollection('clientes')
  const postos = useCollection('postos')
  const [{ config, carregando }, hoje] = [useServicosFiscais(), diaDeHoje()]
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
  return { listas, carregando: carregando || [contratos, empresas, clientes, postos].some(({ loading }) => loading) }
}

import { useMemo } from 'react'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import type { Posto } from '@/escalas/tipos'
import { useServicosFiscais } from '../fiscal/useServicosFiscais'
import type { Contrato } from '../tipos'
import type { ListasDaNota } from './contextoDaNota'

export function useListasDaNota(): { listas: ListasDaNota; carregando: boolean } {
  const contratos = useCollection<Contrato>('contratos')
  const empresas = useCollection<Empresa>('empresas')
  const clientes = useCollection<Cliente>('clientes')
  const postos = useCollection<Posto>('postos')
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

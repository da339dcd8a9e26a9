import { useMemo } from 'react'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { estadoDasLeituras } from '@/financeiro/periodo/leituras'
import { lerConfigDaFrota, lerVeiculo } from './regras/veiculo'
import type { ConfigDaFrota, Veiculo } from './tipos'

export interface Frota {
  /** Pela placa. */
  veiculos: Veiculo[]
  config: ConfigDaFrota
}

export interface LeituraDaFrota {
  frota: Frota
  carregando: boolean
  /** A frase a mostrar no lugar dos carros. */
  erro: string | null
}

/** Os carros e as regras da frota. Sem sinal, um telefone que nunca os leu não diz que a frota está vazia. */
export function useFrota(): LeituraDaFrota {
  const veiculos = useColecaoConferida('veiculos')
  const config = useDoc('config', 'frota')
  const frota = useMemo(
    () => ({
      veiculos: veiculos.data
        .map(dados => lerVeiculo(dados, dados.id))
        .sort((a, b) => Number(a.placa > b.placa) - Number(a.placa < b.placa)),
      config: lerConfigDaFrota(config.data),
    }),
    [veiculos.data, config.data],
  )
  return { frota, ...estadoDasLeituras(veiculos, config) }
}

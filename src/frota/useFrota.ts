import { useMemo } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useCollection, useDoc } from '@/data/leituras/ganchos'
import { useTemServidor } from '@/data/offline/useTemServidor'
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

const NUNCA_ABERTA = 'Sem internet, e este aparelho ainda não tem os carros. Abra esta tela uma vez com sinal.'

/** Os carros e as regras da frota. Sem sinal, um telefone que nunca os leu não diz que a frota está vazia. */
export function useFrota(): LeituraDaFrota {
  const temServidor = useTemServidor()
  const doAparelho = useCollection('veiculos')
  const conferidos = useColecaoConferida('veiculos')
  const veiculos = doAparelho.data.length ? doAparelho : conferidos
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
  if (!temServidor && !veiculos.data.length) return { frota, carregando: false, erro: NUNCA_ABERTA }
  return { frota, ...estadoDasLeituras(veiculos, config) }
}

import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { MarcaDaFrota } from './DesenhoDoVeiculo'
import { lerIdentidadeDaFrota } from './identidade'

/** O que se pinta em cada carro. A empresa sem logo, ou que a pessoa não lê, fica com a do sistema. */
export function useMarcaDaFrota(): MarcaDaFrota {
  const { data: config, carregando } = useDoc('config', 'frota')
  const { data: empresas } = useCollection('empresas')
  const { logoDataUrl } = useIdentidadeVisual()
  return useMemo(() => {
    const identidade = carregando ? null : lerIdentidadeDaFrota(config)
    const porId = mapaPorId(empresas)
    return {
      identidade,
      logoPara(empresaId) {
        if (identidade?.logo === 'nenhuma') return ''
        return identidade?.logo === 'propria'
          ? identidade.logoPropria
          : porId.get(empresaId)?.logoDataUrl || logoDataUrl
      },
    }
  }, [config, carregando, empresas, logoDataUrl])
}

import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { marcaDoPatrimonio } from './useMarcaDoPatrimonio'

/** O cabeçalho de um papel do material: o da empresa pedida ou, sem ela, o da primeira em uso. */
export function useCabecalhoDoAlmox(empresaId?: string | null): MarcaDoPapel {
  const { data: empresas } = useCollection('empresas')
  const identidade = useIdentidadeVisual()
  return useMemo(() => {
    const pedida = empresas.find(({ id }) => id === empresaId)
    return marcaDoPatrimonio(pedida ? [pedida] : empresas, {
      ...identidade,
      nomeExibicao: identidade.nomeExibicao || 'Almoxarifado',
    })
  }, [empresas, identidade, empresaId])
}

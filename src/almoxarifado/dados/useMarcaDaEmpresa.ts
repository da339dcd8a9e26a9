import { useCallback } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { useAuth } from '@/sessao/contexto'
import { limitesDe } from '@/sessao/permissoes/limites'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'

export type MarcaDe = (empresaId: string | null | undefined) => MarcaDoPapel

/**
 * A marca do que se assina em nome de uma empresa do grupo. Sem se saber de qual, a da casa; se ela só tem uma, é sempre essa. A
 * quem só alcança algumas, a que sobra não é a única.
 */
export function useMarcaDaEmpresa(): MarcaDe {
  const { ator } = useAuth()
  const { data: empresas } = useCollection('empresas')
  const identidade = useIdentidadeVisual()
  return useCallback(
    empresaId => {
      const unica = empresas.length === 1 && !!ator && !limitesDe(ator).empresas.length
      const empresa = empresaId || !unica ? empresas.find(({ id }) => id === empresaId) : empresas[0]
      return marcaDaEmpresa(empresa, identidade)
    },
    [ator, empresas, identidade],
  )
}

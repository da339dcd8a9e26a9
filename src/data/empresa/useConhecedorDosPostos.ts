import { useMemo } from 'react'
import { useAuth } from '@/sessao/contexto'
import { conhecedorDosPostos } from './escopo'
import type { ContratoDaEmpresa } from './faturas'

/** Se um posto é mesmo das empresas que a pessoa que entrou vê. */
export function useConhecedorDosPostos(contratos: readonly ContratoDaEmpresa[]) {
  const { ator } = useAuth()
  return useMemo(() => conhecedorDosPostos(ator, contratos), [ator, contratos])
}

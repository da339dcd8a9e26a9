/*
 * Finds a company's name among the visible ones, or gives an empty string.
 */
import { useEmpresa } from '@/sessao/empresa'

export function useNomeDaEmpresa(): (id: string) => string {
  const { empresasVisiveis } = useEmpresa()
  return id => empresasVisiveis.find(empresa => empresa.id === id)?.nome ?? ''
}

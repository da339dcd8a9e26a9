import { createContext, useContext } from 'react'
import type { ContextoDeAutenticacao } from '../tipos'

export const ContextoDeQuemEntrou = createContext<ContextoDeAutenticacao | null>(null)

/** Quem entrou, em que ambiente e com que permissões: não há outra fonte para isso. */
export function useAuth(): ContextoDeAutenticacao {
  const contexto = useContext(ContextoDeQuemEntrou)
  if (!contexto) throw new Error('useAuth deve ser usado dentro de <AuthProvider>')
  return contexto
}

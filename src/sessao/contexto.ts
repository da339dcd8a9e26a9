import { createContext, useContext } from 'react'
import type { Ator } from './permissoes/ator'
import type { ContextoDeAutenticacao } from './tipos'

export interface ContextoDaPagina extends ContextoDeAutenticacao {
  /** A mesma forma que as regras de acesso recebem no servidor. */
  ator: Ator | null
}

export const ContextoDeQuemEntrou = createContext<ContextoDaPagina | null>(null)

/** Quem entrou, em que ambiente e com que permissões: não há outra fonte para isso. */
export function useAuth(): ContextoDaPagina {
  const contexto = useContext(ContextoDeQuemEntrou)
  if (!contexto) throw new Error('useAuth deve ser usado dentro de <AuthProvider>')
  return contexto
}

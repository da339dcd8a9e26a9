import { createContext, useContext } from 'react'
import type { ChaveDaTela } from '../catalogo'
import type { VinculoDoContador } from '../tipos'

export interface AreaDoContador {
  orgId: string
  tela: ChaveDaTela
  empresaId: string
  empresaNome: string
  empresaCnpj: string
  vinculo: VinculoDoContador
  responsavel: boolean
  /** Quando muda, as listas leem de novo. */
  sinalDeReler: number
  reler: () => void
}

/** Nulo fora da área: as mesmas peças servem às telas do cliente. */
export const ContextoDaArea = createContext<AreaDoContador | null>(null)

export function useArea(): AreaDoContador {
  const area = useContext(ContextoDaArea)
  if (!area) throw new Error('useArea só vale dentro da área do contador')
  return area
}

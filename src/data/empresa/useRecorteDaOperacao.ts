/*
 * Joins the company chosen in the session to `recorteDaOperacao` and keeps the result between
 * renders, so the lookup maps are not rebuilt each time.
 */
import { useMemo } from 'react'
import { useEmpresa } from '@/sessao/empresa'
import { type PostoDaEmpresa, recorteDaOperacao } from './escopo'
import type { ContratoDaEmpresa } from './faturas'

/** O recorte da operação pela empresa escolhida no cabeçalho. */
export function useRecorteDaOperacao(postos: readonly PostoDaEmpresa[], contratos: readonly ContratoDaEmpresa[]) {
  const { empresaSelecionada } = useEmpresa()
  // Dependencies are compared by reference: a caller that passes a new array on each render gets a
  // new result on each render.
  return useMemo(
    () => recorteDaOperacao(postos, contratos, empresaSelecionada),
    [postos, contratos, empresaSelecionada],
  )
}

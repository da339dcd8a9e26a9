/*
 * Loads employees and companies together and releases them only when both have arrived without
 * error.
 */
import { useMemo } from 'react'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import type { AjustesDaCentral } from '../papel/useConfigDeContracheques'

/** Nulos enquanto não chegam do servidor: sem eles, todo mundo pareceria um estranho. */
export function useCadastros() {
  const fichas = useColecaoConferida('funcionarios')
  const empresas = useColecaoConferida('empresas')
  const erro = fichas.erro ?? empresas.erro
  const lidos = !erro && !fichas.carregando && !empresas.carregando
  // Memoised so the object keeps its identity between renders, since other memos depend on it.
  // `toSorted` copies, leaving the collection's own array in its order.
  const cadastros = useMemo(
    () =>
      lidos ? { fichas: fichas.data, empresas: empresas.data.toSorted((a, b) => compararTexto(a.nome, b.nome)) } : null,
    [lidos, fichas.data, empresas.data],
  )
  return { cadastros, erro }
}

export type Cadastros = NonNullable<ReturnType<typeof useCadastros>['cadastros']>

export interface PropsDaAba {
  cadastros: Cadastros
  ajustes: AjustesDaCentral
  podeMexer: boolean
}

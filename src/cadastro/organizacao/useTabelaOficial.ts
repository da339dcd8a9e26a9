import { useEffect, useState } from 'react'
import type { ItemDaCbo } from './tabelaOficial'

export interface TabelaOficialCarregada {
  /** Código → título da ocupação. */
  titulos: ReadonlyMap<string, string>
  sinonimos: readonly ItemDaCbo[]
  fonte: string
}

let carregando: Promise<TabelaOficialCarregada> | undefined

async function carregar(): Promise<TabelaOficialCarregada> {
  const { ocupacoes, sinonimos, fonte } = await import('./tabelaOficial')
  return { titulos: new Map(ocupacoes.map(({ codigo, titulo }) => [codigo, titulo])), sinonimos, fonte }
}

/** A Classificação Brasileira de Ocupações, trazida na primeira tela que a pede. */
export function carregarTabelaOficial(): Promise<TabelaOficialCarregada> {
  carregando ??= carregar().catch(erro => {
    carregando = undefined
    throw erro
  })
  return carregando
}

export function useTabelaOficial(): TabelaOficialCarregada | null {
  const [tabela, setTabela] = useState<TabelaOficialCarregada | null>(null)
  useEffect(() => {
    let aberta = true
    carregarTabelaOficial().then(
      carregada => aberta && setTabela(carregada),
      erro => console.warn('[CBO] a tabela oficial não carregou; a conferência segue pelo catálogo curado', erro),
    )
    return () => {
      aberta = false
    }
  }, [])
  return tabela
}

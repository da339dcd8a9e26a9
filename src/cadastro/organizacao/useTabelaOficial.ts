import { useEffect, useState } from 'react'
import { type ItemDaCbo, tabelaSeHouver } from '@/data/tabelas/carregadas'

export interface TabelaOficialCarregada {
  /** Código → título da ocupação. */
  titulos: ReadonlyMap<string, string>
  sinonimos: readonly ItemDaCbo[]
  /** O servidor entregou a classificação do Ministério; sem ela, valem os títulos que vêm com o sistema. */
  inteira: boolean
}

let carregando: Promise<TabelaOficialCarregada> | undefined

async function carregar(): Promise<TabelaOficialCarregada> {
  const cbo = await tabelaSeHouver('cbo').catch(() => null)
  const { ocupacoes } = cbo ?? (await import('./ocupacoesDoPacote'))
  const titulos = new Map(ocupacoes.map(({ codigo, titulo }) => [codigo, titulo]))
  // A próxima tela pergunta de novo: o sinal volta, e a tabela pode ser carregada com o sistema no ar.
  if (!cbo) carregando = undefined
  return { titulos, sinonimos: cbo?.sinonimos ?? [], inteira: cbo !== null }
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

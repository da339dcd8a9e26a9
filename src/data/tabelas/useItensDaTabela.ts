import { useEffect, useState } from 'react'

export type TabelaOficial = 'municipios' | 'bancos'

export interface ItemDaTabela {
  codigo: string
  texto: string
}

/** Vazia enquanto não chega: as tabelas só são baixadas quando uma tela precisa delas. */
export function useItensDaTabela(tabela: TabelaOficial): readonly ItemDaTabela[] {
  const [itens, setItens] = useState<readonly ItemDaTabela[]>([])
  useEffect(() => {
    let aberta = true
    import('./oficiais').then(
      tabelas => aberta && setItens(tabelas[tabela]),
      erro => console.warn(`[tabelas] ${tabela} não carregou; o código guardado continua à vista`, erro),
    )
    return () => {
      aberta = false
    }
  }, [tabela])
  return itens
}

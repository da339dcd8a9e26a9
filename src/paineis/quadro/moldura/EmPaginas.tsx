import type { ReactNode } from 'react'
import { MaisDaLista } from './MaisDaLista'
import { useJanelaDaLista } from './useJanelaDaLista'

interface Props<T> {
  itens: readonly T[]
  children: (aVista: readonly T[]) => ReactNode
}

/** O que um cartão mostra sempre inteiro. Só onde a altura é fixa passa em páginas: cortado, ninguém saberia do resto. */
export function EmPaginas<T>({ itens, children }: Props<T>) {
  const janela = useJanelaDaLista(itens.length)
  if (!janela.paginado) return children(itens)
  return (
    <>
      {children(itens.slice(janela.inicio, janela.fim))}
      <MaisDaLista de={janela} />
    </>
  )
}

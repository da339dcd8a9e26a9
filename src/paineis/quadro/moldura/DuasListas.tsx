import type { ReactNode } from 'react'
import { MaisDaLista } from './MaisDaLista'
import { useJanelaDaLista } from './useJanelaDaLista'

interface Props<A, B> {
  primeira: readonly A[]
  segunda: readonly B[]
  /** Só com o que está à vista, e nunca vazio. */
  daPrimeira: (aVista: readonly A[]) => ReactNode
  daSegunda: (aVista: readonly B[]) => ReactNode
}

/** Cada lista se abre por si. Onde a altura é fixa as duas passam nas mesmas páginas: cada uma com as suas, uma cobriria a outra. */
export function DuasListas<A, B>({ primeira, segunda, daPrimeira, daSegunda }: Props<A, B>) {
  const janelas = [useJanelaDaLista(primeira.length), useJanelaDaLista(segunda.length)] as const
  const deAmbas = useJanelaDaLista(primeira.length + segunda.length)
  const mostrar = <T,>(
    lista: readonly T[],
    inicio: number,
    fim: number,
    desenhar: (aVista: readonly T[]) => ReactNode,
  ) => {
    const aVista = lista.slice(Math.max(0, inicio), Math.max(0, fim))
    return aVista.length > 0 && desenhar(aVista)
  }
  if (deAmbas.paginado) {
    const { inicio, fim } = deAmbas
    return (
      <>
        {mostrar(primeira, inicio, fim, daPrimeira)}
        {mostrar(segunda, inicio - primeira.length, fim - primeira.length, daSegunda)}
        <MaisDaLista de={deAmbas} />
      </>
    )
  }
  const [uma, outra] = janelas
  return (
    <>
      {mostrar(primeira, uma.inicio, uma.fim, daPrimeira)}
      <MaisDaLista de={uma} />
      {mostrar(segunda, outra.inicio, outra.fim, daSegunda)}
      <MaisDaLista de={outra} />
    </>
  )
}

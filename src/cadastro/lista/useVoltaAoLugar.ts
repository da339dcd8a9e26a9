import { useCallback, useEffect, useRef } from 'react'
import type { MudarLista } from './estadoDaLista'

const areaQueRola = (elemento: Element | null): Element | null | undefined => elemento?.closest('main')

interface Lista {
  /** Até onde se tinha rolado. */
  rolagem: number
  pronta: boolean
  mudar: MudarLista
  abrirFicha: (id: string) => void
}

/** Quem abre uma ficha e volta encontra a lista no lugar em que a deixou. */
export function useVoltaAoLugar({ rolagem, pronta, mudar, abrirFicha }: Lista) {
  const raiz = useRef<HTMLDivElement>(null)
  const deAntes = useRef(rolagem)
  useEffect(() => {
    const area = areaQueRola(raiz.current)
    if (area && pronta) area.scrollTop = deAntes.current
  }, [pronta])
  const abrir = useCallback(
    (id: string) => {
      mudar({ rolagem: areaQueRola(raiz.current)?.scrollTop ?? 0 })
      abrirFicha(id)
    },
    [mudar, abrirFicha],
  )
  return { raiz, abrir }
}

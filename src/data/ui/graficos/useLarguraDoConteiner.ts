import { type RefObject, useLayoutEffect, useRef, useState } from 'react'

/** A largura da caixa, medida antes de a tela aparecer e a cada mudança; 0 enquanto não há o que medir. */
export function useLarguraDoConteiner<E extends HTMLElement = HTMLDivElement>(): [
  caixa: RefObject<E | null>,
  largura: number,
] {
  const caixa = useRef<E>(null)
  const [largura, setLargura] = useState(0)
  useLayoutEffect(() => {
    const elemento = caixa.current
    if (!elemento) return
    const medir = () => setLargura(Math.round(elemento.clientWidth))
    medir()
    const observador = new ResizeObserver(medir)
    observador.observe(elemento)
    return () => observador.disconnect()
  }, [])
  return [caixa, largura]
}

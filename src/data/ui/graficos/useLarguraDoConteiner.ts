import { type RefCallback, useCallback, useState } from 'react'

/** A largura da caixa, medida antes de a tela aparecer e a cada mudança; 0 enquanto não há o que medir. */
export function useLarguraDoConteiner<E extends HTMLElement = HTMLDivElement>(): [
  caixa: RefCallback<E>,
  largura: number,
] {
  const [largura, setLargura] = useState(0)
  // A caixa pode só nascer quando chegam os dados.
  const caixa = useCallback((elemento: E) => {
    const medir = () => setLargura(Math.round(elemento.clientWidth))
    medir()
    const observador = new ResizeObserver(medir)
    observador.observe(elemento)
    return () => observador.disconnect()
  }, [])
  return [caixa, largura]
}

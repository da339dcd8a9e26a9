import { type RefObject, useEffect, useRef, useState } from 'react'

/** Se o alto deste pedaço da página já subiu tanto da tela, a contar do pé; sem dizer quanto, quase metade dela. */
export function useEstaAVista<E extends HTMLElement>(subiuPct = 45): [RefObject<E | null>, boolean] {
  const pedaco = useRef<E>(null)
  const [aVista, setAVista] = useState(false)
  useEffect(() => {
    const observador = new IntersectionObserver(vistas => setAVista(vistas.at(-1)!.isIntersecting), {
      rootMargin: `0px 0px -${subiuPct}% 0px`,
    })
    observador.observe(pedaco.current!)
    return () => observador.disconnect()
  }, [subiuPct])
  return [pedaco, aVista]
}

import { type RefObject, useEffect, useRef, useState } from 'react'

/** Se o alto deste pedaço da página já passou da metade da tela. */
export function useEstaAVista<E extends HTMLElement>(): [RefObject<E | null>, boolean] {
  const pedaco = useRef<E>(null)
  const [aVista, setAVista] = useState(false)
  useEffect(() => {
    const observador = new IntersectionObserver(vistas => setAVista(vistas.at(-1)!.isIntersecting), {
      rootMargin: '0px 0px -45% 0px',
    })
    observador.observe(pedaco.current!)
    return () => observador.disconnect()
  }, [])
  return [pedaco, aVista]
}

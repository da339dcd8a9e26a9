import { useEffect, useLayoutEffect, useRef } from 'react'
import { useLocation, useNavigationType } from 'react-router'

/** Até onde cada entrada do histórico estava rolada, enquanto a página viver. */
const rolagens = new Map<string, number>()

/** Uma tela nova começa do alto; quem volta a uma lista a encontra onde a deixou. */
export function useRolagemDoPortal(): void {
  const { key, pathname } = useLocation()
  const voltando = useNavigationType() === 'POP'
  const entrada = useRef(key)
  entrada.current = key
  // biome-ignore lint/correctness/useExhaustiveDependencies: um filtro troca a entrada do histórico sem que a lista saia do lugar.
  useLayoutEffect(() => {
    scrollTo(0, voltando ? (rolagens.get(key) ?? 0) : 0)
  }, [pathname])
  useEffect(() => {
    const anotar = () => void rolagens.set(entrada.current, scrollY)
    addEventListener('scroll', anotar, { passive: true })
    return () => removeEventListener('scroll', anotar)
  }, [])
}

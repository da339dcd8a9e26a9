import { type RefObject, useEffect } from 'react'
import { useLocation } from 'react-router'

const DESISTIR_MS = 3_000

/** Até onde cada entrada do histórico estava rolada, enquanto a página viver. */
const rolagens = new Map<string, number>()

/** Quem volta a uma lista a encontra onde a deixou, assim que ela tiver crescido até lá. */
export function useRolagemLembrada(area: RefObject<HTMLElement | null>): void {
  const { key, pathname } = useLocation()
  useEffect(() => {
    const caixa = area.current
    if (!caixa || !pathname) return
    const anotar = () => void rolagens.set(key, caixa.scrollTop)
    const ateOnde = rolagens.get(key) ?? 0

    const crescendo = new MutationObserver(() => {
      // Quem já rolou por si não é levado a outro lugar.
      if (caixa.scrollTop > 0) return parar()
      if (caixa.scrollHeight - caixa.clientHeight < ateOnde) return
      caixa.scrollTop = ateOnde
      parar()
    })
    const relogio = setTimeout(() => parar(), DESISTIR_MS)
    const parar = () => {
      clearTimeout(relogio)
      crescendo.disconnect()
      caixa.addEventListener('scroll', anotar, { passive: true })
    }
    if (ateOnde > caixa.scrollTop) crescendo.observe(caixa, { subtree: true, childList: true })
    else {
      // Um filtro troca a entrada do histórico sem que a lista saia do lugar.
      anotar()
      parar()
    }
    return () => {
      parar()
      caixa.removeEventListener('scroll', anotar)
    }
  }, [area, key, pathname])
}

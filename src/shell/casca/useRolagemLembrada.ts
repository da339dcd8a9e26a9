import { type RefObject, useLayoutEffect } from 'react'
import { useLocation, useNavigationType } from 'react-router'

const DESISTIR_MS = 3_000

/** Até onde cada entrada do histórico estava rolada, enquanto a página viver. */
const rolagens = new Map<string, number>()

/** Quem volta a uma lista a encontra onde a deixou, assim que ela tiver crescido até lá. */
export function useRolagemLembrada(area: RefObject<HTMLElement | null>): void {
  const { key, pathname } = useLocation()
  const voltando = useNavigationType() === 'POP'
  // Antes de a tela aparecer: a rolagem que muda com o conteúdo novo já não é a da entrada que ficou para trás.
  useLayoutEffect(() => {
    const caixa = area.current
    if (!caixa || !pathname) return
    const anotar = () => void rolagens.set(key, caixa.scrollTop)
    const ateOnde = rolagens.get(key) ?? 0
    const chegou = () => {
      if (caixa.scrollHeight - caixa.clientHeight < ateOnde) return false
      caixa.scrollTop = ateOnde
      return true
    }

    const crescendo = new MutationObserver(() => {
      // Quem já rolou por si não é levado a outro lugar.
      if (caixa.scrollTop > 0 || chegou()) parar()
    })
    const relogio = setTimeout(() => parar(), DESISTIR_MS)
    const parar = () => {
      clearTimeout(relogio)
      crescendo.disconnect()
      caixa.addEventListener('scroll', anotar, { passive: true })
    }
    if (!rolagens.size) {
      // Página acabada de abrir: está no alto, e perguntá-lo obrigaria o navegador a dispor a tela duas vezes.
      rolagens.set(key, 0)
      parar()
    } else if (voltando && !chegou()) {
      caixa.scrollTop = 0
      crescendo.observe(caixa, { subtree: true, childList: true })
    } else {
      // Um filtro troca a entrada do histórico sem que a lista saia do lugar.
      anotar()
      parar()
    }
    return () => {
      parar()
      caixa.removeEventListener('scroll', anotar)
    }
  }, [area, key, pathname, voltando])
}

import { useEffect, useRef } from 'react'
import { estaDesenhado, useAoMudar } from './camadas'

/**
 * Nas páginas sem a moldura do escritório: quando some aquilo em que estava o foco, e mais nada o toma, ele vai ao título do que
 * veio. Sem foco, o leitor de tela calava-se, e o Tab seguinte voltava ao alto da página.
 */
export function useFocoNoTitulo(): void {
  const pagina = useRef(document.body)
  /** De onde estava o foco até ao alto da página: o título que se procura é o mais próximo. */
  const caminho = useRef<Element[]>([])

  useEffect(() => {
    const anotar = (evento: FocusEvent) => {
      caminho.current = evento.composedPath().filter(no => no instanceof Element)
    }
    document.addEventListener('focusin', anotar)
    return () => document.removeEventListener('focusin', anotar)
  }, [])

  useAoMudar(pagina, () => {
    const [ultimo, ...emVolta] = caminho.current
    if (!ultimo || document.activeElement !== document.body || (ultimo.isConnected && estaDesenhado(ultimo))) return
    // A janela aberta por cima trata do seu foco.
    if (document.querySelector('[aria-modal="true"]')) return
    for (const lugar of emVolta) {
      const titulo = lugar.isConnected && [...lugar.querySelectorAll('h1')].findLast(estaDesenhado)
      if (!titulo) continue
      titulo.tabIndex = -1
      titulo.focus({ preventScroll: true })
      return
    }
  })
}

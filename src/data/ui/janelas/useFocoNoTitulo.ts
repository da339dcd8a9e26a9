import { useEffect, useRef } from 'react'
import { estaDesenhado, useAoMudar } from './camadas'

const JANELA = '[aria-modal="true"]'

/**
 * Nas páginas sem a moldura do escritório: quando some aquilo em que estava o foco, e mais nada o toma, ele vai ao título do que
 * veio, ou à região em volta que o aceite (`tabIndex={-1}`). Sem foco, o leitor de tela calava-se, e o Tab seguinte voltava ao alto.
 */
export function useFocoNoTitulo(): void {
  const pagina = useRef(document.body)
  /** De onde estava o foco até ao alto da página: o lugar que se procura é o mais próximo. */
  const caminho = useRef<HTMLElement[]>([])

  useEffect(() => {
    const anotar = (evento: FocusEvent) => {
      const nos = evento.composedPath().filter(no => no instanceof HTMLElement)
      // A janela devolve o foco a quem a abriu; se ele se foi, é do lugar dele que se segue.
      if (!nos.some(no => no.matches(JANELA))) caminho.current = nos
    }
    document.addEventListener('focusin', anotar)
    return () => document.removeEventListener('focusin', anotar)
  }, [])

  useAoMudar(pagina, () => {
    const [ultimo, ...emVolta] = caminho.current
    if (!ultimo || document.activeElement !== document.body || (ultimo.isConnected && estaDesenhado(ultimo))) return
    // A que está aberta trata do seu foco.
    if (document.querySelector(JANELA)) return
    for (const lugar of emVolta) {
      if (!lugar.isConnected) continue
      const aceitam = lugar.matches('[tabindex="-1"]') ? [lugar] : [...lugar.querySelectorAll('h1')]
      const alvo = aceitam.findLast(estaDesenhado)
      if (!alvo) continue
      alvo.tabIndex = -1
      alvo.focus({ preventScroll: true })
      return
    }
  })
}

/*
 * Calls a function at a fixed interval while the page is visible, and at once when it is shown
 * again or gains focus. Hiding the page stops the clock, and returning starts a full interval
 * anew.
 */
import { useEffect, useEffectEvent } from 'react'

const INTERVALO_MS = 25_000

/** Refaz de tempos em tempos, e assim que a pessoa volta à página; escondida, ela não pergunta nada. */
export function useRepetirEnquantoVisivel(ativo: boolean, refazer: () => void, intervalo = INTERVALO_MS): void {
  // Reaches the latest refazer without restarting the interval on every render.
  const refazerAgora = useEffectEvent(refazer)
  useEffect(() => {
    if (!ativo) return
    let relogio: ReturnType<typeof setInterval> | undefined
    const parar = () => clearInterval(relogio)
    function contar() {
      // Returning can fire both events; without this, two intervals would run.
      parar()
      relogio = setInterval(() => !document.hidden && refazerAgora(), intervalo)
    }
    function aoVoltar() {
      if (document.hidden) return parar()
      refazerAgora()
      contar()
    }
    if (!document.hidden) contar()
    document.addEventListener('visibilitychange', aoVoltar)
    addEventListener('focus', aoVoltar)
    return () => {
      parar()
      document.removeEventListener('visibilitychange', aoVoltar)
      removeEventListener('focus', aoVoltar)
    }
  }, [ativo, intervalo])
}

import { useSyncExternalStore } from 'react'

const MUDANCAS = ['resize', 'fullscreenchange', 'webkitfullscreenchange']

// As duas últimas são do documento, e sobem até a janela.
function ouvir(aoMudar: () => void): () => void {
  for (const mudanca of MUDANCAS) window.addEventListener(mudanca, aoMudar)
  return () => {
    for (const mudanca of MUDANCAS) window.removeEventListener(mudanca, aoMudar)
  }
}

export const useAlturaDaJanela = (): number =>
  useSyncExternalStore(
    ouvir,
    () => window.innerHeight,
    () => 900,
  )

import { useSyncExternalStore } from 'react'
import type { Dia } from './dias'
import { hoje } from './fuso'

const CONFERIR_O_DIA_MS = 30_000

function ouvirOCalendario(avisar: () => void): () => void {
  const relogio = setInterval(avisar, CONFERIR_O_DIA_MS)
  // A página que dormiu com o aparelho volta noutro dia, e o relógio dela ainda demora.
  document.addEventListener('visibilitychange', avisar)
  return () => {
    clearInterval(relogio)
    document.removeEventListener('visibilitychange', avisar)
  }
}

/** O dia de hoje, também na página que ficou aberta de véspera. Só redesenha quando ele vira. */
export const useHoje = (): Dia => useSyncExternalStore(ouvirOCalendario, hoje)

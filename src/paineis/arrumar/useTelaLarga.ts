import { useCallback, useSyncExternalStore } from 'react'

const NUNCA_MUDA = () => {}

/** Se a janela tem ao menos esta largura; sim, onde o navegador não sabe dizer. */
export function useTelaLarga(px: number): boolean {
  const consulta = `(min-width: ${px}px)`
  const ouvir = useCallback(
    (aoMudar: () => void) => {
      const lista = window.matchMedia?.(consulta)
      lista?.addEventListener('change', aoMudar)
      return lista ? () => lista.removeEventListener('change', aoMudar) : NUNCA_MUDA
    },
    [consulta],
  )
  return useSyncExternalStore(ouvir, () => window.matchMedia?.(consulta).matches ?? true)
}

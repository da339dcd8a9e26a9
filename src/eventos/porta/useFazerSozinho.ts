import { useEffect, useEffectEvent } from 'react'

/** Quanto uma tela espera por quem a abriu: pode ter ido embora, e o seguinte responderia por ele. */
export const SEM_TOQUE_MS = 60_000

/** O que a tela faz se ninguém lhe tocar até lá; cada `toque` diferente recomeça a conta. */
export function useFazerSozinho(fazer: () => void, emMs: number, toque?: unknown): void {
  const agora = useEffectEvent(fazer)
  // biome-ignore lint/correctness/useExhaustiveDependencies: o toque não se usa, mas recomeça a conta
  useEffect(() => {
    const relogio = setTimeout(() => agora(), emMs)
    return () => clearTimeout(relogio)
  }, [emMs, toque])
}

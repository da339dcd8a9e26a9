import { useEffect, useState } from 'react'

/** Depois disto, quem olha para a tela já é outra pessoa. */
const DURA_MS = 2 * 60_000

/** O que a tela em descanso diz a quem ficou sem bater. */
export function useFraseDoDescanso() {
  const [frase, dizer] = useState('')
  useEffect(() => {
    if (!frase) return
    const relogio = setTimeout(() => dizer(''), DURA_MS)
    return () => clearTimeout(relogio)
  }, [frase])
  return [frase, dizer] as const
}

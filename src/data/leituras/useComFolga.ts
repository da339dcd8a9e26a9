import { useEffect, useRef, useState } from 'react'

/**
 * O valor, renovado no máximo uma vez a cada folga: enquanto milhares de registros mudam, uma tela que refaz contas com
 * todos eles não atenderia quem a usa.
 */
export function useComFolga<T>(valor: T, folgaMs: number): T {
  const [mostrado, setMostrado] = useState(valor)
  const mostradoEm = useRef(0)
  useEffect(() => {
    if (valor === mostrado) return
    const relogio = setTimeout(
      () => {
        mostradoEm.current = Date.now()
        setMostrado(valor)
      },
      Math.max(0, mostradoEm.current + folgaMs - Date.now()),
    )
    return () => clearTimeout(relogio)
  }, [valor, mostrado, folgaMs])
  return mostrado
}

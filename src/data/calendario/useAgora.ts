import { useEffect, useState } from 'react'

/** O instante de agora, em milissegundos, renovado a cada intervalo: para o que envelhece na tela. */
export function useAgora(intervaloMs = 30_000, ler: () => number = Date.now): number {
  const [agora, setAgora] = useState(ler)
  useEffect(() => {
    const relogio = setInterval(() => setAgora(ler()), intervaloMs)
    return () => clearInterval(relogio)
  }, [intervaloMs, ler])
  return agora
}

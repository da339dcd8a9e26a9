import { useEffect, useState } from 'react'
import { agoraEmMs } from './fuso'

/** O instante de agora, em milissegundos, renovado a cada intervalo: para o que envelhece na tela. */
export function useAgora(intervaloMs = 30_000): number {
  const [agora, setAgora] = useState(agoraEmMs)
  useEffect(() => {
    const relogio = setInterval(() => setAgora(agoraEmMs()), intervaloMs)
    return () => clearInterval(relogio)
  }, [intervaloMs])
  return agora
}

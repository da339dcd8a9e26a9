import { useEffect, useState } from 'react'

const PAUSA_MS = 500

/** Verdadeiro enquanto o texto não para de mudar: o que é caro numa lista espera a pessoa acabar de digitar. */
export function useDigitando(texto: string): boolean {
  const [parado, setParado] = useState(texto)
  useEffect(() => {
    const relogio = setTimeout(() => setParado(texto), PAUSA_MS)
    return () => clearTimeout(relogio)
  }, [texto])
  return texto !== parado
}

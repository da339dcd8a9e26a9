import { type ReactNode, useEffect, useState } from 'react'
import { baixarTela, type Tela, telaBaixada } from './salas'

/**
 * Uma tela, assim que chega. O que sai de uma espera do React fica seguro 300 ms, por mais depressa que se baixe: esta
 * espera é nossa, e a preguiçosa só entra quando a primeira tentativa falha.
 */
export function TelaAberta({ qual, espera }: { qual: Tela; espera: ReactNode }) {
  const [Desenho, setDesenho] = useState(() => telaBaixada(qual))
  useEffect(() => {
    if (Desenho) return
    let vale = true
    void baixarTela(qual).then(() => vale && setDesenho(() => telaBaixada(qual) ?? qual))
    return () => {
      vale = false
    }
  }, [qual, Desenho])
  return Desenho ? <Desenho /> : espera
}

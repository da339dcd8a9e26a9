/*
 * Keeps a smoothed position per uid across renders, folding each new list of readings into the
 * previous result.
 */
import { useState } from 'react'
import { juntarLeitura, type LeituraDePosicao, type PosicaoSuavizada } from '@/data/mapa/posicao'

type Suavizadas = ReadonlyMap<string, PosicaoSuavizada>
type Lida = LeituraDePosicao & Partial<PosicaoSuavizada> & { uid: string }

function juntar(anteriores: Suavizadas, posicoes: readonly Lida[]): Suavizadas {
  // The map is rebuilt from the current list, so whoever leaves it loses the smoothing history and
  // starts afresh on return.
  return new Map(
    posicoes.flatMap(posicao => {
      const junta = juntarLeitura(anteriores.get(posicao.uid), posicao)
      return junta ? [[posicao.uid, junta] as const] : []
    }),
  )
}

/** Onde desenhar cada pessoa: parada, ela não treme com o GPS. */
export function usePosicoesSuavizadas(posicoes: readonly Lida[]): Suavizadas {
  const [vistas, setVistas] = useState(() => ({ posicoes, suavizadas: juntar(new Map(), posicoes) }))
  // Setting state during render needs this exit: the same array, by identity, is folded in once.
  // An array built anew in each render would never meet the condition.
  if (vistas.posicoes === posicoes) return vistas.suavizadas
  const suavizadas = juntar(vistas.suavizadas, posicoes)
  setVistas({ posicoes, suavizadas })
  return suavizadas
}

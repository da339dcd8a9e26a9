import { useState } from 'react'
import { juntarLeitura, type PosicaoSuavizada } from '@/data/mapa/posicao'
import type { PosicaoAoVivo } from '@/portal/posicao/posicaoAoVivo'

type Suavizadas = ReadonlyMap<string, PosicaoSuavizada>

function juntar(anteriores: Suavizadas, posicoes: readonly PosicaoAoVivo[]): Suavizadas {
  return new Map(
    posicoes.flatMap(posicao => {
      const junta = juntarLeitura(anteriores.get(posicao.uid), posicao)
      return junta ? [[posicao.uid, junta] as const] : []
    }),
  )
}

/** Onde desenhar cada pessoa: parada, ela não treme com o GPS. */
export function usePosicoesSuavizadas(posicoes: readonly PosicaoAoVivo[]): Suavizadas {
  const [vistas, setVistas] = useState(() => ({ posicoes, suavizadas: juntar(new Map(), posicoes) }))
  if (vistas.posicoes === posicoes) return vistas.suavizadas
  const suavizadas = juntar(vistas.suavizadas, posicoes)
  setVistas({ posicoes, suavizadas })
  return suavizadas
}

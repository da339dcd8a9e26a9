import { useEffect } from 'react'
import { guardarTelas } from '../sessao/guardarTelas'
import type { Tela } from './salas'

/** Deixa estas telas no aparelho, para se abrirem sem rede. Cada conta, ou página sem conta, tem as suas. */
export function useTelasNoAparelho(
  conta: string | null,
  telas: readonly (Tela<never> | undefined)[],
  esperaMs?: number,
): void {
  const nomes = [...new Set(telas.flatMap(tela => tela?.nome ?? []))].sort().join(' ')
  useEffect(() => {
    if (conta && nomes) void guardarTelas({ conta, telas: nomes.split(' ') }, esperaMs)
  }, [conta, nomes, esperaMs])
}

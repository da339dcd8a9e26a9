import { useEffect } from 'react'
import { guardarTelas } from '../sessao/guardarTelas'
import type { Tela } from './salas'

/** São muitos arquivos: a tela que se abriu recebe primeiro os dados dela. */
const DEPOIS_DOS_DADOS_MS = 10_000

/** Deixa estas telas no aparelho, para se abrirem sem rede. Cada conta, ou página sem conta, tem as suas. */
export function useTelasNoAparelho(
  conta: string | null,
  telas: readonly (Tela<never> | undefined)[],
  esperaMs = DEPOIS_DOS_DADOS_MS,
): void {
  const nomes = [...new Set(telas.flatMap(tela => tela?.nome ?? []))].sort().join(' ')
  useEffect(() => {
    if (conta && nomes) void guardarTelas({ conta, telas: nomes.split(' ') }, esperaMs)
  }, [conta, nomes, esperaMs])
}

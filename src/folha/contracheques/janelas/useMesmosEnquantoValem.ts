import { useMemo } from 'react'
import type { DocumentoDePagamento } from '../documento'

/**
 * Uma batida noutro ponto da empresa refaz a lista inteira: enquanto o papel de ninguém nela muda, o que se imprimiu continua
 * impresso. Os totais não bastam: duas verbas podem mudar e dar a mesma soma.
 */
export function useMesmosEnquantoValem(docs: readonly DocumentoDePagamento[]): readonly DocumentoDePagamento[] {
  const retrato = useMemo(() => JSON.stringify(docs.map(({ empresa: _, ...daPessoa }) => daPessoa)), [docs])
  // biome-ignore lint/correctness/useExhaustiveDependencies: só muda com o que se imprime
  return useMemo(() => docs, [retrato])
}

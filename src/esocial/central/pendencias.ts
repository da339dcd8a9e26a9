/*
 * Merges pending items from two sources into one shape for the screen, giving each a correction
 * shortcut. When both sources have the same sentence, the ficha's item stays, with its own onde.
 */
import type { LocalDaCorrecao, PendenciaDoEvento } from '@/cadastro/esocial/pendencia'

interface PendenciaDaFicha extends Pick<PendenciaDoEvento, 'oQueFalta' | 'gravidade'> {
  campo: string
  onde: string
}

export interface PendenciaNaTela extends Pick<PendenciaDoEvento, 'chave' | 'oQueFalta' | 'gravidade'> {
  onde: string
  atalho: LocalDaCorrecao | null
}

/** As da ficha primeiro; a mesma frase aparece uma vez só. */
export function juntarPendencias(
  daFicha: readonly PendenciaDaFicha[],
  doEvento: readonly PendenciaDoEvento[],
  atalhoPadrao: LocalDaCorrecao | null = null,
): PendenciaNaTela[] {
  const todas = [
    ...daFicha.map(({ campo, oQueFalta, gravidade, onde }) => {
      // Without a default shortcut this stays null; otherwise the item's campo replaces the
      // default's.
      return { chave: campo, oQueFalta, gravidade, onde, atalho: atalhoPadrao && { ...atalhoPadrao, campo } }
    }),
    ...doEvento.map(({ chave, oQueFalta, gravidade, onde }) => {
      return { chave, oQueFalta, gravidade, onde: '', atalho: onde ?? atalhoPadrao }
    }),
  ]
  const ditas = new Set<string>()
  // Set.add returns the set, which is truthy, so one expression both records the sentence and lets
  // its first occurrence through.
  return todas.filter(({ oQueFalta }) => !ditas.has(oQueFalta) && ditas.add(oQueFalta))
}

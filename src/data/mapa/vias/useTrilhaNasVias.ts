/*
 * Gives a map the cleaned line at once and redraws it when the shared store learns the street
 * path. The store lives at module level, so components with the same key share one answer and its
 * updates.
 */
import { useEffect, useMemo, useSyncExternalStore } from 'react'
import type { LeituraDePosicao, Posicao } from '../posicao'
import { limparTrilha, type ParadaAgrupada, type PontoAgrupado } from '../rastro'
import { encaixarLinha } from './encaixarTrilha'
import { comAPonta, criarTrilhasNasVias } from './trilhasNasVias'

const jaDitos = new Set<string>()

function dizerUmaVez(motivo: string) {
  if (jaDitos.has(motivo)) return
  jaDitos.add(motivo)
  console.warn('[trilha nas vias] desenhando a linha limpa:', motivo)
}

const trilhas = criarTrilhasNasVias(linha => encaixarLinha(linha, dizerUmaVez))

/** A trilha para um mapa: a linha limpa, as paradas e, quando já se sabe, o caminho pelas ruas. Sem chave, não pergunta. */
export function useTrilhaNasVias(
  chave: string | null | undefined,
  leituras: readonly LeituraDePosicao[],
): { linha: PontoAgrupado[]; paradas: ParadaAgrupada[]; nasVias: Posicao[] | null } {
  // A new `leituras` array on each render would clean the trail and run the effect again each
  // time.
  const { linha, paradas } = useMemo(() => limparTrilha(leituras), [leituras])
  const trilha = useSyncExternalStore(trilhas.ouvir, () => trilhas.ler(chave ?? ''))
  useEffect(() => {
    if (chave) void trilhas.atualizar(chave, linha)
  }, [chave, linha])
  const nasVias = useMemo(() => comAPonta(trilha, linha), [trilha, linha])
  return { linha, paradas, nasVias }
}

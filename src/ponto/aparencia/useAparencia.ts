/*
 * Reads the single stored appearance document and derives from it the model that applies to one
 * clock.
 */
import { useMemo } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import {
  type AparenciaDoRelogio,
  type AparenciasGuardadas,
  aparenciaDoAparelho,
  DOCUMENTO_DAS_APARENCIAS,
} from './aparencia'
import type { NomesDosBotoes } from './nomesDosBotoes'

export const useAparenciasGuardadas = () =>
  useDoc<AparenciasGuardadas & { id: string }>('config', DOCUMENTO_DAS_APARENCIAS)

/** O modelo de um relógio, ao vivo; sem id, o padrão da empresa. */
export function useAparencia(aparenciaId: string | null | undefined): AparenciaDoRelogio {
  const { data } = useAparenciasGuardadas()
  return useMemo(() => aparenciaDoAparelho(data, aparenciaId), [data, aparenciaId])
}

/**
 * Passing null selects the company default, so these names do not follow a model assigned to a
 * particular clock.
 */
export const useNomesDosBotoes = (): NomesDosBotoes => useAparencia(null).botoes

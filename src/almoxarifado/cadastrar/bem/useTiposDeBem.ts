import { useMemo } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { catalogoDeNomesDeTipo } from '../../bens/nomesDeTipo'
import { type CatalogoDoPatrimonio, useCatalogoDoPatrimonio } from '../../bens/useCatalogoDoPatrimonio'
import type { ConfigDoPatrimonio } from '../../tipos'

const NINGUEM: never[] = []

export interface TiposDeBem extends Pick<CatalogoDoPatrimonio, 'catalogo' | 'camposExtras'> {
  /** Os nomes que se oferecem: os da casa, com ficha técnica ou não, e os da empresa. */
  nomes: readonly string[]
  /** O que a empresa acrescentou ao que nunca ganha plaqueta. */
  consumo: readonly string[] | null
}

/** O que um cadastro precisa saber dos tipos; quem mostra bens usa o catálogo inteiro. */
export function useTiposDeBem(): TiposDeBem {
  const { data: config } = useDoc<{ id: string } & Partial<ConfigDoPatrimonio>>('config', 'patrimonio')
  const { tipos, catalogo, camposExtras, tiposConsumoExtras } = useCatalogoDoPatrimonio(config, NINGUEM)
  return useMemo(
    () => ({
      nomes: catalogoDeNomesDeTipo([...catalogo.map(({ nome }) => nome), ...tipos]).sort(compararTexto),
      catalogo,
      camposExtras,
      consumo: tiposConsumoExtras,
    }),
    [tipos, catalogo, camposExtras, tiposConsumoExtras],
  )
}

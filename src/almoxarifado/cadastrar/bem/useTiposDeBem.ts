import { useMemo } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { definicoesDosTipos } from '../../bens/definicoesDosTipos'
import type { CamposExtras } from '../../bens/fichaTecnica'
import { catalogoDeNomesDeTipo } from '../../bens/nomesDeTipo'
import type { ConfigDoPatrimonio, TipoDeBem } from '../../tipos'

export interface TiposDeBem {
  /** Os nomes que se oferecem: os da casa e os que a empresa acrescentou. */
  nomes: readonly string[]
  catalogo: readonly TipoDeBem[]
  camposExtras: CamposExtras | null
  consumo: readonly string[] | null
}

export function useTiposDeBem(): TiposDeBem {
  const { data: config } = useDoc<{ id: string } & Partial<ConfigDoPatrimonio>>('config', 'patrimonio')
  return useMemo(() => {
    const catalogo = [...definicoesDosTipos, ...(config?.tiposExtras ?? [])]
    const nomes = catalogoDeNomesDeTipo([...catalogo.map(({ nome }) => nome), ...(config?.tipos ?? [])])
    return {
      nomes: nomes.sort(compararTexto),
      catalogo,
      camposExtras: config?.camposExtras ?? null,
      consumo: config?.consumo ?? null,
    }
  }, [config])
}

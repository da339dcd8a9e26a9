import { noServidor } from '@nuvem/cliente/funcoes'
import type { QuadroDoMapa } from './quadroDoMapa'

/** As ruas por trás do caminho de uma ronda. */
export interface MapaDeFundo {
  /** Em dados: o papel se abre também sem rede. */
  imagem: string
  quadro: QuadroDoMapa
}

const AO_MESMO_TEMPO = 4

const mapaFundoRonda = noServidor<typeof import('./servidor/mapaFundoRonda.funcao')>('mapaFundoRonda')

/** O que não vier fica nulo: o papel desenha aquela ronda num fundo liso. */
export async function buscarMapasDeFundo(execucaoIds: readonly string[]): Promise<Map<string, MapaDeFundo | null>> {
  const mapas = new Map<string, MapaDeFundo | null>()
  for (let i = 0; i < execucaoIds.length; i += AO_MESMO_TEMPO)
    await Promise.all(
      execucaoIds.slice(i, i + AO_MESMO_TEMPO).map(async execucaoId => {
        mapas.set(execucaoId, await mapaFundoRonda({ execucaoId }).catch(() => null))
      }),
    )
  return mapas
}

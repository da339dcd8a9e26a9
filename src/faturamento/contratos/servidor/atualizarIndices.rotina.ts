import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { IndicesDeReajuste } from '../reajusteContrato'
import { baixarSerie, SERIES_DO_BANCO_CENTRAL } from './indicesDoBancoCentral'

/** Os índices são os mesmos para todos os ambientes: cada rodada baixa cada um uma vez. */
let rodada = { marcada: 0, series: new Map<number, Record<string, number>>() }

export default rotinaPorAmbiente({
  quando: '20 10 * * *',
  async executar({ ambiente, marcada }, { banco, ajustes }) {
    const caminho = `orgs/${ambiente}/config/indices` as const
    const temContrato = (await banco.buscar(`orgs/${ambiente}/contratos`, { limite: 1 })).length > 0
    // Os de exemplo ficam como estão: misturados aos de verdade, ninguém saberia quais são quais.
    if (!temContrato || (await banco.ler<IndicesDeReajuste>(caminho))?.exemplo) return
    if (rodada.marcada !== marcada.getTime()) rodada = { marcada: marcada.getTime(), series: new Map() }
    const { series } = rodada
    const desfechos = await Promise.allSettled(
      Object.entries(SERIES_DO_BANCO_CENTRAL).map(async ([nome, codigo]) => {
        const serie = series.get(codigo) ?? (await baixarSerie(ajustes, codigo))
        series.set(codigo, serie)
        await banco.mesclar(caminho, { series: { [nome]: serie }, atualizadoEm: new Date() })
      }),
    )
    const falha = desfechos.find(desfecho => desfecho.status === 'rejected')
    if (falha) throw falha.reason
  },
})

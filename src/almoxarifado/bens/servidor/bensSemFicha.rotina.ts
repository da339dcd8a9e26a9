import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Ativo } from '../../tipos'
import { refazerFicha } from './refazerFicha'

/** Os que chegaram por fora dos gatilhos, como os de uma cópia trazida de volta. */
export default rotinaPorAmbiente({
  quando: '*/10 * * * *',
  async executar({ ambiente }, { banco }) {
    const semFicha = await banco.buscar<Ativo>(`orgs/${ambiente}/ativos`, { filtros: [['derivadoEm', '==', null]] })
    for (const { id } of semFicha) await refazerFicha(banco, ambiente, id)
  },
})

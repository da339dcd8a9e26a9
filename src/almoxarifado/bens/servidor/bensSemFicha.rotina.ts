import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Ativo, OrdemDeManutencao } from '../../tipos'
import { refazerFicha } from './refazerFicha'

/**
 * Os que chegaram por fora dos gatilhos, como os de uma cópia trazida de volta, e os baixados cuja ordem de conserto só chegou
 * depois da baixa.
 */
export default rotinaPorAmbiente({
  quando: '*/10 * * * *',
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const semFicha = await banco.buscar<Ativo>(`${raiz}/ativos`, { filtros: [['derivadoEm', '==', null]] })
    const abertas = await banco.buscar<OrdemDeManutencao>(`${raiz}/patrimonio_os`, {
      filtros: [['situacao', '==', 'aberta']],
    })
    const noConserto = await Promise.all(abertas.map(({ ativoId }) => banco.ler<Ativo>(`${raiz}/ativos/${ativoId}`)))
    const baixados = noConserto.filter(ativo => ativo?.estado === 'baixado')
    for (const id of new Set([...semFicha, ...baixados].map(ativo => ativo!.id)))
      await refazerFicha(banco, ambiente, id)
  },
})

import type { Filtro } from '@nuvem/comum/consulta'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Ativo, OrdemDeManutencao } from '../../tipos'
import { refazerFicha } from './refazerFicha'

const SEM_FICHA: Filtro[] = [['derivadoEm', '==', null]]
const ABERTAS: Filtro[] = [['situacao', '==', 'aberta']]

/**
 * Os que chegaram por fora dos gatilhos, como os de uma cópia trazida de volta, e os baixados cuja ordem de conserto só chegou
 * depois da baixa.
 */
export default rotinaPorAmbiente({
  quando: '*/10 * * * *',
  ondeHaTrabalho: () => [
    { colecao: 'ativos', filtros: SEM_FICHA },
    { colecao: 'patrimonio_os', filtros: ABERTAS },
  ],
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const semFicha = await banco.buscar<Ativo>(`${raiz}/ativos`, { filtros: SEM_FICHA })
    const abertas = await banco.buscar<OrdemDeManutencao>(`${raiz}/patrimonio_os`, { filtros: ABERTAS })
    const noConserto = await Promise.all(abertas.map(({ ativoId }) => banco.ler<Ativo>(`${raiz}/ativos/${ativoId}`)))
    const baixados = noConserto.filter(ativo => ativo?.estado === 'baixado')
    for (const id of new Set([...semFicha, ...baixados].map(ativo => ativo!.id)))
      await refazerFicha(banco, ambiente, id)
  },
})

import { novoId } from '@nuvem/comum/caminhos'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { NotaFiscalServico } from '../../tipos'
import { EM_ANDAMENTO } from '../situacaoDaNota'
import { caminhoDaNota } from './guardados'

export default rotinaPorAmbiente({
  quando: '*/10 * * * *',
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const notas = await banco.buscar<NotaFiscalServico>(`${raiz}/notas_fiscais`, {
      filtros: [['situacao', 'in', [...EM_ANDAMENTO]]],
    })
    for (const { id, simulada } of notas)
      if (!simulada) await banco.atualizar(caminhoDaNota(raiz, id), { chamada: novoId() })
  },
})

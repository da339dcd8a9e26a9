/*
 * Every ten minutes gives a new chamada to each nota in progress that is not simulated. The
 * routine does not talk to the Sefin itself, it only touches the documents. POR_SABER serves both
 * to find where there is work and to choose the notas.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { Filtro } from '@nuvem/comum/consulta'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { NotaFiscalServico } from '../../tipos'
import { EM_ANDAMENTO } from '../situacaoDaNota'
import { caminhoDaNota } from './guardados'

const POR_SABER: Filtro[] = [['situacao', 'in', [...EM_ANDAMENTO]]]

export default rotinaPorAmbiente({
  quando: '*/10 * * * *',
  ondeHaTrabalho: () => [{ colecao: 'notas_fiscais', filtros: POR_SABER }],
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const notas = await banco.buscar<NotaFiscalServico>(`${raiz}/notas_fiscais`, { filtros: POR_SABER })
    for (const { id, simulada } of notas)
      if (!simulada) await banco.atualizar(caminhoDaNota(raiz, id), { chamada: novoId() })
  },
})

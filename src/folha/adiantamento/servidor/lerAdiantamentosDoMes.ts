/*
 * Reads the advances stored for a month in every company, headers first and then each one with its
 * lines, from the database or from an open transaction.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import type { Mes } from '@/data/calendario/dias'
import { ADIANTAMENTO_COM_LINHAS } from '../adiantamentoGuardado'
import type { AdiantamentoFechado } from '../tipos'

export async function lerAdiantamentosDoMes(
  de: Banco | Transacao,
  ambiente: string,
  competencia: Mes,
): Promise<AdiantamentoFechado[]> {
  const cabecalhos = await de.buscar(caminhoDaColecao(ambiente, ADIANTAMENTO_COM_LINHAS.colecao), {
    filtros: [['competencia', '==', competencia]],
  })
  const registros = await Promise.all(
    cabecalhos.map(({ id }) => lerComLinhas(de, ambiente, ADIANTAMENTO_COM_LINHAS, id)),
  )
  // Reopened advances stay in the result, so callers must look at reabertoEm themselves.
  return registros.filter(registro => !!registro)
}

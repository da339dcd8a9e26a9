import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { diaNoFuso } from '@/data/calendario/fuso'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '../../folhaFechada'
import { mesesEmQueMudou, mudouParaTodos, VALEM_PARA_TODOS } from '../oQueValeParaTodos'

/** O percentual, o feriado, o risco do posto ou a convenção que só se soube depois: pede que se reveja cada mês já pago. */
export default gatilho({
  colecao: VALEM_PARA_TODOS,
  quando: mudouParaTodos,
  async executar({ ambiente, em, ...mudanca }, { banco }) {
    const meses = mesesEmQueMudou(mudanca, diaNoFuso(em.toISOString()))
    if (!meses.length) return
    const fechadas = await banco.buscar<CabecalhoDaFolha>(caminhoDaColecao(ambiente, FOLHA_COM_LINHAS.colecao), {
      filtros: [['competencia', 'in', meses]],
    })
    const pagos = new Set(fechadas.flatMap(({ competencia, reabertaEm }) => (reabertaEm ? [] : competencia)))
    for (const mes of pagos)
      await banco.mesclar(`${caminhoDaColecao(ambiente, 'meses_pagos_a_rever')}/${mes}`, { em: em.toISOString() })
  },
})

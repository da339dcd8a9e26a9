import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Mes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { FOLHA_COM_LINHAS } from '../../folhaFechada'
import { mesesEmQueMudou, mudouParaTodos, VALEM_PARA_TODOS } from '../oQueValeParaTodos'
import { pedirRevisao } from './pedirRevisao'

const mesesPagosA = async (banco: Banco, ambiente: string, funcionarioId: string, meses: readonly Mes[]) =>
  meses.length
    ? (
        await banco.buscar<{ competencia: Mes }>(caminhoDaColecao(ambiente, FOLHA_COM_LINHAS.linhas), {
          filtros: [
            ['funcionarioId', '==', funcionarioId],
            ['competencia', 'in', [...meses]],
          ],
        })
      ).map(({ competencia }) => competencia)
    : []

/** O percentual, o feriado, o risco do posto ou a convenção que só se soube depois: pede que se reveja cada mês já pago. */
export default gatilho({
  colecao: VALEM_PARA_TODOS,
  quando: mudouParaTodos,
  async executar({ ambiente, em, ...mudanca }, { banco }) {
    const meses = mesesEmQueMudou(mudanca, diaNoFuso(em.toISOString()))
    // A ficha é de uma pessoa só: refazer por ela a conta de todos custaria caro.
    if (mudanca.colecao !== 'funcionarios') return pedirRevisao(banco, ambiente, meses, { em })
    const pagos = await mesesPagosA(banco, ambiente, mudanca.id, meses)
    await pedirRevisao(banco, ambiente, pagos, { em, pessoas: [mudanca.id] })
  },
})

import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { diaNoFuso } from '@/data/calendario/fuso'
import { mesesEmQueMudou, mudouParaTodos, VALEM_PARA_TODOS } from '../oQueValeParaTodos'
import { pedirRevisao } from './pedirRevisao'

/** O percentual, o feriado, o risco do posto ou a convenção que só se soube depois: pede que se reveja cada mês já pago. */
export default gatilho({
  colecao: VALEM_PARA_TODOS,
  quando: mudouParaTodos,
  executar: ({ ambiente, em, ...mudanca }, { banco }) =>
    pedirRevisao(banco, ambiente, mesesEmQueMudou(mudanca, diaNoFuso(em.toISOString())), em),
})

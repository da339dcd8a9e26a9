import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { COLECAO_DECIMOS_FECHADOS, type DecimoFechado } from '../../decimo/decimoFechado'
import { pedirRevisao } from './pedirRevisao'

/** O que faltava ao 13º diz-se na folha de dezembro: fechado de novo, já não falta. */
export default gatilho<DecimoFechado>({
  colecao: COLECAO_DECIMOS_FECHADOS,
  quando: ({ antes, depois }) =>
    depois?.parcela === 'anual' && antes?.situacao === 'reaberta' && depois.situacao === 'fechada',
  executar: ({ ambiente, depois, em }, { banco }) => pedirRevisao(banco, ambiente, [`${depois!.ano}-12`], { em }),
})

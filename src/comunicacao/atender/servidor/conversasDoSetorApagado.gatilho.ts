/*
 * When a `grupos` record no longer exists after a change, hands that sector's tag to
 * devolverAFila.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { etiquetaDoSetor } from '../../conversas/visibilidade'
import { devolverAFila } from './devolverAFila'

export default gatilho<object>({
  colecao: 'grupos',
  quando: ({ depois }) => !depois,
  executar: ({ ambiente, id }, meios) => devolverAFila(meios, ambiente, etiquetaDoSetor(id)),
})

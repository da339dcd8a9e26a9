import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { hoje } from '@/data/calendario/fuso'
import type { Turno } from '../../tipos'
import { podeSerDiaria } from '../extraDoTurno'
import { acertarDiasSemResposta } from './acertarExtra'

/** O dia que só se publica depois de passar, o freelancer já não o aceita: a batida que ele lá deixou diz que veio. */
export default gatilho<Turno>({
  colecao: 'turnos',
  quando: ({ antes, depois }) =>
    !antes && depois?.estado === 'publicado' && !podeSerDiaria(depois) && depois.data < hoje(),
  executar: ({ ambiente, depois, em }, { banco }) =>
    acertarDiasSemResposta(banco, ambiente, { de: depois!.data, ate: depois!.data }, em, [depois!.funcionarioId]),
})

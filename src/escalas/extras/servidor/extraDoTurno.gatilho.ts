import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Turno } from '../../tipos'
import { podeSerDiaria } from '../extraDoTurno'
import { acertarExtra } from './acertarExtra'

export default gatilho<Turno>({
  colecao: 'turnos',
  quando: ({ antes, depois }) => podeSerDiaria(antes) || podeSerDiaria(depois) || depois?.origem === 'freelancer',
  executar: ({ ambiente, id, em }, { banco }) => acertarExtra(banco, ambiente, id, em),
})

import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Turno } from '../../tipos'
import { pagoComoDiaria, podeSerDiaria } from '../extraDoTurno'
import { acertarExtra } from './acertarExtra'

export default gatilho<Turno>({
  colecao: 'turnos',
  quando: ({ antes, depois }) => [antes, depois].some(turno => podeSerDiaria(turno) || turno?.origem === 'freelancer'),
  executar: ({ ambiente, id, em, antes }, { banco }) => acertarExtra(banco, ambiente, id, em, pagoComoDiaria(antes)),
})

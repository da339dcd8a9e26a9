import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Turno } from '../../tipos'
import { pagoComoDiaria, podeSerDiaria } from '../extraDoTurno'
import { acertarExtra, acertarExtrasDe } from './acertarExtra'

export default gatilho<Turno>({
  colecao: 'turnos',
  quando: ({ antes, depois }) => [antes, depois].some(turno => podeSerDiaria(turno) || turno?.origem === 'freelancer'),
  async executar({ ambiente, id, em, antes, depois }, { banco }) {
    await acertarExtra(banco, ambiente, id, em, pagoComoDiaria(antes))
    if (antes && depois) return
    // As dos outros postos, nesse dia, podem ser as do mesmo trabalho.
    const { funcionarioId, data } = (antes ?? depois)!
    await acertarExtrasDe(banco, ambiente, { funcionarioId }, { de: data, ate: data }, em)
  },
})

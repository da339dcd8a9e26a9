import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import { SEM_FIM } from '../../jornada/lotacoesVividas'
import { lancadoComoDiaria, podeSerDiaria } from '../extraDoTurno'
import { acertarExtrasDe } from './acertarExtra'

/** Quem passa a empregado tem na folha o mês em que ainda recebia diárias; quem deixa de o ser passa a recebê-las. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) => !!antes && !!depois && ehFreelancer(antes) !== ehFreelancer(depois),
  executar({ ambiente, id, depois, em }, { banco }) {
    const de = `${mesAnterior(diaNoFuso(em).slice(0, 7))}-01`
    return acertarExtrasDe(
      banco,
      ambiente,
      { funcionarioId: id },
      { de, ate: SEM_FIM },
      em,
      turno => lancadoComoDiaria(turno) || (podeSerDiaria(turno) && ehFreelancer(naData(depois!, turno.data))),
    )
  },
})

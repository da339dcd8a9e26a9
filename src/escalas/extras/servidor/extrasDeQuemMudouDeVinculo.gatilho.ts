import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import { SEM_FIM } from '../../jornada/lotacoesVividas'
import type { Turno } from '../../tipos'
import { conferirMesesFechados } from '../../zerar/servidor/mesesFechados'
import { lancadoComoDiaria, podeSerDiaria } from '../extraDoTurno'
import { acertarExtrasDe } from './acertarExtra'

/** Quem passa a empregado tem na folha o mês em que ainda recebia diárias; quem deixa de o ser passa a recebê-las. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) => !!antes && !!depois && ehFreelancer(antes) !== ehFreelancer(depois),
  async executar({ ambiente, id, antes, depois, em }, { banco }) {
    const de = `${mesAnterior(diaNoFuso(em).slice(0, 7))}-01`
    const fechadosDa = await conferirMesesFechados(banco, `orgs/${ambiente}`, { inicio: de, fim: null }, [], true)
    const fechados = fechadosDa(depois!)
    const saida = dataDaSaida(antes!) ?? SEM_FIM
    // Do mês fechado, a folha já lhe pagou os dias até à saída.
    const passaADiaria = (turno: Turno) =>
      podeSerDiaria(turno) &&
      ehFreelancer(naData(depois!, turno.data)) &&
      (turno.data > saida || !fechados.includes(turno.data.slice(0, 7)))
    await acertarExtrasDe(
      banco,
      ambiente,
      { funcionarioId: id },
      { de, ate: SEM_FIM },
      em,
      turno => lancadoComoDiaria(turno) || passaADiaria(turno),
    )
  },
})

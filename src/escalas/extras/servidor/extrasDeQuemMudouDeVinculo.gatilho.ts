import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, ehDiaIso, mesAnterior, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { desdeQuandoMudou, naData } from '@/data/passado/passado'
import { SEM_FIM } from '../../jornada/lotacoesVividas'
import type { Turno } from '../../tipos'
import { conferirMesesFechados } from '../../zerar/servidor/mesesFechados'
import { lancadoComoDiaria, podeSerDiaria } from '../extraDoTurno'
import { acertarExtrasDe } from './acertarExtra'

/** O primeiro dia em que a pessoa passou a receber por diária, ou deixou de o fazer; nulo, se em nenhum dia mudou. */
function diaQueMudou(antes: Funcionario, depois: Funcionario): Dia | null {
  const dia = desdeQuandoMudou(antes, depois, 'vinculo')
  return dia && ehFreelancer(naData(antes, dia)) !== ehFreelancer(naData(depois, dia)) ? dia : null
}

/** Quem passa a empregado tem na folha o mês em que ainda recebia diárias; quem deixa de o ser passa a recebê-las. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) =>
    !!antes && !!depois && (ehFreelancer(antes) !== ehFreelancer(depois) || !!diaQueMudou(antes, depois)),
  async executar({ ambiente, id, antes, depois, em }, { banco }) {
    const desdeOMesAnterior = `${mesAnterior(diaNoFuso(em).slice(0, 7))}-01`
    // Quando só o começo do contrato muda de dia, mudam os dias entre um e outro, por antigos que sejam.
    const soODia = ehFreelancer(antes!) === ehFreelancer(depois!)
    const de = [desdeOMesAnterior, (soODia && diaQueMudou(antes!, depois!)) || desdeOMesAnterior].sort()[0]!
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
      { de, ate: SEM_FIM, semExtra: turno => lancadoComoDiaria(turno) || passaADiaria(turno) },
      em,
    )
    // A admissão que se salvou antes do vínculo cancelara as diárias de todos os meses.
    if (ehFreelancer(antes!) && ehDiaIso(antes!.admissao))
      await acertarExtrasDe(
        banco,
        ambiente,
        { funcionarioId: id },
        { de: '', ate: somarDias(de, -1), semExtra: () => false },
        em,
      )
  },
})

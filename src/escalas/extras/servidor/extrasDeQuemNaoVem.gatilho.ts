import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { SEM_FIM } from '../../jornada/lotacoesVividas'
import type { EscalaZerada } from '../../tipos'
import { acertarExtrasDe } from './acertarExtra'

const saidaDe = (ficha: Funcionario | null) => (ficha && dataDaSaida(ficha)) ?? ''

type Ausencia = Ocorrencia | Ferias | EscalaZerada

function diasDaAusencia(ausencia: Ausencia): Periodo {
  if ('inicio' in ausencia) return { de: ausencia.inicio, ate: ausencia.fim || SEM_FIM }
  const de = String(ausencia.data).slice(0, 10)
  return { de, ate: ausencia.dataFim || de }
}

/** A cobertura que caiu depois da saída, ou num dia de férias, de ausência ou de escala zerada, não se paga; desfeitas, volta a valer. */
export default gatilho<Funcionario | Ausencia>({
  colecao: ['funcionarios', 'ocorrencias', 'ferias', 'escalas_zeradas'],
  quando: ({ colecao, antes, depois }) =>
    colecao !== 'funcionarios' ||
    (!!antes && !!depois && saidaDe(antes as Funcionario) !== saidaDe(depois as Funcionario)),
  async executar({ ambiente, colecao, id, antes, depois, em }, { banco }) {
    if (colecao === 'funcionarios') {
      const saidas = [antes, depois].map(ficha => saidaDe(ficha as Funcionario)).filter(Boolean)
      const de = somarDias(saidas.sort()[0]!, 1)
      return acertarExtrasDe(banco, ambiente, { funcionarioId: id }, { de, ate: SEM_FIM }, em)
    }
    for (const ausencia of [antes, depois] as (Ausencia | null)[])
      if (ausencia?.funcionarioId) {
        const { funcionarioId } = ausencia
        await acertarExtrasDe(banco, ambiente, { funcionarioId }, diasDaAusencia(ausencia), em)
      }
  },
})

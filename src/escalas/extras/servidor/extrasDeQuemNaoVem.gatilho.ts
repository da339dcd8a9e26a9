import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia, Periodo } from '@/data/calendario/dias'
import { SEM_FIM } from '../../jornada/lotacoesVividas'
import type { EscalaZerada } from '../../tipos'
import { acertarExtrasDe } from './acertarExtra'

/** A admissão e a saída que mudaram, as de antes e as de agora: entre elas, a pessoa passou a vir ou deixou de vir. */
function limitesMudados(...fichas: Funcionario[]): Dia[] {
  const [eram, sao] = fichas.map(ficha => [ficha.admissao ?? '', dataDaSaida(ficha) ?? SEM_FIM]) as [Dia[], Dia[]]
  return eram.flatMap((dia, i) => (dia === sao[i] ? [] : [dia, sao[i]!])).sort()
}

type Ausencia = Ocorrencia | Ferias | EscalaZerada

function diasDaAusencia(ausencia: Ausencia): Periodo {
  if ('inicio' in ausencia) return { de: ausencia.inicio, ate: ausencia.fim || SEM_FIM }
  const de = String(ausencia.data).slice(0, 10)
  return { de, ate: ausencia.dataFim || de }
}

/**
 * A cobertura que caiu antes da admissão ou depois da saída, ou num dia de férias, de ausência ou de escala zerada, não se paga; desfeitas,
 * volta a valer.
 */
export default gatilho<Funcionario | Ausencia>({
  colecao: ['funcionarios', 'ocorrencias', 'ferias', 'escalas_zeradas'],
  quando: ({ colecao, antes, depois }) =>
    colecao !== 'funcionarios' ||
    (!!antes && !!depois && limitesMudados(antes as Funcionario, depois as Funcionario).length > 0),
  async executar({ ambiente, colecao, id, antes, depois, em }, { banco }) {
    if (colecao === 'funcionarios') {
      const [de = ''] = limitesMudados(antes as Funcionario, depois as Funcionario)
      return acertarExtrasDe(banco, ambiente, { funcionarioId: id }, { de, ate: SEM_FIM }, em)
    }
    for (const ausencia of [antes, depois] as (Ausencia | null)[])
      if (ausencia?.funcionarioId) {
        const { funcionarioId } = ausencia
        await acertarExtrasDe(banco, ambiente, { funcionarioId }, diasDaAusencia(ausencia), em)
      }
  },
})

import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Ocorrencia } from '@/afastamentos/tipos'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { acertarExtrasDe } from './acertarExtra'

const SEM_FIM = '9999-12-31'

const saidaDe = (ficha: Funcionario | null) => (ficha && dataDaSaida(ficha)) ?? ''

/** A cobertura que caiu depois da saída, ou num dia de ausência, não se paga; desfeitas, volta a valer. */
export default gatilho<Funcionario | Ocorrencia>({
  colecao: ['funcionarios', 'ocorrencias'],
  quando: ({ colecao, antes, depois }) =>
    colecao === 'ocorrencias' ||
    (!!antes && !!depois && saidaDe(antes as Funcionario) !== saidaDe(depois as Funcionario)),
  async executar({ ambiente, colecao, id, antes, depois, em }, { banco }) {
    if (colecao === 'funcionarios') {
      const saidas = [antes, depois].map(ficha => saidaDe(ficha as Funcionario)).filter(Boolean)
      const de = somarDias(saidas.sort()[0]!, 1)
      return acertarExtrasDe(banco, ambiente, id, { de, ate: SEM_FIM }, em)
    }
    for (const ausencia of [antes, depois] as (Ocorrencia | null)[]) {
      if (!ausencia?.funcionarioId || !ausencia.data) continue
      const de = ausencia.data.slice(0, 10)
      await acertarExtrasDe(banco, ambiente, ausencia.funcionarioId, { de, ate: ausencia.dataFim || de }, em)
    }
  },
})

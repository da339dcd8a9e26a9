import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { ehDiaIso } from '@/data/calendario/dias'
import { tipoDeDistribuicao } from '../../jornada/escala'
import { lotacaoEmVigor } from '../../jornada/lotacao'
import type { Lotacao } from '../../tipos'

const faltaODiaBase = (lotacao: Lotacao): boolean =>
  lotacaoEmVigor(lotacao) && tipoDeDistribuicao(lotacao.tipoJornada) === 'plantao' && !ehDiaIso(lotacao.diaBase)

/**
 * O ponto conta da admissão o ciclo sem dia-base. Guardado na lotação, o mesmo dia vale para a agenda, o relógio e os vales,
 * que sem ele esperariam a pessoa todos os dias.
 */
export default gatilho<Lotacao | Funcionario>({
  colecao: ['escalas', 'funcionarios'],
  quando: ({ colecao, antes, depois }) => {
    if (colecao === 'escalas') return !!depois && faltaODiaBase(depois as Lotacao)
    const [era, fica] = [antes, depois].map(ficha => (ficha as Funcionario | null)?.admissao)
    return !!fica && fica !== era
  },
  executar: ({ ambiente, colecao, id, depois }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const funcionarioId = colecao === 'escalas' ? (depois as Lotacao).funcionarioId : id
      if (!funcionarioId) return
      const diaBase = (await t.ler<Funcionario>(`${raiz}/funcionarios/${funcionarioId}`))?.admissao
      if (!ehDiaIso(diaBase)) return
      const lotacoes = await t.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', funcionarioId]] })
      for (const lotacao of lotacoes.filter(faltaODiaBase)) t.atualizar(`${raiz}/escalas/${lotacao.id}`, { diaBase })
    }),
})

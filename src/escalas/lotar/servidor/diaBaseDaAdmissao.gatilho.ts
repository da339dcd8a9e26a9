import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { tipoDeDistribuicao } from '../../jornada/escala'
import { diaEmQueFoiEncerrada, lotacaoEmVigor } from '../../jornada/lotacao'
import type { JornadaAnterior, Lotacao } from '../../tipos'

const cicloSemDiaBase = ({ tipoJornada, diaBase }: Pick<JornadaAnterior, 'tipoJornada' | 'diaBase'>): boolean =>
  tipoDeDistribuicao(tipoJornada) === 'plantao' && !ehDiaIso(diaBase)

const faltaODiaBase = (lotacao: Lotacao): boolean => lotacaoEmVigor(lotacao) && cicloSemDiaBase(lotacao)

/** O dia de que se contavam os ciclos do contrato, se a admissão só se corrigiu; "" na primeira vez, e em cada contrato que começa. */
function admissaoCorrigida(antes: Partial<Funcionario> | null, depois: Partial<Funcionario> | null): Dia {
  // A de quem já tinha sido empregado, e voltara por diária, era o dia dessa volta.
  if (ehFreelancer(antes) && !ehFreelancer(depois)) return ''
  const contratos = [antes, depois].map(ficha => ficha?.contratosAnteriores?.length ?? 0)
  return contratos[0] === contratos[1] && ehDiaIso(antes?.admissao) ? antes.admissao : ''
}

/** O que falta gravar para que nenhum dia do contrato, passado ou por vir, troque de trabalho para folga. */
function manterOsCiclos(lotacao: Lotacao, era: Dia): Partial<Lotacao> | null {
  const { jornadasAnteriores = [] } = lotacao
  const conta = (jornada: JornadaAnterior) => jornada.ate >= era && cicloSemDiaBase(jornada)
  const daAtual = cicloSemDiaBase(lotacao) && (diaEmQueFoiEncerrada(lotacao) || era) >= era
  if (!daAtual && !jornadasAnteriores.some(conta)) return null
  return {
    ...(daAtual && { diaBase: era }),
    jornadasAnteriores: jornadasAnteriores.map(jornada => (conta(jornada) ? { ...jornada, diaBase: era } : jornada)),
  }
}

/** De quem ainda não começou, nenhum dia se trocaria: o ciclo que contava da admissão segue a nova, e o que se escolheu fica. */
const seguirAAdmissao = (lotacao: Lotacao, era: Dia, diaBase: Dia): Partial<Lotacao> | null =>
  faltaODiaBase({ ...lotacao, diaBase: lotacao.diaBase === era ? '' : lotacao.diaBase }) ? { diaBase } : null

/**
 * O ponto conta da admissão o ciclo sem dia-base. Guardado na lotação, o mesmo dia vale para a agenda, o relógio e os vales,
 * que sem ele esperariam a pessoa todos os dias; e fica quando a admissão se corrige.
 */
export default gatilho<Lotacao | Funcionario>({
  colecao: ['escalas', 'funcionarios'],
  quando: ({ colecao, antes, depois }) => {
    if (colecao === 'escalas') return !!depois && faltaODiaBase(depois as Lotacao)
    const [era, fica] = [antes, depois].map(ficha => (ficha as Funcionario | null)?.admissao)
    return !!fica && fica !== era
  },
  executar: ({ ambiente, colecao, id, antes, depois }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const funcionarioId = colecao === 'escalas' ? (depois as Lotacao).funcionarioId : id
      if (!funcionarioId) return
      const era = colecao === 'escalas' ? '' : admissaoCorrigida(antes as Funcionario | null, depois as Funcionario)
      const diaBase = (await t.ler<Funcionario>(`${raiz}/funcionarios/${funcionarioId}`))?.admissao
      const lotacoes = await t.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', funcionarioId]] })
      for (const lotacao of lotacoes) {
        const jaComecou = !!era && era <= hoje()
        const falta = jaComecou
          ? manterOsCiclos(lotacao, era)
          : ehDiaIso(diaBase)
            ? seguirAAdmissao(lotacao, era, diaBase)
            : null
        if (falta) t.atualizar(`${raiz}/escalas/${lotacao.id}`, falta)
      }
    }),
})

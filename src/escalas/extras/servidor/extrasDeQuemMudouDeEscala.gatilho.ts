import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer, naoEhFreelancer } from '@/cadastro/vinculo'
import { mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { CAMPOS_DA_JORNADA } from '../../jornada/jornadaPorData'
import { lotacaoEmVigor } from '../../jornada/lotacao'
import { desdeQuandoNoutroPosto, SEM_FIM } from '../../jornada/lotacoesVividas'
import type { Lotacao } from '../../tipos'
import { acertarExtrasDe } from './acertarExtra'
import { levarAoPostoNovo } from './levarAoPostoNovo'

const porDiaria = (lotacao: Lotacao | null): boolean =>
  !!lotacao && lotacaoEmVigor(lotacao) && ehFreelancer({ tipoJornada: lotacao.tipoJornada })

const mudouDePosto = (antes: Lotacao | null, depois: Lotacao | null): boolean =>
  !!antes && !!depois && desdeQuandoNoutroPosto(antes, depois) !== null

const DIZEM_OS_DIAS = [...CAMPOS_DA_JORNADA, 'postoId', 'jornadasAnteriores', 'diasAjustados'] as const

const entrouOuSaiu = (antes: Lotacao | null, depois: Lotacao | null): boolean =>
  !!antes && !!depois && lotacaoEmVigor(antes) !== lotacaoEmVigor(depois)

/** Os dias que a folha paga a quem cobria o posto, e lá ficou. */
const diasDoEmprego = (lotacao: Lotacao | null) =>
  lotacao && lotacaoEmVigor(lotacao) && naoEhFreelancer(lotacao)
    ? DIZEM_OS_DIAS.map(campo => lotacao[campo] ?? null)
    : null

/**
 * O freelancer contratado a quem só depois se muda a escala: os dias que já tinha aceitado passam também à folha. E o que já estava
 * noutro posto, ou tinha saído, nos dias que aceitou neste.
 */
export default gatilho<Lotacao>({
  colecao: 'escalas',
  quando: ({ antes, depois }) =>
    !!depois &&
    ((porDiaria(antes) && !porDiaria(depois)) ||
      mudouDePosto(antes, depois) ||
      entrouOuSaiu(antes, depois) ||
      !iguais(diasDoEmprego(antes), diasDoEmprego(depois))),
  async executar({ ambiente, antes, depois, em }, { banco }) {
    const { funcionarioId } = depois!
    // De quem só trabalha por diária, a escala só decide o posto, e até quando.
    if (
      !mudouDePosto(antes, depois) &&
      !entrouOuSaiu(antes, depois) &&
      ehFreelancer(await banco.ler<Funcionario>(`orgs/${ambiente}/funcionarios/${funcionarioId}`))
    )
      return
    const hoje = diaNoFuso(em)
    const de = `${mesAnterior(hoje.slice(0, 7))}-01`
    if (mudouDePosto(antes, depois)) await levarAoPostoNovo(banco, ambiente, funcionarioId, { de, ate: hoje })
    await acertarExtrasDe(banco, ambiente, { funcionarioId }, { de, ate: SEM_FIM }, em)
  },
})

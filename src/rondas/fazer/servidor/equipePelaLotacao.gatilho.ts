import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'
import { refazerEquipe } from './refazerEquipe'

const noPosto = (lotacao: Lotacao | null) =>
  lotacao && lotacaoEmVigor(lotacao)
    ? [lotacao.postoId, lotacao.funcionarioId, lotacao.funcionarioNome, lotacao.horaEntrada, lotacao.horaSaida].map(
        campo => campo ?? null,
      )
    : null

export default gatilho<Lotacao>({
  colecao: 'escalas',
  quando: ({ antes, depois }) => !iguais(noPosto(antes), noPosto(depois)),
  executar: ({ ambiente, antes, depois }, { banco }) =>
    refazerEquipe(banco, ambiente, [antes?.postoId, depois?.postoId]),
})
